"""Step: a picture, atlas or sound that has to be baked, and helpers to run the programs that do it."""
import shutil
import subprocess
from dataclasses import dataclass
from pathlib import Path
from typing import Callable


class BakeError(Exception):
    """A mistake in a source file or a missing program. Its text is printed for the developer."""


@dataclass
class Step:
    name: str  # for messages, such as "atlas ui"
    files: list[str]  # the files that it creates, as paths below build/baked/
    source: str  # everything that affects the result; the cache uses it as the key
    make: Callable[[Path], None]  # creates the files below the folder that it is given
    is_slow_python: bool = False  # computes for seconds in Python itself, with up to a gigabyte of memory


def version(program: str) -> str:
    """A text that changes when another version of the program or library is installed. A program is not started, because every build
    calls this function."""
    path = shutil.which(program) or next(Path("/usr/lib").glob(f"*/{program}"), None)
    if not path:
        return f"no {program}"
    file = Path(path).stat()
    return f"{program} {file.st_size} {int(file.st_mtime)}"


def run(*command, input=None) -> bytes:
    """Runs a program and returns its output. If it fails, raises a BakeError with its error message."""
    try:
        result = subprocess.run([str(part) for part in command], input=input, capture_output=True)
    except FileNotFoundError:
        raise BakeError(f"{command[0]} is not installed (run tools/install_packages)") from None
    if result.returncode:
        raise BakeError(f"{command[0]}: {result.stderr.decode(errors='replace').strip()}")
    return result.stdout
