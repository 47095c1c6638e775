"""A camera, phones, keys and other things that players use."""
from ..style import at, box, outline, text
from .parts import *


def camera():
    red, g, black = material("#b01a10", rough=0.5, bump=0.15, grain=60, Clearcoat=0.3), gold(), material("#15110f", rough=0.2, Clearcoat=1.0)
    facing = lambda profile, look, at: lathe(profile, look, turn=(90, 0, 0), at=at)
    group(
        block(2.1, 0.7, 1.3, red, bevel=0.12),
        block(2.12, 0.72, 0.34, g, bevel=0.1, at=(0, 0, 1.08)),
        block(0.8, 0.56, 0.3, g, bevel=0.09, at=(0, 0, 1.36)),
        block(0.44, 0.04, 0.16, black, bevel=0.015, at=(0, -0.3, 1.42)),
        lathe([(0, 0), (0.16, 0), (0.16, 0.12), (0, 0.14)], lacquer(), at=(-0.74, 0, 1.41)),
        facing([(0, 0), (0.56, 0), (0.58, 0.08), (0.58, 0.16), (0.5, 0.2), (0.5, 0.36), (0.46, 0.42), (0.38, 0.42), (0.36, 0.26), (0, 0.26)], g, (0, -0.3, 0.62)),
        facing([(0, 0), (0.37, 0), (0.36, 0.06), (0, 0.16)], material("#123a7a", rough=0.04, Clearcoat=1.0, Specular=1.0), (0, -0.56, 0.62)),
        facing([(0, 0), (0.1, 0), (0.1, 0.05), (0, 0.05)], material("#fff3c8", rough=0.1, Clearcoat=1.0), (0.8, -0.36, 1.25)),
        turn=(0, 0, 20),
    )


def key():
    """An old key with a tassel."""
    g = gold()
    flat = lambda x, z, w, h: plate([[(x, z), (x + w, z), (x + w, z + h), (x, z + h)]], 0.2, g, bevel=0.04)
    cord = lacquer("#d0200f")
    group(
        rod(0.13, 0, 1.3, g),
        rod(0.2, 1.16, 1.26, g),
        rod(0.2, 1.34, 1.44, g),
        ball(0.16, g, at=(0, 0, 0)),
        flat(0.06, 0.08, 0.46, 0.2),
        flat(0.06, 0.42, 0.36, 0.2),
        flat(0.34, 0.08, 0.18, 0.34),
        ring(0.44, 0.13, g, turn=(90, 0, 0), at=(0, 0, 1.94)),
        *(ball(0.15, g, at=(0.58 * x, 0, 1.94 + 0.58 * z)) for x, z in ((-1, 0), (0, 1), (1, 0))),
        lathe([(0, -0.08), (0.24, -0.08), (0.28, 0), (0.24, 0.08), (0, 0.08)], g, turn=(90, 0, 0), at=(0, 0, 1.94)),
        ball(0.19, lacquer(), at=(0, -0.08, 1.94), scale=(1, 0.6, 1)),
        *(tube([(-0.3 * x, 0, 1.94 - 0.3 * z), (0.3 * x, 0, 1.94 + 0.3 * z)], 0.06, g) for x, z in ((1, 0), (0, 1))),
        turn=(0, 32, 0),
        at=(-0.1, 0, 0),
    )
    tube([(1.3, -0.02, 1.4), (1.42, -0.1, 1.32), (1.42, -0.1, 1.14)], 0.05, cord)
    ball(0.11, g, at=(1.42, -0.1, 1.08))
    lathe([(0, 0), (0.2, 0), (0.19, 0.1), (0.12, 0.5), (0.08, 0.6), (0, 0.62)], velvet("#cf1f12"), wave=lambda a, z: 1 + 0.1 * cos(12 * a) * (z < 0.4), at=(1.42, -0.1, 0.42))
    return View(above=6)


def phone(screen, **place):
    """A phone, 1 wide and 1.9 high, with a drawing of 200 x 380 on its screen."""
    return group(
        block(1, 0.14, 1.9, silver(), bevel=0.065),
        block(0.94, 0.14, 1.84, material("#15110f", rough=0.15, Clearcoat=1.0), bevel=0.06, at=(0, -0.015, 0.03)),
        sheet(0.84, 1.6, picture(200, 380, screen), at=(0, -0.087, 0.95)),
        **place,
    )


