"""The badge with a player's level."""
from .laurels import branch
from .ornaments import *


def badge():
    """A jade in a gold setting, between two branches of laurel. It is calm, because the game writes the level on it."""
    g = gold()
    setting = lathe([(0, 0), (1.04, 0), (1.14, 0.04), (1.14, 0.12), (1.06, 0.24), (0.99, 0.26), (0.93, 0.2), (0.9, 0.12), (0, 0.12)], g, turn=(90, 0, 0))
    beads = [ball(0.034, g, at=(0.86 * sin(a), -0.17, 0.86 * cos(a))) for a in (2 * pi * i / 48 for i in range(48))]
    stone = lathe([(0, 0.1), (0.9, 0.1), (0.89, 0.13), (0.6, 0.17), (0.3, 0.19), (0, 0.2)], material("#04543a", rough=0.3, Clearcoat=0.25), turn=(90, 0, 0))
    group(setting, stone, *beads)
    for side in (1, -1):
        branch(g, 14, 150, 8, 0.54, side, 1.36)
    gem(0.2, ruby(), g, at=(0, -0.24, -1.14))
    cut_star(0.34, g, at=(0, -0.16, 1.26))
    return View(size=560, above=0)
