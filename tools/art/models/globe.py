"""The globe for the choice of a language."""
from ..drawing import define
from ..style import box, gradient, line, path
from .studio import *

# The coasts around East Asia, as lists of longitudes and latitudes.
COASTS = (
    """10 59 5 61 14 68 25 71 40 67 55 69 68 69 73 73 100 77 113 74 130 71 140 73 160 70 180 69 190 66 178 62 163 60 162 56 157 51 155 58 150 59 142 59 135 55
    141 53 140 48 135 43 130 42 128 39 129 36 126 34 126 37 125 40 121 39 118 39 122 37 119 35 122 31 121 28 117 23 110 21 108 21 106 19 109 13 107 10 105 9
    103 11 101 13 100 9 103 4 104 1 101 3 99 8 98 15 94 17 91 22 87 21 82 16 80 13 78 8 74 14 72 20 67 24 57 26 50 30 48 30 51 25 56 25 59 22 52 16 45 13 39 21
    35 28 33 30 38 20 43 12 51 12 46 3 40 -4 40 -15 35 -24 26 -34 18 -34 12 -17 9 1 0 5 -8 5 -17 14 -10 30 -6 36 10 37 33 31 36 36 27 40 20 42 0 44 4 52""",
    "114 -22 122 -17 130 -12 136 -12 140 -17 142 -11 146 -19 153 -26 150 -37 144 -38 138 -34 131 -31 124 -33 115 -34",
    "130 31 131 34 136 35 140 41 141 45 145 43 141 38 140 35 135 33",
    "109 1 117 7 118 1 114 -4 110 -3",
    "95 5 104 -3 105 -6 100 0",
    "131 -1 141 -3 150 -10 142 -9 137 -8",
    "119 18 122 17 125 10 126 6 122 9 120 14",
    "119.5 23 121.5 25.5 122.5 25 121 21.5",
    "80 10 82 7 80 6",
)

define(globeSea=gradient("#1a5fa8", (0.5, "#2f8fcc"), "#1a5fa8"))


def coast(numbers):
    """A coast on a map whose x and y are the longitude from -180 and the latitude from 90 degrees, in tenths."""
    degrees = [float(number) for number in numbers.split()]
    return "M" + "L".join(f"{10 * (180 + x):g} {10 * (90 - y):g}" for x, y in zip(degrees[::2], degrees[1::2])) + "z"


def globe():
    map_lines = "".join(f"M{x} 0V1800" for x in range(0, 3600, 300)) + "".join(f"M0 {y}H3600" for y in range(300, 1800, 300))
    land = "".join(map(coast, COASTS))
    world_map = box(0, 0, 3600, 1800, 0, "globeSea") + line(map_lines, "#a8dcf4", 7, opacity=0.5) + path(land, "#f2c14e", stroke="#8a5a18", stroke_width=12, stroke_linejoin="round")
    look = picture(3600, 1800, world_map)
    shader = look.node_tree.nodes["Principled BSDF"]
    shader.inputs["Roughness"].default_value = 0.15
    ocean = ball(1, look)
    layer = ocean.data.uv_layers.new()
    around = 48
    for face in ocean.data.polygons:
        for corner, (row, column) in zip(face.loop_indices, ((0, 0), (1, 0), (1, 1), (0, 1))):
            i, k = divmod(face.index, around)
            layer.data[corner].uv = ((k + column) / around, 1 - (i + row) / 24)
    g = gold()
    group(placed(ocean, turn=(0, 0, -22)), tube([(0, 0, -1.16), (0, 0, 1.16)], 0.07, g), turn=(16, 20, 0), at=(0, 0, 1.72))
    arch = [(1.22 * sin(a), 0, 1.22 * cos(a)) for a in (radians(d) for d in range(14, 207, 16))]
    tube(arch, 0.075, g, at=(0, 0.1, 1.72))
    for angle in (20, 200):
        ball(0.12, g, at=(1.2 * sin(radians(angle)), 0.06, 1.72 + 1.2 * cos(radians(angle))))
    lathe([(0, 0), (0.78, 0), (0.8, 0.06), (0.74, 0.16), (0.3, 0.24), (0.14, 0.36), (0.14, 0.56), (0, 0.56)], lacquer(), at=(0.1, 0.1, 0))
    lathe([(0.72, 0.14), (0.78, 0.16), (0.72, 0.2), (0.66, 0.18)], g, at=(0.1, 0.1, 0))
    return View(above=8)
