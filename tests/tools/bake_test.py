"""Baking when several builds run at once, when a source is broken or gone, and when a tool is another than before."""
import os
import sys
import tempfile
import threading
import types
import unittest
from pathlib import Path

sys.dont_write_bytecode = True
sys.path.insert(0, str(Path(__file__).resolve().parent.parent.parent / "tools"))
from baking import oven  # noqa: E402
from baking.step import BakeError, Step  # noqa: E402


class Baking(unittest.TestCase):
    def setUp(self):
        self.folder = tempfile.TemporaryDirectory()
        self.root = Path(self.folder.name)
        os.environ["KORVANE_CACHE"] = str(self.root / "cache")
        (self.root / "sources").mkdir()
        self.made = []
        sys.modules["baking.letters"] = types.SimpleNamespace(
            sources=["sources"], tools=[str(self.root / "shouter")], steps=self.steps
        )

    def tearDown(self):
        self.folder.cleanup()

    def steps(self):
        """A step for each source file: its text, shouted. "?" cannot be shouted."""

        def step(file):
            def make(folder):
                self.made.append(file.name)
                if "?" in file.read_text():
                    raise BakeError("what?")
                (folder / f"loud/{file.name}").write_text(file.read_text().upper())

            return Step(file.name, [f"loud/{file.name}"], file.read_text(), make)

        return [step(file) for file in sorted((self.root / "sources").iterdir())]

    def write(self, name, text):
        (self.root / "sources" / name).write_text(text)

    def bake(self):
        return oven.bake(self.root, ["letters"])

    def baked(self):
        return {file.name: file.read_text() for file in sorted((self.root / "build/baked/loud").iterdir())}

    def test_builds_at_once_bake_each_source_once(self):
        for name in "abcdef":
            self.write(name, name)
        builds = [threading.Thread(target=self.bake) for _ in range(6)]
        for build in builds:
            build.start()
        for build in builds:
            build.join()
        self.assertEqual(sorted(self.made), list("abcdef"))
        self.assertEqual(self.baked(), {name: name.upper() for name in "abcdef"})

    def test_a_broken_source_fails_the_build_and_keeps_what_was_there(self):
        self.write("a", "first")
        self.write("b", "second")
        self.assertEqual(self.bake(), 0)
        self.write("a", "why?")
        self.write("b", "third!")
        self.assertEqual(self.bake(), 1)
        self.assertEqual(self.baked(), {"a": "FIRST", "b": "THIRD!"})
        self.assertEqual(self.bake(), 1)  # it is not taken for done
        (self.root / "sources/a").unlink()
        self.assertEqual(self.bake(), 0)
        self.assertEqual(self.baked(), {"b": "THIRD!"})

    def test_another_version_of_a_tool_bakes_anew_and_the_same_one_does_not(self):
        self.write("a", "first")
        for version, bakings in ("old", 1), ("old", 1), ("newer", 2), ("old", 2):
            tool = self.root / "shouter"
            tool.write_text(version)
            tool.chmod(0o755)
            os.utime(tool, (len(version), len(version)))
            self.assertEqual(self.bake(), 0)
            self.assertEqual(len(self.made), bakings)


if __name__ == "__main__":
    unittest.main()
