"""Things that several models contain."""
from .. import tiles
from .studio import *


def tile(number, back="#12805a", style=tiles.STYLES[0], **place):
    """A mahjong tile, 1 wide and 1.36 high, that stands on its lower edge. `number` selects its face; None leaves it blank."""
    ivory_part = block(1, 0.44, 1.36, porcelain("#eef5ff") if style.face == "porcelain" else ivory(), bevel=0.09, at=(0, 0, 0))
    back_part = block(1.004, 0.3, 1.364, lacquer(back), bevel=0.09, at=(0, 0.27, -0.002))
    parts = [ivory_part, back_part]
    if number is not None:
        parts.append(sheet(0.9, 1.23, picture(tiles.W, tiles.H, tiles.drawing(number, style)), at=(0, -0.2215, 0.68)))
    return group(*parts, **place)
