"""Coins, ingots, and the scroll that stands for hints about patterns."""
from .parts import *


def cash(look=None, **place):
    """A thick coin with a square hole and a raised rim, which lies on the floor. Its radius is 0.5."""
    profile = [(0, 0.02), (0, 0.125), (0.05, 0.15), (0.17, 0.15), (0.23, 0.1), (0.27, 0.1), (0.66, 0.1), (0.7, 0.1), (0.77, 0.15), (0.93, 0.15), (1, 0.11), (1, 0.04), (0.93, 0), (0.1, 0)]
    around = 64
    points = []
    for part, z in profile:
        for k in range(around):
            x, y = cos(2 * pi * k / around), sin(2 * pi * k / around)
            square, circle, rounding = 0.135 / max(abs(x), abs(y)) ** 0.92 + 0.34 * part, 0.16 + 0.34 * part, min(1, part / 0.5)
            r = square + (circle - square) * rounding
            points.append((r * x, r * y, z))
    faces = [tuple(i % len(points) for i in (row * around + k, row * around + (k + 1) % around, (row + 1) * around + (k + 1) % around, (row + 1) * around + k)) for row in range(len(profile)) for k in range(around)]
    return mesh(points, faces, look or gold(), rounder=1, **place)


def coin_symbol():
    cash(turn=(84, 0, 20), at=(0, 0, 0.5))
    return View(above=4)


def bullion(**place):
    """A gold ingot in the shape of a boat, 2 wide."""
    look = material("#ffb23e", metal=1, rough=0.17, glow=0.06)
    around = 96
    profile = [(0, 0), (0.6, 0), (0.74, 0.04), (0.9, 0.2), (0.98, 0.42), (1.0, 0.62), (1.0, 0.72), (0.95, 0.73), (0.84, 0.6), (0.7, 0.5), (0.3, 0.46), (0, 0.46)]
    points = []
    for r, z in profile:
        for k in range(around):
            x, y = cos(2 * pi * k / around), sin(2 * pi * k / around)
            lift = 0.34 * abs(r * x) ** 3 * min(1, z / 0.5)
            points.append((r * x, r * y * (0.6 - 0.1 * abs(r * x) ** 2), z + lift))
    body = mesh(points, [face[::-1] for face in grid(len(profile) - 1, around)], look, rounder=1)
    return group(body, ball(0.46, look, at=(0, 0, 0.5), scale=(1.15, 0.82, 0.95)), **place)


def ingot():
    bullion(turn=(0, 0, 10))
    return View(above=20)


def scroll(**place):
    """A hanging scroll with the sign of the red dragon, which all languages share. Its middle is at 0, 0, 0."""
    t, g = tiles, gold()  # tiles also contains the functions for drawings
    paper = (
        t.box(0, 0, 300, 340, 0, "#b3160c") + t.box(22, 0, 256, 340, 0, "#fff2d2") + t.outline(36, 14, 228, 312, 0, "#d9a54c", 6)
        + t.text("中", 150, 242, 214, t.RED, t.BRUSH, 9) + t.box(212, 268, 38, 38, 5, t.RED)
    )
    parts = [sheet(1.5, 1.7, picture(300, 340, paper))]
    for z in (0.92, -0.92):
        parts.append(lathe([(0, -0.88), (0.13, -0.88), (0.13, -0.84), (0.15, -0.8), (0.15, 0.8), (0.13, 0.84), (0.13, 0.88), (0, 0.88)], lacquer(), turn=(0, 90, 0), at=(0, 0, z)))
        for side in (-1, 1):
            parts.append(lathe([(0, 0), (0.17, 0), (0.19, 0.03), (0.19, 0.09), (0.12, 0.13), (0.15, 0.2), (0.13, 0.27), (0, 0.3)], g, turn=(0, 90 * side, 0), at=(side * 0.84, 0, z)))
    return group(*parts, **place)


def hint_scroll():
    scroll(turn=(0, 0, 14))
    return View(above=6)
