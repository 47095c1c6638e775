"""For the lists of patterns: tiles whose faces the player does not see, and the medal with a pattern's value."""
from .parts import *
from .ranks import medal


def wall():
    """Two tiles that lie face down on each other."""
    for z in (0.22, 0.68):
        tile(None, at=(0, 0, z), turn=(90, 0, 0))
    return View(size=256, above=24)


def value():
    return medal(gold(), lacquer("#a81c10"))
