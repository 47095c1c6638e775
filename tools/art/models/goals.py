"""What missions count, and the stars of levels and goals."""
from .ornaments import *
from .parts import *


def level_star():
    """The star of experience: a jade star on a gold one."""
    cut_star(1, gold(), depth=0.16, bevel=0.07)
    cut_star(0.72, material("#0a9a60", rough=0.1, Clearcoat=1.0), depth=0.3, bevel=0.05, at=(0, -0.13, 0))
    return View(above=0)


def goal_star():
    cut_star(1, gold(), depth=0.36, bevel=0.07)
    return View(size=256, above=0)


def shield():
    """It protects a tile."""

    def outline(r):
        side = [(0.86 * (1 - (i / 24) ** 2.4), 0.84 - 1.9 * i / 24) for i in range(1, 25)]
        top = [(0.86 * i / 8, 1 - 0.16 * sin(pi / 2 * i / 8)) for i in range(8)]
        half = top + side
        return [(x * r, z * r) for x, z in half[::-1] + [(-x, z) for x, z in half[1:-1]]]

    plate([outline(1)], 0.3, gold(), bevel=0.12)
    plate([outline(0.8)], 0.12, lacquer(), bevel=0.04, at=(0, -0.13, 0))
    tile(31, at=(0, -0.34, -0.4), scale=0.66, turn=(0, 5, 0))
    return View(above=5)


def table():
    """A mahjong table with its four walls of tiles."""
    dark, g = wood("#6b2f16"), gold()
    block(2.3, 2.3, 0.24, dark, bevel=0.08, at=(0, 0, 0.5))
    block(1.98, 1.98, 0.03, velvet("#075238"), bevel=0.01, at=(0, 0, 0.73))
    for x in (-0.92, 0.92):
        for y in (-0.92, 0.92):
            block(0.26, 0.26, 0.5, dark, bevel=0.05, at=(x, y, 0))
            block(0.36, 0.36, 0.28, g, bevel=0.07, at=(x * 1.08, y * 1.08, 0.485))
    white, green = ivory(), lacquer("#12a06a")
    for turn in range(4):
        row = []
        for i in range(5):
            place = (0.25 * (i - 2), -0.7, 0.76)
            row += [block(0.235, 0.34, 0.2, white, bevel=0.03, at=place), block(0.237, 0.342, 0.1, green, bevel=0.03, at=(*place[:2], 0.94))]
        group(*row, turn=(0, 0, 90 * turn))
    tile(31, at=(0, -0.24, 0.84), turn=(-90, 0, 0), scale=0.4)
    return View(above=40)
