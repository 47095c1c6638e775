"""Coins and other goods."""
from .parts import *


def three_tiles():
    for x, turn, name in ((-0.62, -14, 33), (0.62, 14, 32), (0, 0, 31)):
        tile(name, at=(x, 0.28 * abs(turn) / 14, 0.05 if turn else 0), turn=(0, turn, 0))
    return View(above=10)


def coins():
    for x, y, z, turn in ((-0.5, 0.1, 0, 0), (-0.46, 0.06, 0.13, 20), (-0.52, 0.1, 0.26, 50), (0.55, 0.2, 0, 10), (0.5, 0.22, 0.13, 33), (0, -0.35, 0, 5), (0.02, 0.45, 0, 0), (0, 0.43, 0.13, 0)):
        coin(at=(x, y, z), turn=(0, 0, turn))
    coin(at=(0.85, -0.4, 0.48), turn=(72, 0, 24))
    return View(above=24)
