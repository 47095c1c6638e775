"""Runs the steps that the cache lacks, as many at once as there are cores, and puts the results into build/baked/."""
import fcntl
import hashlib
import importlib
import json
import os
import shutil
import sys
import tempfile
import time
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

from .step import BakeError, Step, version

KEEP_DAYS = 30  # what no build has asked the cache for in so long is thrown away


def steps(kinds: list[str]) -> list[Step]:
    return [step for kind in kinds for step in importlib.import_module(f"baking.{kind}").steps()]


def bake(root: Path, kinds: list[str]) -> int:
    target = root / "build" / "baked"
    target.mkdir(parents=True, exist_ok=True)
    record = target / ".baked.json"
    with open(target / ".lock", "w") as lock:
        fcntl.flock(lock, fcntl.LOCK_EX)  # a second build waits, then finds the work done
        was = json.loads(record.read_text()) if record.exists() else {"seen": "", "files": {}}
        modules = [importlib.import_module(f"baking.{kind}") for kind in kinds]
        tools = "\n".join(version(tool) for module in modules for tool in module.tools)
        seen = fingerprint(root, [folder for module in modules for folder in module.sources], tools)
        if was["seen"] == seen:
            return 0
        files, errors = bring_up_to_date(target, steps(kinds), tools, was["files"])
        forget_old()
        for gone in set(was["files"]) - set(files):
            (target / gone).unlink(missing_ok=True)
        new = record.with_suffix(".tmp")
        new.write_text(json.dumps({"seen": "" if errors else seen, "files": files}))
        new.replace(record)
        for error in errors:
            print(f"bake: {error}", file=sys.stderr)
        return 1 if errors else 0


def fingerprint(root: Path, sources: list[str], tools: str) -> str:
    """Changes when a source or a tool does. Dates and sizes only: this runs in every build."""
    state = hashlib.sha256(tools.encode())
    for folder in sorted({"tools/baking", *sources}):
        for path in sorted((root / folder).rglob("*")):
            if path.is_file():
                state.update(f"{path.relative_to(root)} {path.stat().st_mtime_ns} {path.stat().st_size}\n".encode())
    return state.hexdigest()


def cache_folder() -> Path:
    folder = os.environ.get("KORVANE_CACHE") or os.path.expanduser("~/.cache/korvane-mahjong")
    return Path(folder) / "baked"


def bring_up_to_date(target: Path, steps: list[Step], tools: str, was: dict[str, str]):
    """The files now in the target with the key of each, and what went wrong. A step that fails keeps its old files."""
    files, errors = {}, []

    def bring(step: Step):
        key = hashlib.sha256("\n".join([step.name, *step.files, step.source, tools]).encode()).hexdigest()[:32]
        if any(was.get(file) != key or not (target / file).exists() for file in step.files):
            place(step, made(step, key), target)
        return key

    with ThreadPoolExecutor(os.cpu_count()) as cooks, ThreadPoolExecutor(1) as composer:
        for step, job in [(step, (composer if step.alone else cooks).submit(bring, step)) for step in steps]:
            try:
                files.update(dict.fromkeys(step.files, job.result()))
            except (BakeError, OSError) as error:
                errors.append(f"{step.name}: {error}")
                files.update({file: was[file] for file in step.files if file in was})
    return files, errors


def made(step: Step, key: str) -> Path:
    """The folder of the cache that holds the step's files, filled when it is not there yet."""
    folder = cache_folder() / key
    if not folder.exists():
        folder.parent.mkdir(parents=True, exist_ok=True)
        fresh = Path(tempfile.mkdtemp(prefix="new-", dir=folder.parent))
        try:
            for file in step.files:
                (fresh / file).parent.mkdir(parents=True, exist_ok=True)
            step.make(fresh)
            if missing := [file for file in step.files if not (fresh / file).exists()]:
                raise BakeError(f"made no {missing[0]}")
            fresh.rename(folder)
        except OSError:
            if not folder.exists():  # else another build was quicker
                raise
        finally:
            shutil.rmtree(fresh, ignore_errors=True)
    os.utime(folder)
    return folder


def forget_old():
    if cache_folder().exists():
        for entry in os.scandir(cache_folder()):
            if time.time() - entry.stat().st_mtime > KEEP_DAYS * 86400:
                shutil.rmtree(entry.path, ignore_errors=True)


def place(step: Step, folder: Path, target: Path):
    for file in step.files:
        new = target / (file + ".new")
        new.parent.mkdir(parents=True, exist_ok=True)
        shutil.copyfile(folder / file, new)
        new.replace(target / file)