def two_phones():
    """An account that moves from one phone to another."""
    apps = "".join(box(18 + 43 * i, 316, 34, 34, 9, colour) for i, colour in enumerate(("#ffc54d", "#e2563a", "#3fae84", "#6aa6ee")))
    sky = box(0, 0, 200, 380, 14, "#1b3f86") + box(0, 190, 200, 190, 14, "#2f74b8") + text("21:05", 100, 50, 40, "#fff", font_weight="bold")
    face = sky + at(50, 92, tiles.whole_tile(31), 0.42) + apps
    phone(face, at=(-0.66, 0.3, 0.1), turn=(0, -7, 16))
    phone(face, at=(0.66, 0, 0), turn=(0, 7, -10), scale=1.1)
    outline = [(-0.62, 0.16), (0.1, 0.16), (0.1, 0.4), (0.62, 0), (0.1, -0.4), (0.1, -0.16), (-0.62, -0.16)]
    plate([outline], 0.24, gold(), bevel=0.06, at=(0, -0.62, 0.52), turn=(-6, 0, 0))
    return View(above=8)


def table_phone():
    """A phone that lies between four players and shows their table."""
    felt = box(0, 0, 380, 200, 10, "#17785a") + outline(12, 12, 356, 176, 8, "#e2b45a", 4)
    g = gold()
    block(3.1, 1.9, 0.16, g, bevel=0.07)
    block(3.0, 1.8, 0.16, material("#15110f", rough=0.15, Clearcoat=1.0), bevel=0.06, at=(0, 0, 0.02))
    sheet(2.7, 1.6, picture(380, 200, felt), at=(0, 0, 0.185), turn=(-90, 0, 0))
    row = lambda faces: (tile(face, at=(0.37 * (i - (len(faces) - 1) / 2), 0, 0), scale=0.36) for i, face in enumerate(faces))
    for x, y, turn, faces in ((0, -0.62, 0, (31, 31, 31, 32, 32)), (0, 0.62, 180, 5 * [None]), (-1.14, 0, -90, 2 * [None]), (1.14, 0, 90, 2 * [None])):
        group(*row(faces), at=(x, y, 0.19), turn=(0, 0, turn))
    for x, y, colour in ((-1.66, -0.96, "#c2140a"), (1.66, -0.96, "#1a59a8"), (-1.66, 1.2, "#e09a1c"), (1.66, 1.2, "#14885c")):
        look = lacquer(colour)
        group(lathe([(0, 0), (0.38, 0), (0.38, 0.1), (0.3, 0.34), (0.16, 0.6), (0, 0.64)], look), ball(0.29, look, at=(0, 0, 0.84)), at=(x, y, 0), scale=1.08)
    return View(above=38)


def links():
    """Two links of a chain."""
    link = [(-0.7, 0.34), (0.7, 0.34), (1.04, 0), (0.7, -0.34), (-0.7, -0.34), (-1.04, 0)]
    look = lambda: tube([(x * 0.8, 0, z * 1.2) for x, z in link], 0.17, gold(), closed=True)
    group(placed(look(), at=(-0.62, 0, 0), turn=(25, 0, 0)), placed(look(), at=(0.62, 0, 0), turn=(-55, 0, 0)), turn=(0, -32, 0))
    return View(above=8)


def megaphone():
    g, red = gold(), lacquer()
    group(
        lathe([(0, 0), (0.24, 0), (0.26, 0.05), (0.26, 0.5), (0.34, 0.8), (0.5, 1.2), (0.78, 1.6), (0.78, 1.6), (0.7, 1.6), (0.44, 1.22), (0.2, 0.7), (0, 0.66)], red),
        lathe([(0.7, 1.56), (0.8, 1.54), (0.9, 1.6), (0.88, 1.7), (0.78, 1.7), (0.7, 1.64), (0.7, 1.56)], g),
        lathe([(0, -0.14), (0.18, -0.14), (0.2, 0.02), (0, 0.02)], g),
        ring(0.3, 0.05, g, at=(0, 0, 0.56)),
        ball(0.16, g, at=(0, 0, 1.1)),
        tube([(0, 0.2, 0.14), (0, 0.62, 0.1), (0, 0.68, 0.4), (0, 0.34, 0.62)], 0.075, g),
        turn=(78, 0, 58),
        at=(0, 0, 1),
    )
    return View(above=10)


def account_card():
    """A card with an empty place for its owner's portrait."""
    rule = lambda x, z, w, colour: tube([(x, -0.1, z), (x + w, -0.1, z)], 0.055, material(colour, rough=0.4))
    group(
        block(2.1, 0.14, 1.4, lacquer(), bevel=0.065),
        block(1.9, 0.1, 1.2, material("#f8e6c2", rough=0.45, Clearcoat=0.3), bevel=0.04, at=(0, -0.05, 0.1)),
        block(0.86, 0.06, 0.96, gold(), bevel=0.025, at=(-0.42, -0.09, 0.22)),
        rule(0.2, 1.0, 0.56, "#b3160c"),
        rule(0.2, 0.74, 0.56, "#c69a5c"),
        rule(0.2, 0.54, 0.56, "#c69a5c"),
        rule(0.2, 0.34, 0.34, "#c69a5c"),
    )
    return View(above=0)
