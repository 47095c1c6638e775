"""The medals with the number of a place, the badge with a player's level, and the steps for the winners."""
from .awards import golden_crown
from .laurels import branch
from .ornaments import *


def medal(rim, face):
    """Its face is calm, because the game writes a number on it."""
    lathe([(0, 0), (0.92, 0), (1, 0.04), (1, 0.12), (0.93, 0.2), (0.84, 0.2), (0.78, 0.13), (0.76, 0.1), (0, 0.1)], rim, turn=(90, 0, 0))
    lathe([(0, 0.1), (0.74, 0.1), (0.7, 0.13), (0.5, 0.15), (0, 0.17)], face, turn=(90, 0, 0))
    return View(size=256, above=0)


def rank1():
    return medal(gold(), material("#ffb938", metal=0.5, rough=0.4))


def rank2():
    return medal(material("#a2c2f0", metal=1, rough=0.2), material("#d2e2fa", metal=0.5, rough=0.4))


def rank3():
    return medal(bronze(), material("#f0ab78", metal=0.5, rough=0.4))


def rank4(longer=0.0):
    """For all further places. A longer one has space for four digits."""
    pill = lambda r: arc(r, -90, 90, x=longer) + arc(r, 90, 270, x=-longer)
    plate([pill(1)], 0.24, wood("#4a2414"), bevel=0.1)
    plate([pill(0.8)], 0.12, ivory(), bevel=0.05, at=(0, -0.1, 0))
    return View(size=256, above=0)


def rank_long():
    return rank4(0.54)


def level_badge():
    """A jade in a gold setting, between two branches of laurel. It is calm, because the game writes the level on it."""
    g = gold()
    setting = lathe([(0, 0), (1.04, 0), (1.14, 0.04), (1.14, 0.12), (1.06, 0.24), (0.99, 0.26), (0.93, 0.2), (0.9, 0.12), (0, 0.12)], g, turn=(90, 0, 0))
    beads = [ball(0.034, g, at=(0.86 * sin(a), -0.17, 0.86 * cos(a))) for a in (2 * pi * i / 48 for i in range(48))]
    stone = lathe([(0, 0.1), (0.9, 0.1), (0.89, 0.13), (0.6, 0.17), (0.3, 0.19), (0, 0.2)], material("#04543a", rough=0.3, Clearcoat=0.25), turn=(90, 0, 0))
    group(setting, stone, *beads)
    for side in (1, -1):
        branch(g, 14, 150, 8, 0.54, side, 1.36)
    gem(0.2, ruby(), g, at=(0, -0.24, -1.14))
    cut_star(0.34, g, at=(0, -0.16, 1.26))
    return View(size=560, above=0)


def podium():
    """The steps for the winners. The crown waits on the highest one."""
    red, ink = lacquer(), lacquer("#6e0f08")
    for x, height, place, metal in ((-1.0, 1.06, "2", silver()), (1.0, 0.8, "3", bronze()), (0, 1.5, "1", gold())):
        deep = 1.2 if x == 0 else 1.1
        block(1.0, deep, height, metal, bevel=0.1, at=(x, 0, 0.1))
        letters(place, 0.56 + 0.3 * (height - 0.8), 0.07, ink, at=(x, -deep / 2 - 0.02, 0.1 + height / 2))
    block(3.2, 1.4, 0.14, red, bevel=0.05)
    golden_crown(at=(0, 0, 1.64), scale=0.52)
    return View(above=14)
