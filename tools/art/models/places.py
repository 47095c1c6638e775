"""Doors, gates and tables."""
from ..drawing import define
from ..style import box, circle, gradient, path, radial_gradient
from .parts import *

define(
    nightSky=gradient("#0a1650", (0.55, "#2a5ab8"), "#e0a0a0"),
    nightMoon=radial_gradient("#fffef0", (0.6, "#fff0b8"), "#ffd98a", cx=0.4, cy=0.38, r=0.65),
    moonlight=radial_gradient("#fff0b4/.75", (0.5, "#fff0b4/.3"), "#fff0b4/0"),
    farHills=gradient("#4a78b8", "#a8a0b8"),
    nearHills=gradient("#174a60", "#081e2c"),
    courtyard=radial_gradient("#fff3b8", (0.45, "#ffc04c"), "#c8581a", cy=0.55, r=0.75),
)
NIGHT = (
    box(0, 0, 200, 310, 0, "nightSky")
    + "".join(circle(x, y, r, "#fff") for x, y, r in ((80, 30, 2), (182, 24, 2.5), (88, 150, 2), (190, 168, 2), (112, 12, 1.5), (66, 96, 2)))
    + circle(132, 96, 92, "moonlight")
    + circle(132, 96, 40, "nightMoon")
    + path("M0 260Q40 170 84 200Q110 150 140 196Q170 176 200 210V310H0z", "farHills")
    + path("M0 280Q50 226 110 256Q150 232 200 250V310H0z", "nearHills")
)
COURTYARD = box(0, 0, 200, 180, 0, "courtyard") + path("M70 180L92 110H108L130 180z", "#fff3c8", opacity=0.7)


def door_leaf(w, h, look, side=1, lattice=True):
    """A leaf whose hinge is at x = 0. It extends to the right, or to the left if `side` is -1."""
    g = gold()
    parts = [block(w, 0.12, h, look, bevel=0.03, at=(side * w / 2, 0, 0))]
    if lattice:
        parts.append(sheet(w * 0.66, h * 0.46, material("#ffd58a", glow=0.5), at=(side * w / 2, -0.065, h * 0.68)))
        for i in (1, 2):
            parts.append(block(0.045, 0.05, h * 0.46, look, bevel=0.01, at=(side * w * (0.17 + 0.22 * i), -0.08, h * 0.45)))
        for i in (1, 2):
            parts.append(block(w * 0.66, 0.05, 0.045, look, bevel=0.01, at=(side * w / 2, -0.08, h * (0.45 + 0.153 * i))))
        parts.append(plate([[(side * w * x, h * z) for x, z in ((0.2, 0.08), (0.8, 0.08), (0.8, 0.36), (0.2, 0.36))]], 0.05, look, bevel=0.018, at=(0, -0.07, 0)))
    parts.append(ball(0.075, g, at=(side * w * 0.88, -0.1, h * 0.42)))
    return parts


def way_out():
    """An open door, and the night behind it."""
    dark, g = wood("#6a3218"), gold()
    for x in (-0.74, 0.74):
        block(0.2, 0.34, 2.1, dark, bevel=0.04, at=(x, 0, 0.1))
    block(1.96, 0.42, 0.24, dark, bevel=0.05, at=(0, 0, 2.14))
    block(1.7, 0.44, 0.05, g, bevel=0.02, at=(0, 0, 2.1))
    block(1.96, 0.7, 0.14, material("#b49a78", rough=0.6), bevel=0.04, at=(0, -0.06, 0))
    sheet(1.3, 2.02, glowing_picture(200, 310, NIGHT, 0.8), at=(0, 0.1, 1.12))
    group(*door_leaf(1.26, 1.96, lacquer()), at=(-0.64, -0.16, 0.14), turn=(0, 0, -58))
    return View(above=8, side=4)


