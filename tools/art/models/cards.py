"""Groups of tiles, for choices and missions."""
from .awards import golden_crown
from .goods import *


def fan(*numbers, spread=0.52, lean=20):
    """Tiles that stand like cards in a hand, the middle one in front."""
    middle = (len(numbers) - 1) / 2
    for i, number in enumerate(numbers):
        away = i - middle
        tile(number, at=(spread * away, 0.36 * abs(away), 0.1 + 0.04 * abs(away)), turn=(0, lean * away, 0))


def dragons():
    for side, number in ((-1, 33), (1, 32)):
        tile(number, at=(0.56 * side, 0.5, 0.52), turn=(0, 13 * side, 0))
    tile(31)
    return View(above=16)


def best_hand():
    fan(33, 31, 32)
    golden_crown(at=(0, 0.1, 1.42), scale=0.56)
    return View(above=14)


def for_coins():
    """A tile among coins: a match with an entry fee."""
    tile(9, at=(-0.2, 0, 0), turn=(0, -8, 0))
    stack(3, 0.62, -0.42, r=0.36)
    stack(1, 0.0, -0.72, r=0.36)
    cash(at=(0.42, -0.86, 0.36), turn=(74, 0, 12), scale=0.74)
    return View(above=14)


def replay():
    """A hand with a button that plays it."""
    fan(33, 31, 32)
    red, g = lacquer(), gold()
    plate([arc(0.46)], 0.14, g, bevel=0.05, at=(0.72, -0.5, 0.42))
    plate([arc(0.37)], 0.1, red, bevel=0.03, at=(0.72, -0.56, 0.42))
    plate([[(-0.12, -0.2), (0.22, 0), (-0.12, 0.2)]], 0.1, ivory(), bevel=0.02, at=(0.72, -0.62, 0.42))
    return View(above=18)


def row():
    fan(4, 22, 13)
    return View(above=20)


def two_scrolls():
    scroll(at=(-0.42, -0.1, 0), turn=(0, -8, 12))
    scroll(at=(0.5, 0.5, 0.1), turn=(0, 8, 12))
    return View(above=6)
