"""Runs the steps whose results are not in the cache, in parallel, and copies the results to build/baked/."""
import fcntl
import hashlib
import importlib
import json
import multiprocessing
import os
import shutil
import sys
import tempfile
import time
from concurrent.futures import ThreadPoolExecutor
from contextlib import suppress
from pathlib import Path

from .step import BakeError, Step, version

KEEP_DAYS = 30  # results that no build has used for so long are deleted from the cache


def steps(kinds: list[str]) -> list[Step]:
    return [step for kind in kinds for step in importlib.import_module(f"baking.{kind}").steps()]


def bake(root: Path, kinds: list[str]) -> int:
    """Updates build/baked/. `kinds` are modules of this package. Returns the exit code of the program."""
    target = root / "build" / "baked"
    target.mkdir(parents=True, exist_ok=True)
    state_file = target / ".baked.json"
    with open(target / ".lock", "w") as lock:
        fcntl.flock(lock, fcntl.LOCK_EX)  # if several builds run at once, only the first one bakes
        previous = json.loads(state_file.read_text()) if state_file.exists() else {"seen": "", "files": {}}
        modules = [importlib.import_module(f"baking.{kind}") for kind in kinds]
        tools = "\n".join(version(tool) for module in modules for tool in module.tools)
        current = fingerprint(root, [folder for module in modules for folder in module.sources], tools)
        if previous["seen"] == current:
            return 0
        files, errors = update_files(target, steps(kinds), tools, previous["files"])
        delete_unused_results()
        for obsolete in set(previous["files"]) - set(files):
            (target / obsolete).unlink(missing_ok=True)
        new_state = state_file.with_suffix(".tmp")
        new_state.write_text(json.dumps({"seen": "" if errors else current, "files": files}))  # after an error, the next build tries again
        new_state.replace(state_file)
        for error in errors:
            print(f"bake: {error}", file=sys.stderr)
        return 1 if errors else 0


def fingerprint(root: Path, sources: list[str], tools: str) -> str:
    """A text that changes when a source or a tool changes. It only depends on dates and sizes, because every build calls this function."""
    state = hashlib.sha256(tools.encode())
    for folder in sorted({"tools/baking", *sources}):
        for path in sorted((root / folder).rglob("*")):
            if path.is_file():
                state.update(f"{path.relative_to(root)} {path.stat().st_mtime_ns} {path.stat().st_size}\n".encode())
    return state.hexdigest()


def cache_folder() -> Path:
    folder = os.environ.get("KORVANE_CACHE") or os.path.expanduser("~/.cache/korvane-mahjong")
    return Path(folder) / "baked"


def update_files(target: Path, steps: list[Step], tools: str, previous_keys: dict[str, str]):
    """Returns the cache key of each file in the target folder, and the errors. If a step fails, its previous files stay."""
    keys, errors = {}, []

    def update(step: Step) -> str:
        key = hashlib.sha256("\n".join([step.name, *step.files, step.source, tools]).encode()).hexdigest()[:32]
        if any(previous_keys.get(file) != key or not (target / file).exists() for file in step.files):
            copy_files(step, cached_result(step, key), target)
        return key

    def update_slow(slow_steps: list[Step]):
        for step in slow_steps:
            with suppress(BakeError, OSError):  # the step is repeated below, which reports the error
                update(step)

    # Python only runs one of its threads at a time. Steps that compute in Python itself therefore have two processes of their own.
    slow_steps = [step for step in steps if step.is_slow_python]
    processes = [multiprocessing.get_context("fork").Process(target=update_slow, args=(slow_steps[half::2],)) for half in (0, 1)]
    for process in processes:
        process.start()
    os.nice(10)  # drawing uses what these processes and the compiler leave, because the build has to wait for them
    with ThreadPoolExecutor(os.cpu_count()) as parallel:
        jobs = {step.name: parallel.submit(update, step) for step in steps if not step.is_slow_python}
        for process in processes:
            process.join()
        for step in steps:
            try:
                key = update(step) if step.is_slow_python else jobs[step.name].result()
                keys.update(dict.fromkeys(step.files, key))
            except (BakeError, OSError) as error:
                errors.append(f"{step.name}: {error}")
                keys.update({file: previous_keys[file] for file in step.files if file in previous_keys})
    return keys, errors


def cached_result(step: Step, key: str) -> Path:
    """The folder in the cache with the step's files. Runs the step if they are not there yet."""
    folder = cache_folder() / key
    if not folder.exists():
        folder.parent.mkdir(parents=True, exist_ok=True)
        new_folder = Path(tempfile.mkdtemp(prefix="new-", dir=folder.parent))
        try:
            for file in step.files:
                (new_folder / file).parent.mkdir(parents=True, exist_ok=True)
            step.make(new_folder)
            if missing := [file for file in step.files if not (new_folder / file).exists()]:
                raise BakeError(f"the file {missing[0]} was not created")
            new_folder.rename(folder)
        except OSError:
            if not folder.exists():  # otherwise, another build has finished the same step
                raise
        finally:
            shutil.rmtree(new_folder, ignore_errors=True)
    os.utime(folder)
    return folder


def delete_unused_results():
    if cache_folder().exists():
        for entry in os.scandir(cache_folder()):
            with suppress(FileNotFoundError):  # a temporary folder that a build of another copy of the source code has just removed
                if time.time() - entry.stat().st_mtime > KEEP_DAYS * 86400:
                    shutil.rmtree(entry.path, ignore_errors=True)


def copy_files(step: Step, folder: Path, target: Path):
    """Replaces each file at once, because a running game may read it."""
    for file in step.files:
        new = target / (file + ".new")
        new.parent.mkdir(parents=True, exist_ok=True)
        shutil.copyfile(folder / file, new)
        new.replace(target / file)
