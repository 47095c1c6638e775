"""Wreaths of metal leaves."""
from math import atan2, degrees

from .ornaments import *


def branch(metal, start, end, leaves, size, side, radius=1.0, wide=1.0):
    """One side of a wreath around the origin, from one angle to the other, in degrees from its lowest point. `wide` stretches the wreath."""
    spot = lambda angle: (side * wide * radius * sin(radians(angle)), 0, -radius * cos(radians(angle)))
    lean = lambda angle: degrees(atan2(wide * cos(radians(angle)), sin(radians(angle))))  # of the branch there
    parts = [tube([spot(start + (end - start) * i / 8) for i in range(9)], 0.04, metal, radii=[1.4 - 0.1 * i for i in range(9)])]
    for i in range(leaves):
        angle = start + (end - start) * (i + 0.3) / leaves
        long = size * (1 - 0.25 * i / leaves)
        for away, y in ((40, -0.03), (-32, -0.06)):
            x, _, z = spot(angle)
            parts.append(leaf(long, 0.52 * long, metal, at=(x, y, z), turn=(0, side * (lean(angle) + away), 0)))
    parts.append(leaf(0.8 * size, 0.4 * size, metal, at=spot(end), turn=(0, side * lean(end), 0)))
    return group(*parts)


def wreath(metal):
    """It frames the medal of a place, 160 x 120, and is not higher than the medal."""
    sides = [branch(metal, 46, 124, 4, 0.5, side) for side in (1, -1)]
    group(*sides, at=(80, 0, -60), scale=48)
    return View(size=320, drawing=(160, 120))


def gold_wreath():
    return wreath(gold())


def silver_wreath():
    return wreath(material("#a2c2f0", metal=1, rough=0.2))  # a little darker than other silver, because it lies on a silver row


def bronze_wreath():
    return wreath(bronze())


def around_figure():
    """Its halves, each 120 x 270, can stand at both ends of a wide figure."""
    leaves = material("#109058", rough=0.2, metal=0.3, Clearcoat=1.0)
    for side in (1, -1):
        group(branch(leaves, 44, 130, 6, 0.5, side, wide=1.2), at=(120 - side * 64, 0, -135), scale=116)
    return View(drawing=(240, 270))
