"""The table of a friend room, seen from above, and the chair for a free seat."""
from .fittings import rounded
from .studio import *


def table():
    w, d, g = 12.6, 9.7, gold()
    tube([(x, y, 0.5) for x, y in rounded((1 - w) / 2, (1 - d) / 2, w - 1, d - 1, 0.7)], 0.5, material("#8e1109", rough=0.42, Specular=0.3), closed=True)
    for inset, r, height in ((0.1, 1.1, 0.4), (1.86, 0.36, 0.62)):
        tube([(x, y, height) for x, y in rounded((inset - w) / 2, (inset - d) / 2, w - inset, d - inset, r)], 0.1, g, closed=True)
    block(w - 1.4, d - 1.4, 0.4, material("#0d5a3c", rough=0.95, Sheen=0.5, bump=0.15, grain=40), bevel=0.02)
    back, face = material("#0b8052", rough=0.5, Specular=0.3), ivory()
    for count, distance, turn in ((10, d / 2 - 1.62, 0), (10, d / 2 - 1.62, 180), (7, w / 2 - 1.62, 90), (7, w / 2 - 1.62, 270)):
        places = [(i - (count - 1) / 2) * 0.74 for i in range(count)]
        row = [block(0.73, 0.98, h, look, bevel=0.1, at=(x, 0, z)) for x in places for h, z, look in ((0.4, 0, face), (0.36, 0.24, back))]
        group(*row, turn=(0, 0, turn), at=(distance * sin(radians(turn)), -distance * cos(radians(turn)), 0.4))
    return View(size=1024, above=86)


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
