"""Polished stones in gold settings, for the buttons of claims."""
from functools import partial

from .studio import *


def stone(colour):
    """It is calm, because a word lies on it."""
    lathe([(0, -0.1), (0.98, -0.1), (1.0, -0.02), (0.98, 0.08), (0.93, 0.13), (0.89, 0.1), (0.87, 0.0), (0, 0.0)], gold(), turn=(90, 0, 0))
    lathe([(0, 0), (0.87, 0), (0.86, 0.06), (0.78, 0.15), (0.6, 0.23), (0.3, 0.28), (0, 0.29)], material(colour, rough=0.34, Specular=0.7), turn=(90, 0, 0))
    return View(size=336, above=0)


jade = partial(stone, "#047a46")
sapphire = partial(stone, "#0c48c4")
amethyst = partial(stone, "#6418b8")
amber = partial(stone, "#d06404")
ruby = partial(stone, "#c40c08")
slate = partial(stone, "#4a423e")
