"""Lanterns: those of the tea house, and those that stand for tips."""
from .studio import *


def glowing_silk(middle="#ff7a1c", body="#f02c06", edge="#7a0502", power=0.8):
    """Silk with a light behind it: the middle of a lantern is brighter than its edge."""
    look = material("#c01208", rough=0.45, Sheen=0.3)
    nodes, link = look.node_tree.nodes, look.node_tree.links.new
    shader, weight, ramp = nodes["Principled BSDF"], nodes.new("ShaderNodeLayerWeight"), nodes.new("ShaderNodeValToRGB")
    weight.inputs["Blend"].default_value = 0.5
    steps = ramp.color_ramp.elements
    steps[0].color, steps[1].color, steps[1].position = linear(middle), linear(edge), 0.66
    steps.new(0.24).color = linear(body)
    ramp.color_ramp.interpolation = "EASE"
    link(weight.outputs["Facing"], ramp.inputs[0])
    link(ramp.outputs["Color"], socket(look, "Emission"))
    shader.inputs["Emission Strength"].default_value = power
    return look


def lantern(tassel=True, silk=None, **place):
    """A round silk lantern, 2 wide, whose middle is at 0, 0, 0."""
    g, silk = gold(), silk or glowing_silk()
    profile = [(0.46 + 0.54 * cos(a) ** 0.8, 0.74 * sin(a)) for a in (radians(d) for d in range(-88, 89, 8))]
    parts = [lathe(profile, silk, rounder=1)]
    for k in range(16):
        parts.append(tube([(r * 1.005, 0, z) for r, z in profile[1:-1:2]], 0.013, g, turn=(0, 0, 22.5 * k + 11)))
    for z, up in ((0.76, 1), (-0.76, -1)):
        parts.append(lathe([(0, 0), (0.5, 0), (0.56, 0.05), (0.56, 0.17), (0.5, 0.22), (0, 0.22)], g, at=(0, 0, z - 0.1 + 0.04 * up)))
    if tassel:
        parts.append(tube([(-0.15, 0, 0.9), (-0.12, 0, 1.05), (0, 0, 1.1), (0.12, 0, 1.05), (0.15, 0, 0.9)], 0.045, g))
        parts.append(ball(0.12, g, at=(0, 0, -0.97)))
        parts.append(lathe([(0, -1.52), (0.26, -1.5), (0.21, -1.25), (0.11, -1.02), (0, -1.0)], velvet("#d8261a"), wave=lambda a, z: 1 + 0.09 * cos(14 * a)))
    return group(*parts, **place)


def lantern_with_light():
    lantern(silk=glowing_silk("#ff9c40", "#f23a0c", "#8a0903", 1.15))
    return View(above=-3)


def tip():
    lantern()
    return View(above=6)


def small_lantern(x, y, z, size=1.0, **more):
    """A lantern without a tassel, which stands at x, y, z."""
    lantern(tassel=False, at=(x, y, z + 0.84 * size), scale=size, **more)


def few():
    """Three lanterns on a lacquered stand."""
    red, g = lacquer("#8c0f08"), gold()
    for x in (-1.95, 1.95):
        block(0.24, 0.24, 2.9, red, bevel=0.05, at=(x, 0, 0))
        block(0.5, 1.3, 0.24, red, bevel=0.07, at=(x, 0, 0))
        block(0.34, 0.34, 0.18, g, bevel=0.04, at=(x, 0, 0.24))
    tube([(-2.5, 0, 3.2), (-1.85, 0, 2.98), (0, 0, 2.92), (1.85, 0, 2.98), (2.5, 0, 3.2)], 0.18, red)
    for x in (-2.5, 2.5):
        ball(0.25, g, at=(x, 0, 3.2))
    for x, z, size in ((-1.08, 1.9, 0.74), (1.08, 1.9, 0.74), (0, 1.5, 0.9)):
        tube([(x, 0, z + size), (x, 0, 2.9)], 0.035, g)
        lantern(at=(x, -0.5 if x == 0 else 0.15, z), scale=size)
    return View(above=6)


def pile():
    for x, z in ((-2, 0), (0, 0), (2, 0), (-1, 1.66), (1, 1.66), (0, 3.32)):
        small_lantern(x, 0, z)
    return View(above=8)


def cupboard():
    """An open cupboard with lanterns on three shelves."""
    red, g = lacquer("#8c0f08"), gold()
    w, d, h = 3.5, 1.2, 4.3
    back = material("#7a2408", rough=0.6, glow=0.25)
    block(w, 0.1, h, back, bevel=0.02, at=(0, d / 2, 0.1))
    for x in (-w / 2, w / 2):
        block(0.16, d, h, red, bevel=0.03, at=(x, 0, 0.1))
    for z in (0.1, 1.45, 2.8, 4.25):
        block(w + 0.1, d + 0.02, 0.14, red, bevel=0.03, at=(0, 0, z))
        block(w, 0.06, 0.06, g, bevel=0.02, at=(0, -d / 2, z + 0.04))
    block(w + 0.5, d + 0.3, 0.2, red, bevel=0.07, at=(0, 0, 4.4))
    block(w + 0.56, d + 0.36, 0.07, g, bevel=0.03, at=(0, 0, 4.38))
    for x in (-w / 2 + 0.1, w / 2 - 0.1):
        block(0.26, 0.26, 0.24, g, bevel=0.05, at=(x, -0.4, -0.08))
    for side in (1, -1):
        door = group(
            block(1.7, 0.1, 4.0, red, bevel=0.03, at=(side * 0.85, 0, 0)),
            block(1.3, 0.06, 1.75, g, bevel=0.03, at=(side * 0.85, -0.04, 2.05)), block(1.2, 0.06, 1.65, lacquer("#b3160c"), bevel=0.02, at=(side * 0.85, -0.055, 2.1)),
            block(1.3, 0.06, 1.55, g, bevel=0.03, at=(side * 0.85, -0.04, 0.25)), block(1.2, 0.06, 1.45, lacquer("#b3160c"), bevel=0.02, at=(side * 0.85, -0.055, 0.3)),
        )
        placed(door, at=(side * w / 2, -d / 2, 0.2), turn=(0, 0, -side * 66))
    for z in (0.24, 1.59, 2.94):
        for x in (-1.06, 0, 1.06):
            small_lantern(x, -0.05, z, 0.52)
    return View(above=6)
