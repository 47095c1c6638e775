"""The lanterns that hang in the tea house."""
from .money import *


def lantern_with_light():
    lantern(silk=glowing_silk("#ff9c40", "#f23a0c", "#8a0903", 1.15))
    return View(above=-3)
