"""Pictures of the game options, and of the dates of tournaments."""
from ..style import at, box, circle_outline
from .devices import phone
from .parts import *


def hourglass():
    g, glass, sand = gold(), material("#eaf6ff", rough=0.03, Transmission=1.0, IOR=1.1), material("#f0a52c", rough=0.9, glow=0.9)
    bulb = [(0.02, 0), (0.4, 0.06), (0.54, 0.3), (0.46, 0.6), (0.12, 0.84), (0.07, 0.9)]
    lathe([(r, 0.2 + z) for r, z in bulb] + [(r, 2 - z) for r, z in bulb[::-1]], glass)
    lathe([(0, 0.22), (0.4, 0.25), (0.48, 0.42), (0.3, 0.62), (0, 0.78)], sand)
    lathe([(0, 1.12), (0.1, 1.18), (0.42, 1.42), (0.46, 1.56), (0, 1.5)], sand)
    rod(0.03, 0.5, 1.2, sand)
    for z in (0, 2.0):
        lathe([(0, z), (0.68, z), (0.74, z + 0.06), (0.74, z + 0.14), (0.68, z + 0.2), (0, z + 0.2)], lacquer())
        ring(0.7, 0.05, g, at=(0, 0, z + 0.1))
    for angle in (20, 140, 260):
        tube([(0.62 * sin(radians(angle)), -0.62 * cos(radians(angle)), z) for z in (0.16, 1.1, 2.04)], 0.06, g, radii=[1.2, 0.8, 1.2])
    return View(size=256, above=8)


def notes():
    g = gold()
    group(
        *(ball(0.34, g, at=(x, 0, z), scale=(1.15, 0.7, 0.82), turn=(0, -22, 0)) for x, z in ((-0.5, 0.3), (0.78, 0.52))),
        *(tube([(x, 0, z), (x, 0, z + 1.5)], 0.07, g) for x, z in ((-0.16, 0.34), (1.12, 0.56))),
        plate([[(-0.23, 1.6), (1.19, 1.84), (1.19, 2.2), (-0.23, 1.96)]], 0.2, g, bevel=0.05),
        turn=(0, 0, 14),
    )
    return View(size=256, above=6)


def bell():
    g, red = gold(), velvet()
    group(
        lathe([(0, 0.24), (0.86, 0.2), (0.98, 0.1), (1.02, 0.14), (0.98, 0.26), (0.8, 0.42), (0.68, 0.8), (0.62, 1.2), (0.46, 1.5), (0.2, 1.66), (0, 1.68)], g),
        ring(0.82, 0.05, g, at=(0, 0, 0.46)),
        ring(0.3, 0.075, g, turn=(90, 0, 0), at=(0, 0, 1.86)),
        ball(0.2, lacquer(), at=(0, 0, 0.06)),
        *(ball(0.3, red, at=(x, -0.12, 1.74), scale=(1.15, 0.5, 0.7), turn=(0, turn, 0)) for x, turn in ((-0.34, 20), (0.34, -20))),
        ball(0.14, red, at=(0, -0.2, 1.72)),
        turn=(0, 16, 0),
    )
    return View(size=256, above=6)


def vibrating_phone():
    face = box(0, 0, 200, 380, 10, "#17785a") + at(34, 100, tiles.whole_tile(31), 0.56)
    phone(face, turn=(0, 10, -10))
    g = gold()
    for side in (-1, 1):
        for r in (0.5, 0.86):
            points = [(side * (0.42 + r * cos(radians(a))), 0, 0.95 + 1.1 * r * sin(radians(a))) for a in (-46, -24, 0, 24, 46)]
            tube(points, 0.1, g, radii=[0.6, 1, 1.1, 1, 0.6])
    return View(size=256, above=6)


def run_of_tiles():
    """Three tiles that follow each other."""
    for i, number in enumerate((9, 10, 11)):
        tile(number, at=(0.86 * (i - 1), 0.3 * abs(i - 1), 0.08 * abs(i - 1)), turn=(0, 10 * (i - 1), -6 * (i - 1)))
    return View(size=256, above=16)


def calendar():
    """A page of a calendar with a day marked on it."""
    days = "".join(box(24 + 50 * x, 16 + 50 * y, 32, 32, 7, "#c9a668") for y in range(3) for x in range(5) if (x, y) not in ((0, 0), (3, 1), (4, 2)))
    page = box(0, 0, 280, 180, 0, "#fff8e8") + days + box(174, 66, 32, 32, 7, "#c8311d") + circle_outline(190, 82, 31, "#c8311d", 8)
    red, g = lacquer(), gold()
    group(
        block(1.9, 0.3, 1.72, ivory(), bevel=0.09),
        block(1.94, 0.36, 0.52, red, bevel=0.09, at=(0, 0, 1.26)),
        sheet(1.74, 1.12, picture(280, 180, page), at=(0, -0.153, 0.64)),
        *(ring(0.17, 0.06, g, turn=(0, 90, 0), at=(x, -0.06, 1.8)) for x in (-0.5, 0.5)),
        turn=(-6, 0, 14),
    )
    return View(size=256, above=12)
