"""The medals with the number of a place, and the steps for the winners."""
from .awards import golden_crown
from .ornaments import *


def medal(rim, face):
    """Its face is calm, because the game writes a number on it."""
    lathe([(0, 0), (0.92, 0), (1, 0.04), (1, 0.12), (0.93, 0.2), (0.84, 0.2), (0.78, 0.13), (0.76, 0.1), (0, 0.1)], rim, turn=(90, 0, 0))
    lathe([(0, 0.1), (0.74, 0.1), (0.7, 0.13), (0.5, 0.15), (0, 0.17)], face, turn=(90, 0, 0))
    return View(size=256, above=0)


def first():
    return medal(gold(), material("#ffb938", metal=0.5, rough=0.4))


def second():
    return medal(silver(), material("#e6ecf2", metal=0.5, rough=0.4))


def third():
    return medal(bronze(), material("#f0ab78", metal=0.5, rough=0.4))


def other():
    return medal(wood("#4a2414"), ivory())


def podium():
    """The steps for the winners. The crown waits on the highest one."""
    for x, height, place, metal in ((-1.06, 1.0, "2", silver()), (1.06, 0.74, "3", bronze()), (0, 1.4, "1", gold())):
        deep = 1.2 if x == 0 else 1.1
        block(1.04, deep, height, lacquer(), bevel=0.05, at=(x, 0, 0))
        block(1.1, deep + 0.08, 0.14, metal, bevel=0.06, at=(x, 0, height))
        block(1.08, deep + 0.06, 0.1, metal, bevel=0.04, at=(x, 0, 0))
        letters(place, 0.42 + 0.24 * (height - 0.74), 0.05, metal, at=(x, -deep / 2 - 0.01, 0.06 + height / 2))
    golden_crown(at=(0, 0, 1.58), scale=0.46)
    return View(above=14)
