"""Photographs the 3D models of tools/art/models with Blender, for the drawings that contain them."""
import ast
import base64
import fcntl
import hashlib
import re
import threading
from functools import cache
from pathlib import Path

from . import baker
from .step import BakeError, Step, run, version

MODELS = Path(__file__).resolve().parent.parent / "art" / "models"
LINK = re.compile(r"model:(\w+)\.(\w+)")  # how a drawing names a model: by its module and function
two_at_a_time = threading.Semaphore(2)  # because each photograph uses all processor cores


def without_description(node: ast.stmt) -> ast.stmt:
    """Removes the docstring of a function or class. A model is not photographed again because its description has changed."""
    if isinstance(node, (ast.FunctionDef, ast.ClassDef)) and ast.get_docstring(node, clean=False) is not None and len(node.body) > 1:
        node.body.pop(0)
    return node


class Module:
    """A Python file, to find out what a function in it depends on."""

    def __init__(self, file: Path):
        self.definitions: dict[str, tuple[str, set[str]]] = {}  # the code of each function and value, and the names in it
        self.imported: list[Path] = []
        for node in ast.parse(file.read_text()).body:
            if isinstance(node, ast.ImportFrom) and node.level:
                folder = file.parents[node.level - 1]
                self.imported += [folder / f"{name}.py" for name in ([node.module] if node.module else [alias.name for alias in node.names])]
                continue
            parts = list(ast.walk(node))
            code = ast.unparse(without_description(node))
            words = {part.id for part in parts if isinstance(part, ast.Name)} | {part.attr for part in parts if isinstance(part, ast.Attribute)}
            stored = [part.id for part in parts if isinstance(part, ast.Name) and isinstance(part.ctx, ast.Store)]
            for name in [node.name] if isinstance(node, (ast.FunctionDef, ast.ClassDef)) else stored:
                earlier, more = self.definitions.get(name, ("", set()))
                self.definitions[name] = earlier + code, words | more


module = cache(Module)


def definition(file: Path, name: str) -> Path | None:
    """The file that defines a name: this one or one that it imports."""
    if name in module(file).definitions:
        return file
    return next(filter(None, (definition(other, name) for other in module(file).imported if other.exists())), None)


@cache
def source(file: Path, function: str) -> str:
    """The source code of a model: its function, `shoot`, and all that they use."""
    if not file.exists():
        raise BakeError(f"there is no {file.name} in tools/art/models")
    names = [function] if definition(file, function) else list(module(file).definitions)  # some functions are created in a loop
    found, unchecked = {}, [(file, name) for name in names] + [(file, "shoot")]
    while unchecked:
        user, name = unchecked.pop()
        place = definition(user, name)
        if place and (place, name) not in found:
            found[place, name], words = module(place).definitions[name]
            unchecked += [(place, word) for word in words]
    return "\n".join(found[key] for key in sorted(found))


def sources(svg: str) -> str:
    """Everything that affects the models in a drawing."""
    return "\n".join(source(MODELS / f"{name}.py", function) for name, function in sorted(set(LINK.findall(svg))))


def photograph(name: str, function: str) -> bytes:
    def make(folder):
        command = ["blender", "--background", "--factory-startup", "--python-exit-code", 1, "--python", MODELS / "photograph.py"]
        run(*command, "--", f"{name}.{function}", folder / "model.png")

    key = hashlib.sha256(f"{name}.{function}\n{source(MODELS / f'{name}.py', function)}\n{version('blender')}".encode()).hexdigest()[:32]
    lock_file = baker.cache_folder().parent / "photographing" / key
    lock_file.parent.mkdir(parents=True, exist_ok=True)
    with two_at_a_time, open(lock_file, "w") as lock:
        fcntl.flock(lock, fcntl.LOCK_EX)  # another atlas or build that needs the same model waits for its photograph
        folder = baker.cached_result(Step(f"model {name}.{function}", ["model.png"], "", make), key)
        lock_file.unlink(missing_ok=True)
    return (folder / "model.png").read_bytes()


def insert(svg: str) -> str:
    """Replaces the names of models in a drawing by their photographs."""
    return LINK.sub(lambda link: "data:image/png;base64," + base64.b64encode(photograph(*link.groups())).decode(), svg)
