"""All pictures of the game. A new module of drawings is named here."""
from .drawing import load_drawings

load_drawings()

from . import emblems, icons, kit, people, scenes, table, tiles  # noqa: E402, F401
