"""Tests tools/bake with simultaneous builds, broken or deleted sources, and new versions of a tool."""
import os
import sys
import tempfile
import threading
import types
import unittest
from pathlib import Path

sys.dont_write_bytecode = True
sys.path.insert(0, str(Path(__file__).resolve().parent.parent.parent / "tools"))
from baking import baker  # noqa: E402
from baking.step import BakeError, Step  # noqa: E402


class Baking(unittest.TestCase):
    def setUp(self):
        self.folder = tempfile.TemporaryDirectory()
        self.root = Path(self.folder.name)
        os.environ["KORVANE_CACHE"] = str(self.root / "cache")
        (self.root / "sources").mkdir()
        self.executed_steps = []
        sys.modules["baking.letters"] = types.SimpleNamespace(
            sources=["sources"], tools=[str(self.root / "tool")], steps=self.steps
        )

    def tearDown(self):
        self.folder.cleanup()

    def steps(self):
        """A step for each source file, which converts its text to capital letters. It fails if the text contains "?"."""

        def step(file):
            def make(folder):
                self.executed_steps.append(file.name)
                if "?" in file.read_text():
                    raise BakeError("the text contains a question mark")
                (folder / f"capitals/{file.name}").write_text(file.read_text().upper())

            return Step(file.name, [f"capitals/{file.name}"], file.read_text(), make)

        return [step(file) for file in sorted((self.root / "sources").iterdir())]

    def write(self, name, text):
        (self.root / "sources" / name).write_text(text)

    def bake(self):
        return baker.bake(self.root, ["letters"])

    def baked(self):
        return {file.name: file.read_text() for file in sorted((self.root / "build/baked/capitals").iterdir())}

    def test_simultaneous_builds_bake_each_source_once(self):
        for name in "abcdef":
            self.write(name, name)
        builds = [threading.Thread(target=self.bake) for _ in range(6)]
        for build in builds:
            build.start()
        for build in builds:
            build.join()
        self.assertEqual(sorted(self.executed_steps), list("abcdef"))
        self.assertEqual(self.baked(), {name: name.upper() for name in "abcdef"})

    def test_broken_source_fails_the_build_and_keeps_its_previous_result(self):
        self.write("a", "first")
        self.write("b", "second")
        self.assertEqual(self.bake(), 0)
        self.write("a", "why?")
        self.write("b", "third!")
        self.assertEqual(self.bake(), 1)
        self.assertEqual(self.baked(), {"a": "FIRST", "b": "THIRD!"})
        self.assertEqual(self.bake(), 1)  # the next build tries again
        (self.root / "sources/a").unlink()
        self.assertEqual(self.bake(), 0)
        self.assertEqual(self.baked(), {"b": "THIRD!"})

    def test_only_a_new_version_of_a_tool_bakes_again(self):
        self.write("a", "first")
        for version, step_count in ("old", 1), ("old", 1), ("newer", 2), ("old", 2):
            tool = self.root / "tool"
            tool.write_text(version)
            tool.chmod(0o755)
            os.utime(tool, (len(version), len(version)))
            self.assertEqual(self.bake(), 0)
            self.assertEqual(len(self.executed_steps), step_count)


if __name__ == "__main__":
    unittest.main()
