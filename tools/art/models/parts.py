"""Things that several models contain."""
from .. import tiles
from .studio import *


def tile(number, back="#12805a", style=tiles.STYLES[0], **place):
    """A mahjong tile, 1 wide and 1.36 high, that stands on its lower edge. `number` is that of its face; without one, only its back shows."""
    ivory_part = block(1, 0.44, 1.36, porcelain("#eef5ff") if style.face == "porcelain" else ivory(), bevel=0.09, at=(0, 0, 0))
    back_part = block(1.004, 0.3, 1.364, lacquer(back), bevel=0.09, at=(0, 0.27, -0.002))
    parts = [ivory_part, back_part]
    if number is not None:
        parts.append(sheet(0.9, 1.23, picture(tiles.W, tiles.H, tiles.drawing(number, style)), at=(0, -0.2215, 0.68)))
    return group(*parts, **place)


def coin(look=None, **place):
    """A coin with a square hole that lies on the floor; its radius is 0.5."""
    look = look or gold()
    hole = [(0.13, -0.13), (-0.13, -0.13), (-0.13, 0.13), (0.13, 0.13)]
    body = plate([arc(0.46), hole], 0.07, look, bevel=0.015, turn=(-90, 0, 0), at=(0, 0, 0.06))
    rim = ring(0.46, 0.06, look, at=(0, 0, 0.06))
    square = tube([(x * 1.15, z * 1.15, 0) for x, z in hole], 0.03, look, closed=True, at=(0, 0, 0.1))
    for knot in square.data.splines[0].bezier_points:
        knot.handle_left_type = knot.handle_right_type = "VECTOR"
    return group(body, rim, square, **place)
