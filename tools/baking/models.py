"""Photographs the 3D models of tools/art/models, for the drawings that contain them."""
import base64
import hashlib
import re
import threading
from functools import cache
from pathlib import Path

from . import baker
from .step import BakeError, Step, run, version

ART = Path(__file__).resolve().parent.parent / "art"
LINK = re.compile(r"model:(\w+)\.(\w+)")  # how a drawing names a model: by its module and function
one_at_a_time = threading.Lock()  # because one photograph uses all processor cores


@cache
def module_source(module: str) -> str:
    """The source of a module of models, and of all that it imports."""
    file = ART / f"{module}.py"
    if not file.exists():
        raise BakeError(f"there is no tools/art/{module}.py")
    text = file.read_text()
    imported = re.findall(r"^from \.(\w+) import", text, re.MULTILINE)
    drawings = re.findall(r"^from \.\. import (\w+)", text, re.MULTILINE)
    return "\n".join([text, *(module_source(f"models/{name}") for name in imported), *((ART / f"{name}.py").read_text() for name in drawings)])


def sources(svg: str) -> str:
    """Everything on which the models in a drawing depend."""
    return "\n".join(module_source(f"models/{module}") for module in sorted({module for module, _ in LINK.findall(svg)}))


def photograph(module: str, function: str) -> bytes:
    def make(folder):
        script = ART / "models" / "photograph.py"
        command = ["blender", "--background", "--factory-startup", "--python-exit-code", 1, "--python", script, "--", f"{module}.{function}"]
        run(*command, folder / "model.png")

    source = f"{module}.{function}\n{module_source(f'models/{module}')}\n{version('blender')}"
    with one_at_a_time:
        folder = baker.cached_result(Step(f"model {function}", ["model.png"], source, make), hashlib.sha256(source.encode()).hexdigest()[:32])
    return (folder / "model.png").read_bytes()


def insert(svg: str) -> str:
    """Replaces the names of models in a drawing by their photographs."""
    return LINK.sub(lambda link: "data:image/png;base64," + base64.b64encode(photograph(*link.groups())).decode(), svg)
