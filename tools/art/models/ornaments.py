"""Parts of prizes: stars, gems, leaves and cushions."""
from .studio import *

ruby = lambda: material("#c80f1c", rough=0.06, Clearcoat=1.0, Specular=0.9)
emerald = lambda: material("#0c8a4e", rough=0.06, Clearcoat=1.0, Specular=0.9)


def cut_star(r, look, depth=0.32, inner=0.5, bevel=0.035, **place):
    """A star with facets that stands upright around `at`. Its middle is `depth` times r in front of its edge."""
    edge = star_outline(r, inner)
    points = [(0, -depth * r, 0), *((x, 0, z) for x, z in edge), *((x, 0.16 * r, z) for x, z in edge)]
    n = len(edge)
    faces = [(0, 1 + (i + 1) % n, 1 + i) for i in range(n)]
    faces += [(1 + i, 1 + (i + 1) % n, 1 + n + (i + 1) % n, 1 + n + i) for i in range(n)]
    faces.append(tuple(range(1 + n, 1 + 2 * n)))
    return mesh(points, faces, look, smooth=False, bevel=bevel * r, **place)


def gem(r, look, setting, **place):
    """A polished stone in a ring of metal that faces the viewer."""
    return group(ball(r, look, scale=(1, 0.55, 1)), ring(r * 1.02, r * 0.2, setting, turn=(90, 0, 0)), **place)


def pillow(w, d, h, cloth, cord, **place):
    """A square cushion that lies on the floor, with a cord around it and tassels at its corners."""
    n = 24
    spot = lambda x, y: (w / 2 * x * (1 - 0.07 * (1 - y * y)), d / 2 * y * (1 - 0.07 * (1 - x * x)))
    points, faces = [], []
    for side in (1, -1):
        for i in range(n + 1):
            for k in range(n + 1):
                x, y = 2 * i / n - 1, 2 * k / n - 1
                points.append((*spot(x, y), h / 2 + side * h / 2 * ((1 - x**4) * (1 - y**4)) ** 0.45))
    first = (n + 1) ** 2
    for i in range(n):
        for k in range(n):
            a, b, c, e = i * (n + 1) + k, (i + 1) * (n + 1) + k, (i + 1) * (n + 1) + k + 1, i * (n + 1) + k + 1
            faces += [(a, b, c, e), (first + e, first + c, first + b, first + a)]
    steps = [2 * i / 8 - 1 for i in range(8)]
    border = [(t, -1) for t in steps] + [(1, t) for t in steps] + [(-t, 1) for t in steps] + [(-1, -t) for t in steps]
    parts = [mesh(points, faces, cloth, rounder=1), tube([(*spot(x, y), h / 2) for x, y in border], 0.035 * h / 0.4, cord, closed=True)]
    for x in (-1, 1):
        tassel = lathe([(0, -0.36), (0.1, -0.36), (0.075, -0.12), (0.03, -0.06), (0.06, 0), (0, 0.05)], cord, wave=lambda a, z: 1 + 0.1 * cos(12 * a) * (z < -0.1))
        parts.append(placed(tassel, at=(x * w / 2, -d / 2, h / 2), turn=(-10, x * -24, 0), scale=h / 0.66))
    return group(*parts, **place)


def leaf(length, width, look, **place):
    """A leaf with a fold along its middle, which starts at `at` and points upwards."""
    rows, points = 12, []
    for i in range(rows + 1):
        t = i / rows
        half = max(width / 2 * sin(pi * t**0.75) ** 0.85, 0.002)
        bend = -0.16 * length * sin(pi * t)
        points += [(-half, bend + 0.5 * half, t * length), (0, bend, t * length), (half, bend + 0.5 * half, t * length)]
    thing = mesh(points, [(i + k, i + k + 1, i + k + 4, i + k + 3) for i in range(0, 3 * rows, 3) for k in (0, 1)], look, **place)
    thing.modifiers.new("thickness", "SOLIDIFY").thickness = 0.1 * width
    thing.modifiers.new("fold", "EDGE_SPLIT").split_angle = radians(35)
    return thing


def letters(words, height, depth, look, font="Noto Serif CJK TC:bold", **place):
    """Raised letters that face the viewer. `at` is their centre."""
    data = bpy.data.curves.new("letters", "FONT")
    data.font = bpy.data.fonts.load(subprocess.run(["fc-match", "-f", "%{file}", font], capture_output=True, text=True, check=True).stdout)
    data.body, data.bevel_resolution = words, 3
    thing = added(data, look)
    bpy.context.view_layer.update()
    low, high = thing.bound_box[0], thing.bound_box[6]
    scale = height / (high[1] - low[1])
    data.extrude, data.bevel_depth, data.offset = depth / 2 / scale, 0.02 * height / scale, 0.012 * height / scale
    placed(thing, at=(-(low[0] + high[0]) / 2 * scale, 0, -(low[1] + high[1]) / 2 * scale), turn=(90, 0, 0), scale=scale)
    return group(thing, **place)
