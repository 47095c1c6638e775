"""The lanterns that hang in the tea house."""
from .money import *


def lantern_with_light():
    lantern(silk=glowing_silk("#ffb65a", "#ff5c16", "#a01004", 1.2))
    return View(above=-3)
