"""One thing to bake, and the way to run the programs that do it."""
import shutil
import subprocess
from dataclasses import dataclass
from pathlib import Path
from typing import Callable


class BakeError(Exception):
    """What went wrong, for the person who changed the source."""


@dataclass
class Step:
    name: str  # for messages: "atlas ui"
    files: list[str]  # what it makes, as paths below build/baked/
    source: str  # all that decides the result: the cache is keyed by it
    make: Callable[[Path], None]  # writes the files below the folder that it is given
    alone: bool = False  # it takes a gigabyte of memory: no other one like it runs beside it


def version(program: str) -> str:
    """Another text once another version of the program is installed. It is not run: every build asks."""
    place = shutil.which(program)
    if not place:
        return f"no {program}"
    file = Path(place).stat()
    return f"{program} {file.st_size} {int(file.st_mtime)}"


def run(*command, input=None) -> bytes:
    """Runs a program and gives its output; its complaint becomes the error."""
    try:
        done = subprocess.run([str(part) for part in command], input=input, capture_output=True)
    except FileNotFoundError:
        raise BakeError(f"{command[0]} is not installed (run tools/install_packages)") from None
    if done.returncode:
        raise BakeError(f"{command[0]}: {done.stderr.decode(errors='replace').strip()}")
    return done.stdout
