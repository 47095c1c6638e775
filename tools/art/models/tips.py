"""Goods of the shop: tips, which are lanterns, and gold."""
from .money import *


def small_lantern(x, y, z, size=1.0, **more):
    """A lantern without a tassel, which stands at x, y, z."""
    lantern(tassel=False, at=(x, y, z + 0.84 * size), scale=size, **more)


def few():
    """Three lanterns on a lacquered stand."""
    red, g = lacquer("#8c0f08"), gold()
    for x in (-1.95, 1.95):
        block(0.24, 0.24, 2.9, red, bevel=0.05, at=(x, 0, 0))
        block(0.5, 1.3, 0.24, red, bevel=0.07, at=(x, 0, 0))
        block(0.34, 0.34, 0.18, g, bevel=0.04, at=(x, 0, 0.24))
    tube([(-2.5, 0, 3.2), (-1.85, 0, 2.98), (0, 0, 2.92), (1.85, 0, 2.98), (2.5, 0, 3.2)], 0.18, red)
    for x in (-2.5, 2.5):
        ball(0.25, g, at=(x, 0, 3.2))
    for x, z, size in ((-1.08, 1.9, 0.74), (1.08, 1.9, 0.74), (0, 1.5, 0.9)):
        tube([(x, 0, z + size), (x, 0, 2.9)], 0.035, g)
        lantern(at=(x, -0.5 if x == 0 else 0.15, z), scale=size)
    return View(above=6)


def pile():
    for x, z in ((-2, 0), (0, 0), (2, 0), (-1, 1.66), (1, 1.66), (0, 3.32)):
        small_lantern(x, 0, z)
    return View(above=8)


def cupboard():
    """An open cupboard with lanterns on three shelves."""
    red, g = lacquer("#8c0f08"), gold()
    w, d, h = 3.5, 1.2, 4.3
    back = material("#7a2408", rough=0.6, glow=0.25)
    block(w, 0.1, h, back, bevel=0.02, at=(0, d / 2, 0.1))
    for x in (-w / 2, w / 2):
        block(0.16, d, h, red, bevel=0.03, at=(x, 0, 0.1))
    for z in (0.1, 1.45, 2.8, 4.25):
        block(w + 0.1, d + 0.02, 0.14, red, bevel=0.03, at=(0, 0, z))
        block(w, 0.06, 0.06, g, bevel=0.02, at=(0, -d / 2, z + 0.04))
    block(w + 0.5, d + 0.3, 0.2, red, bevel=0.07, at=(0, 0, 4.4))
    block(w + 0.56, d + 0.36, 0.07, g, bevel=0.03, at=(0, 0, 4.38))
    for x in (-w / 2 + 0.1, w / 2 - 0.1):
        block(0.26, 0.26, 0.24, g, bevel=0.05, at=(x, -0.4, -0.08))
    for side in (1, -1):
        door = group(
            block(1.7, 0.1, 4.0, red, bevel=0.03, at=(side * 0.85, 0, 0)),
            block(1.3, 0.06, 1.75, g, bevel=0.03, at=(side * 0.85, -0.04, 2.05)), block(1.2, 0.06, 1.65, lacquer("#b3160c"), bevel=0.02, at=(side * 0.85, -0.055, 2.1)),
            block(1.3, 0.06, 1.55, g, bevel=0.03, at=(side * 0.85, -0.04, 0.25)), block(1.2, 0.06, 1.45, lacquer("#b3160c"), bevel=0.02, at=(side * 0.85, -0.055, 0.3)),
        )
        placed(door, at=(side * w / 2, -d / 2, 0.2), turn=(0, 0, -side * 66))
    for z in (0.24, 1.59, 2.94):
        for x in (-1.06, 0, 1.06):
            small_lantern(x, -0.05, z, 0.52)
    return View(above=6)


def gold_one():
    bullion(turn=(0, 0, 12))
    return View(above=20)


def gold_three():
    for x, y, z, turn in ((-0.92, 0, 0, 8), (0.92, 0.06, 0, -8), (0, -0.05, 0.78, 6)):
        bullion(at=(x, y, z), turn=(0, 0, turn))
    return View(above=16)


def gold_many():
    for x, y, z, turn in ((-1.9, 0, 0, 8), (0, 0, 0, 0), (1.9, 0, 0, -8), (-0.95, 0, 0.8, 5), (0.95, 0, 0.8, -5), (0, 0, 1.6, 6)):
        bullion(at=(x, y, z), turn=(0, 0, turn))
    return View(above=14)
