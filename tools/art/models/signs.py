"""Signs and tools: warnings, questions, settings and locks."""
from .parts import *


def gear(r, depth, look, teeth=8, **place):
    """An upright gear around `at`."""
    outline = []
    for tooth in range(teeth):
        for turn, part in ((-0.31, 0.78), (-0.19, 1), (0.19, 1), (0.31, 0.78)):
            angle = 2 * pi * (tooth + turn) / teeth
            outline.append((r * part * sin(angle), r * part * cos(angle)))
    return plate([outline, arc(r * 0.34)], depth, look, bevel=0.05 * r, **place)


def settings():
    g = gold()
    group(
        gear(1, 0.36, g),
        ring(0.6, 0.05, g, turn=(90, 0, 0), at=(0, -0.18, 0)),
        plate([arc(0.54), arc(0.31)], 0.46, lacquer(), bevel=0.05),
        turn=(-8, 0, 24),
    )
    return View(above=8)


def sliders():
    """A lacquer board with three sliders."""
    g, bone = gold(), ivory()
    parts = [block(2, 0.2, 1.76, lacquer(), bevel=0.09), sharp(tube([(-0.9, -0.1, 0.1), (0.9, -0.1, 0.1), (0.9, -0.1, 1.66), (-0.9, -0.1, 1.66)], 0.03, g, closed=True))]
    for z, x in ((1.36, 0.28), (0.88, -0.4), (0.4, 0.5)):
        parts.append(tube([(-0.68, -0.1, z), (0.68, -0.1, z)], 0.06, material("#3a0a06", rough=0.5)))
        parts.append(tube([(-0.68, -0.12, z), (x, -0.12, z)], 0.062, g))
        parts.append(lathe([(0, 0), (0.2, 0), (0.22, 0.04), (0.22, 0.12), (0.16, 0.19), (0, 0.19)], bone, turn=(90, 0, 0), at=(x, -0.1, z)))
    group(*parts, turn=(-8, 0, 16))


def warning():
    """A lacquer sign that hangs on its corner, with an exclamation mark."""
    g, bone = gold(), ivory()
    square = [(0, -1), (1, 0), (0, 1), (-1, 0)]
    rounded = [point for i in range(4) for point in arc(0.2, i * 90 - 45 - 90, i * 90 + 45 - 90, 10, *(0.8 * part for part in square[i]))]
    larger = lambda by: [[(x * by, z * by) for x, z in rounded]]
    group(
        plate(larger(1.14), 0.26, g, bevel=0.08),
        plate(larger(0.97), 0.32, lacquer("#c2140a"), bevel=0.05),
        sharp(tube([(x * 0.84, -0.17, z * 0.84) for x, z in rounded], 0.016, g, closed=True)),
        plate([[(-0.15, 0.56), (-0.08, 0.62), (0.08, 0.62), (0.15, 0.56), (0.085, -0.14), (0.05, -0.18), (-0.05, -0.18), (-0.085, -0.14)]], 0.2, bone, bevel=0.04, at=(0, -0.2, 0)),
        ball(0.145, bone, at=(0, -0.2, -0.42), scale=(1, 0.8, 1)),
        turn=(-6, 0, 14),
    )
    return View(above=6)


def question_mark(look, thickness=0.15, **place):
    hook = tube([(-0.42, 0, 1.42), (-0.3, 0, 1.74), (0.06, 0, 1.86), (0.42, 0, 1.64), (0.4, 0, 1.24), (0.1, 0, 0.96), (0, 0, 0.62)], thickness, look, radii=[0.8, 1, 1, 1.08, 1.08, 1, 0.85])
    return group(hook, ball(thickness * 1.12, look, at=(0, 0, 0.18)), **place)


def question():
    question_mark(gold(), 0.2, turn=(0, 0, 14))
    return View(above=6)


def mistyped():
    """A question mark under a magnifying glass, before a tile."""
    g = gold()
    tile(33, at=(0.3, 0.5, 0), turn=(0, 9, 0), scale=1.5)
    group(
        ring(0.62, 0.1, g, turn=(90, 0, 0)),
        lathe([(0, 0), (0.6, 0), (0.6, 0.05), (0, 0.05)], material("#bfe6f0", rough=0.15, Clearcoat=1.0), turn=(90, 0, 0), at=(0, 0.04, 0)),
        group(question_mark(lacquer("#c2140a"), 0.19, at=(0, 0, -0.46), scale=0.46), at=(0, -0.1, 0), turn=(0, -34, 0)),
        tube([(0, 0, -0.66), (0, 0, -0.84)], 0.09, g),
        lathe([(0, -1.6), (0.11, -1.58), (0.14, -1.46), (0.11, -0.96), (0.13, -0.84), (0, -0.84)], lacquer()),
        at=(-0.16, -0.4, 1.06),
        turn=(-6, 34, -10),
    )
    return View(above=8)


def padlock():
    g = gold()
    shape = [(-0.7, 0.08), (-0.62, 0), (0.62, 0), (0.7, 0.08), (0.7, 0.92), (0.62, 1), (-0.62, 1), (-0.7, 0.92)]
    group(
        plate([shape], 0.5, g, bevel=0.09),
        tube([(-0.42, 0, 0.9), (-0.42, 0, 1.34), (0, 0, 1.76), (0.42, 0, 1.34), (0.42, 0, 0.9)], 0.12, silver()),
        lathe([(0, 0), (0.26, 0), (0.26, 0.06), (0, 0.06)], lacquer(), turn=(90, 0, 0), at=(0, -0.24, 0.52)),
        ball(0.1, material("#1c0a05", rough=0.5), at=(0, -0.3, 0.58), scale=(1, 0.3, 1)),
        block(0.1, 0.04, 0.22, material("#1c0a05", rough=0.5), bevel=0.015, at=(0, -0.31, 0.34)),
        turn=(0, 0, 18),
    )


def ladybird():
    """A ladybird, for reports of bugs."""
    black = material("#161010", rough=0.2, Clearcoat=1.0)
    shell = lacquer("#cc160a")
    parts = [ball(0.8, shell, at=(0, 0, 0), scale=(1, 1.12, 0.62)), ball(0.46, black, at=(0, -0.86, 0.02), scale=(1.05, 0.72, 0.75)), tube([(0, -0.82, 0.2), (0, -0.4, 0.47), (0, 0.3, 0.5), (0, 0.86, 0.16)], 0.03, black)]
    for side in (1, -1):
        for x, y, r in ((0.34, -0.4, 0.15), (0.5, 0.12, 0.17), (0.26, 0.52, 0.13)):
            z = 0.496 * (1 - (x / 0.8) ** 2 - (y / 0.896) ** 2) ** 0.5
            parts.append(ball(r, black, at=(side * x, y, z), scale=(1, 1, 0.22), turn=(-y * 50, side * x * 50, 0)))
        parts.append(ball(0.13, ivory(), at=(side * 0.26, -1.02, 0.2)))
        parts.append(tube([(side * 0.16, -1.1, 0.2), (side * 0.28, -1.34, 0.36), (side * 0.44, -1.42, 0.4)], 0.035, black))
        for y, back in ((-0.5, -0.2), (0, 0), (0.46, 0.2)):
            parts.append(tube([(side * 0.6, y, -0.1), (side * 0.98, y + back * 0.6, 0.02), (side * 1.14, y + back, -0.3)], 0.055, black))
    group(*parts, turn=(44, 0, -22))
    return View(above=24)
