"""The rows of tiles in the picture guide: row0_1 is the second one of the first page."""
from functools import partial

from .. import lessons
from .parts import *


def row(kinds):
    """Tiles that stand beside each other, with the gaps and lifted tiles of the lesson."""
    x = 0
    for kind in kinds:
        if kind is not None:
            tile(kind % lessons.UP, at=(x, 0, kind // lessons.UP * 0.32))
        x += 1.02 if kind is not None else lessons.SPACE / lessons.TILE
    return View(above=16, size=round(min(1300, 150 * x)))


for number, (_, rows, _) in enumerate(lessons.PAGES):
    for line, (kinds, _) in enumerate(rows):
        globals()[f"row{number}_{line}"] = partial(row, kinds)
