"""A free seat in a friend room."""
from .studio import *


def chair():
    frame, g = lacquer("#8a2a1a"), gold()
    for x in (-0.42, 0.42):
        tube([(x, -0.36, 0), (x, -0.36, 0.56)], 0.07, frame)
        tube([(x, 0.36, 0), (x, 0.36, 0.9), (x * 1.04, 0.44, 1.5)], 0.07, frame)
        tube([(x * 1.1, -0.34, 0.5), (x * 1.16, -0.36, 0.86), (x * 1.14, 0.1, 0.94), (x * 1.02, 0.4, 1.0)], 0.06, frame)
    tube([(-0.58, 0.44, 1.44), (-0.3, 0.46, 1.6), (0, 0.47, 1.64), (0.3, 0.46, 1.6), (0.58, 0.44, 1.44)], 0.085, frame)
    block(0.42, 0.07, 0.98, frame, bevel=0.03, at=(0, 0.42, 0.6), turn=(-4, 0, 0))
    ring(0.11, 0.025, g, at=(0, 0.36, 1.22), turn=(86, 0, 0))
    block(1.0, 0.9, 0.12, frame, bevel=0.05, at=(0, 0, 0.46))
    block(0.92, 0.82, 0.2, velvet("#1f8a62"), bevel=0.09, at=(0, -0.01, 0.56))
    return View(above=18, side=-24)
