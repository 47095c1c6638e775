"""Calligraphy that names the games: raised lacquer on gold."""
from functools import partial

from .. import tiles
from .studio import *

PIXELS = 400  # the size of the picture from which a character's outlines are taken


def outlines(body, holes=True):
    """The outlines of a drawing of 256 x 256, which becomes 1 wide and high: marching squares."""
    with tempfile.NamedTemporaryFile(suffix=".png") as file:
        file.write(subprocess.run(["rsvg-convert", "--unlimited", "--width", str(PIXELS)], input=svg(256, 256, body).encode(), capture_output=True, check=True).stdout)
        file.flush()
        alpha = bpy.data.images.load(file.name).pixels[:][3::4]
    following = {}  # the points on the edges between pixels: where the outline goes on, and the position
    for y in range(PIXELS - 1):
        for x in range(PIXELS - 1):
            corners = [(x, y), (x + 1, y), (x + 1, y + 1), (x, y + 1), (x, y)]
            values = [alpha[v * PIXELS + u] - 0.5 for u, v in corners]
            edges = [i for i in range(4) if (values[i] > 0) != (values[i + 1] > 0)]
            out = [i for i in edges if values[i] > 0]
            for start, end in zip(out, [i for i in edges if i not in out]):
                part = values[start] / (values[start] - values[start + 1])
                point = [(a + (b - a) * part) / PIXELS for a, b in zip(corners[start], corners[start + 1])]
                following[frozenset(corners[start : start + 2])] = frozenset(corners[end : end + 2]), point
    loops = []
    while following:
        loop, edge = [], next(iter(following))
        while edge in following:
            edge, point = following.pop(edge)
            loop.append(point)
        area = sum(a[0] * b[1] - b[0] * a[1] for a, b in zip(loop, loop[1:] + loop[:1])) / 2
        if abs(area) > 0.0002 and (holes or area > 0):
            weights = list(enumerate((0.1, 0.25, 0.3, 0.25, 0.1), -2))
            loops.append([tuple(sum(loop[(i + k) % len(loop)][axis] * weight for k, weight in weights) for axis in (0, 1)) for i in range(0, len(loop), 3)])
    return loops


def sign(word, colour, **place):
    """A character, about 1 high."""
    drawn = lambda width: tiles.text(word, 128, 202, 200, "#000000", tiles.BRUSH, width)
    return group(
        plate(outlines(drawn(22), holes=False), 0.1, gold(), bevel=0.024, at=(-0.5, 0, 0)),
        plate(outlines(drawn(3)), 0.14, lacquer(colour), bevel=0.009, at=(-0.5, -0.07, 0)),
        **place,
    )


def name(characters, colour, distance=0.78):
    """Characters from above to below."""
    for row, character in enumerate(characters):
        sign(character, colour, at=(0, 0, -distance * row))
    return View(above=8)


play = partial(name, "中", "#b3160c")
korvane = partial(name, "發", "#0a6b3c")
canton = partial(name, "粵", "#16100e")
taiwan = partial(name, "臺", "#16488e")
sixteen = partial(name, "十六", "#16100e", 0.72)
zung_jung = partial(name, "中庸", "#b3160c")
