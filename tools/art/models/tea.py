"""A teapot, cups, and what else stands on the table of the tea house."""
from .parts import *

clay = lambda: material("#8e3f22", rough=0.3, bump=0.05, grain=60, Clearcoat=0.6, Clearcoat_Roughness=0.2)


def teapot(**place):
    """A round pot of red clay, 2 wide without its spout and handle. The spout is on the left."""
    look, g = clay(), gold()
    body = lathe([(0, 0), (0.52, 0), (0.56, 0.05), (0.66, 0.1), (0.9, 0.34), (1, 0.7), (0.92, 1.06), (0.68, 1.32), (0.56, 1.38), (0.56, 1.42)], look)
    lid = lathe([(0, 1.42), (0.6, 1.42), (0.61, 1.45), (0.6, 1.48), (0.52, 1.52), (0.42, 1.62), (0.2, 1.71), (0.06, 1.74), (0.08, 1.78), (0.14, 1.84), (0.15, 1.91), (0.1, 1.97), (0, 1.99)], look)
    spout = tube([(-0.75, 0, 0.5), (-1.12, 0, 0.62), (-1.34, 0, 0.98), (-1.56, 0, 1.32)], 0.17, look, radii=[1.5, 1.1, 0.75, 0.6])
    handle = tube([(0.7, 0, 1.16), (1.2, 0, 1.38), (1.52, 0, 1.0), (1.34, 0, 0.5), (0.84, 0, 0.36)], 0.115, look, radii=[1.1, 1, 0.95, 0.95, 1.1])
    rim = ring(0.615, 0.022, g, at=(0, 0, 1.45))
    flower = [ball(0.1, g, at=(0.15 * sin(a), -0.985, 0.72 + 0.15 * cos(a)), scale=(1, 0.25, 1)) for a in (2 * pi * k / 5 for k in range(5))]
    return group(body, lid, spout, handle, rim, *flower, ball(0.06, look, at=(0, -1.01, 0.72)), **place)


def cup(**place):
    """A bowl of tea, 1.2 wide."""
    china, blue = porcelain(), porcelain("#1e4fa8")
    bowl = lathe([(0, 0.04), (0.28, 0.04), (0.28, 0), (0.33, 0), (0.34, 0.08), (0.48, 0.22), (0.57, 0.48), (0.6, 0.72), (0.585, 0.74), (0.565, 0.72), (0.53, 0.48), (0.4, 0.24), (0, 0.2)], china)
    tea = lathe([(0, 0.64), (0.548, 0.64)][::-1], material("#8a3a06", rough=0.3, Specular=0.15), rounder=0)
    bands = [ring(r, 0.016, blue, at=(0, 0, z)) for r, z in ((0.6, 0.66), (0.37, 0.11))]
    wave = tube([(r * cos(a), r * sin(a), 0.42 + 0.06 * sin(9 * a)) for a, r in ((2 * pi * k / 72, 0.545 + 0.021 * sin(pi * k / 4)) for k in range(72))], 0.022, blue, closed=True)
    return group(bowl, tea, wave, *bands, **place)


def service():
    """The tea on the table of the tea house."""
    teapot(at=(0.2, 0.9, 0), turn=(0, 0, 14))
    cup(at=(-1.15, -0.7, 0), scale=0.85)
    cup(at=(0.75, -1.0, 0), scale=0.85)
    return View(above=17)


def three_tiles():
    """They stand on the same table."""
    for i, (kind, turn) in enumerate(((31, 20), (32, 4), (33, -14))):
        tile(kind, at=(1.2 * (i - 1), -0.12 * (i == 1), 0), turn=(0, 0, turn))
    return View(above=17)


def bowl():
    cup()
    return View(above=20)
