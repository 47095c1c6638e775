"""For the lists of patterns: the medal with a pattern's value."""
from .parts import *
from .ranks import medal


def value():
    return medal(gold(), lacquer("#a81c10"))