def roof(w, depth, h, tile_look, edge, **place):
    """A tiled roof whose corners bend upwards, seen from the front. Its eaves are at z = 0."""
    spot = lambda x, t: (x * (1 - 0.16 * t), -depth * (1 - t), h * t**1.5 + 0.3 * abs(x / (w / 2)) ** 3.5 * (1 - t))
    columns, rows = 24, 8
    points = [spot(w * (i / columns - 0.5), k / rows) for i in range(columns + 1) for k in range(rows + 1)]
    faces = [(i * (rows + 1) + k, (i + 1) * (rows + 1) + k, (i + 1) * (rows + 1) + k + 1, i * (rows + 1) + k + 1) for i in range(columns) for k in range(rows)]
    slope = mesh(points, faces, tile_look)
    slope.modifiers.new("thickness", "SOLIDIFY").thickness = 0.08
    ribs = [tube([spot(w * (i / 14 - 0.5), t) for t in (0, 0.35, 0.7, 1)], 0.055, tile_look) for i in range(15)]
    eaves = tube([spot(w * (i / 10 - 0.5), 0) for i in range(11)], 0.05, edge)
    ridge = tube([(x, 0, h + 0.05 + 0.1 * abs(x / (w / 2)) ** 3) for x in (w * (i / 8 - 0.5) * 0.9 for i in range(9))], 0.09, edge)
    return group(slope, *ribs, eaves, ridge, *(ball(0.1, edge, at=spot(x, 0)) for x in (-w / 2, w / 2)), **place)


def gateway():
    """A gate with open leaves and a lit courtyard behind it."""
    red, g = lacquer(), gold()
    for x in (-1.0, 1.0):
        lathe([(0, 0), (0.2, 0), (0.2, 0.14), (0.13, 0.2), (0.13, 1.8), (0, 1.8)], red, at=(x, 0, 0))
        lathe([(0, 0), (0.22, 0), (0.22, 0.12), (0.15, 0.16), (0, 0.16)], g, at=(x, 0, 0))
    block(2.3, 0.26, 0.22, red, bevel=0.04, at=(0, 0, 1.6))
    block(0.8, 0.1, 0.3, g, bevel=0.03, at=(0, -0.16, 1.54))
    sheet(1.8, 1.6, glowing_picture(200, 180, COURTYARD, 0.6), at=(0, 0.3, 0.8))
    block(2.5, 0.8, 0.08, material("#b49a78", rough=0.6), bevel=0.03)
    for side in (1, -1):
        group(*door_leaf(0.84, 1.5, red, side=-side, lattice=False), *(ball(0.045, g, at=(-side * x, -0.07, z)) for x in (0.2, 0.42, 0.64) for z in (0.24, 0.52, 0.98, 1.26)), at=(side * 0.86, -0.1, 0.08), turn=(0, 0, side * 62))
    roof(2.9, 0.7, 0.62, lacquer("#14735a"), g, at=(0, 0.1, 1.84))
    return View(above=6)


def table():
    """A mahjong table, seen by one of its players."""
    red, g = lacquer("#9a1c10"), gold()
    block(3.4, 3.4, 0.34, red, bevel=0.12, at=(0, 0, 0.9))
    block(2.96, 2.96, 0.02, material("#12855a", rough=0.9, Sheen=0.4), bevel=0.005, at=(0, 0, 1.24))
    sharp(tube([(x * 1.5, y * 1.5, 1.24) for x, y in ((-1, -1), (1, -1), (1, 1), (-1, 1))], 0.05, g, closed=True))
    for x in (-1.42, 1.42):
        for y in (-1.42, 1.42):
            block(0.34, 0.34, 0.94, red, bevel=0.07, at=(x, y, 0))
            block(0.37, 0.37, 0.14, g, bevel=0.05, at=(x, y, 0))
    row = lambda faces: (tile(face, at=(0.47 * (i - 1.5), 0, 0), scale=0.46) for i, face in enumerate(faces))
    for x, y, turn, faces in ((0, -1.16, 0, (31, 31, 32, 32)), (0, 1.16, 180, 4 * [None]), (-1.16, 0, -90, 4 * [None]), (1.16, 0, 90, 4 * [None])):
        group(*row(faces), at=(x, y, 1.25), turn=(0, 0, turn))
    for x, y, number, turn in ((-0.38, -0.2, 9, 12), (0.3, 0.22, 27, -16)):
        tile(number, at=(x, y, 1.4), turn=(-90, 0, turn), scale=0.55)
    return View(above=38)
