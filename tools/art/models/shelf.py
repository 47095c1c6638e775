"""A shelf with tea, a sleeping cat and writing things. Its picture fills the space that short lists leave."""
import bpy

from . import studio
from .house import smooth_light
from .ornaments import pillow
from .tea import *


def fur(light, dark, turn=0):
    """Fur with stripes."""
    new = material(light, rough=0.75, Sheen=0.15, bump=0.1, grain=40)
    nodes, link = new.node_tree.nodes, new.node_tree.links.new
    where, stretch, wave, ramp = (nodes.new(f"ShaderNode{kind}") for kind in ("TexCoord", "Mapping", "TexWave", "ValToRGB"))
    stretch.inputs["Rotation"].default_value = (0, 0, radians(turn))
    wave.inputs["Scale"].default_value, wave.inputs["Distortion"].default_value, wave.inputs["Detail"].default_value = 0.75, 1.6, 1
    steps = ramp.color_ramp.elements
    steps[0].color, steps[1].color, steps[0].position, steps[1].position = linear(light), linear(dark), 0.62, 0.86
    link(where.outputs["Object"], stretch.inputs[0])
    link(stretch.outputs[0], wave.inputs["Vector"])
    link(wave.outputs["Fac"], ramp.inputs[0])
    link(ramp.outputs["Color"], nodes["Principled BSDF"].inputs["Base Color"])
    return new


def cat(**place):
    """It sleeps, with its head on its paws on the left and its tail around them."""
    coat, cream, pink, dark = fur("#ea8a34", "#a84c10"), material("#ffeeda", rough=0.8, Sheen=0.5), material("#f08a80", rough=0.5), material("#3a1a0c", rough=0.5)
    plain = material("#ea8a34", rough=0.75, Sheen=0.15)
    body = blob([(0.1, 0.25, 0.55, 0.62), (0.65, 0.3, 0.68, 0.82), (1.15, 0.2, 0.56, 0.74), (1.35, -0.15, 0.42, 0.5)], coat, at=(0, 0, 0))
    parts = [group(body)]
    hx, hy, hz = -0.85, -0.35, 0.68
    head = blob([(hx, hy, hz, 0.6), (hx - 0.3, hy - 0.08, hz - 0.14, 0.42), (hx + 0.3, hy - 0.08, hz - 0.14, 0.42)], plain)
    parts.append(group(head))
    for s in (-1, 1):
        ear = [(0.3, 0), (0.27, 0.12), (0.16, 0.34), (0.05, 0.46), (0, 0.47)]
        parts.append(lathe(ear, plain, at=(hx + s * 0.4, hy, hz + 0.34), turn=(8, s * 26, 0), scale=(1, 0.55, 1)))
        parts.append(lathe([(r * 0.66, z * 0.72) for r, z in ear], pink, at=(hx + s * 0.4, hy - 0.1, hz + 0.38), turn=(8, s * 26, 0), scale=(1, 0.5, 1)))
        parts.append(ball(0.17, cream, at=(hx + s * 0.12, hy - 0.56, hz - 0.2), scale=(1, 0.7, 0.78)))
        eye = [(hx + s * 0.3 + dx, hy - 0.575 + 0.5 * abs(dx + s * 0.1) * 0.6, hz + 0.06 - dz) for dx, dz in ((-0.13, 0), (-0.06, 0.055), (0.06, 0.055), (0.13, 0))]
        parts.append(tube(eye, 0.022, dark))
        parts.append(ball(0.2, cream, at=(hx + s * 0.3, hy - 0.66, 0.12), scale=(1.05, 1.2, 0.72)))
        for dz in (0, 0.09):
            parts.append(tube([(hx + s * 0.22, hy - 0.62, hz - 0.2 + dz * 0.4), (hx + s * 0.66, hy - 0.62, hz - 0.2 + dz), (hx + s * 0.95, hy - 0.5, hz - 0.26 + dz * 1.6)], 0.008, cream))
    parts.append(ball(0.065, pink, at=(hx, hy - 0.68, hz - 0.1), scale=(1.2, 0.7, 0.8)))
    tail = tube([(1.5, 0.1, 0.35), (1.78, -0.35, 0.22), (1.4, -0.78, 0.18), (0.7, -0.88, 0.17), (0.1, -0.84, 0.17)], 0.17, fur("#ea8a34", "#a84c10"), radii=[1, 1, 1, 0.95, 0.8])
    return group(*parts, tail, ball(0.14, cream, at=(0.04, -0.84, 0.17)), **place)


def brushes(**place):
    china, blue, bamboo, g = porcelain(), porcelain("#1e4fa8"), material("#c98a45", rough=0.4), gold()
    parts = [lathe([(0, 0), (0.42, 0), (0.44, 0.04), (0.44, 1.04), (0.47, 1.08), (0.44, 1.1), (0.4, 1.08), (0.4, 0.3), (0, 0.3)], china)]
    parts += [ring(0.443, 0.02, blue, at=(0, 0, z)) for z in (0.14, 0.94)]
    parts += [ball(0.085, blue, at=(0.12 * sin(a), -0.44, 0.54 + 0.12 * cos(a)), scale=(1, 0.3, 1)) for a in (2 * pi * k / 5 for k in range(5))]
    for x, turn, tone in ((-0.2, -13, "#f3e6d0"), (0.2, 12, "#2c1e18"), (0.02, 1, "#7d4a26")):
        hair = lathe([(0.06, 0), (0.1, 0.1), (0.11, 0.2), (0.07, 0.36), (0.01, 0.52)], material(tone, rough=0.6), at=(0, 0, 1.28))
        parts.append(group(lathe([(0.05, 0), (0.05, 1.2)], bamboo, rounder=0), lathe([(0.07, 1.16), (0.075, 1.3)], g, rounder=0), hair, at=(x * 0.5, 0.02, 0.45), turn=(0, turn, 0)))
    return group(*parts, **place)


def ink(**place):
    slate, g = material("#23262e", rough=0.35, bump=0.1), gold()
    stone = block(1.7, 0.95, 0.26, slate, bevel=0.08)
    well = lathe([(0, 0.265), (0.52, 0.265)][::-1], material("#050608", rough=0.05), rounder=0, scale=(1.15, 0.66, 1))
    rim = ring(0.54, 0.035, slate, at=(0, 0, 0.265), scale=(1.15, 0.66, 1))
    stick = block(0.9, 0.2, 0.2, material("#15161a", rough=0.3), bevel=0.04, at=(0.55, 0.36, 0.26), turn=(0, 0, 24))
    return group(stone, well, rim, stick, **place)


def seal(**place):
    return group(block(0.34, 0.34, 0.62, lacquer("#b81a0e"), bevel=0.05), ball(0.17, gold(), at=(0, 0, 0.72)), **place)


def still_life():
    plank = wood("#6b3018")
    block(13.2, 2.9, 0.34, plank, bevel=0.08, at=(0, 0.1, -0.34))
    block(13.26, 0.06, 0.05, gold(), bevel=0.01, at=(0, -1.36, -0.21))
    teapot(at=(-4.75, 0.1, 0), turn=(0, 0, 188), scale=0.95)
    cup(at=(-2.85, -0.4, 0), scale=0.85)
    pillow(4.1, 2.5, 0.56, velvet(), gold(), at=(0.15, 0, 0))
    cat(at=(0.15, 0, 0.42), scale=1.1)
    ink(at=(3.45, -0.2, 0), scale=0.95)
    brushes(at=(5.1, 0.1, 0), scale=1.15)
    seal(at=(5.95, -0.5, 0))
    return View(size=1200, above=9)


def shoot(view, file, samples):
    smooth_light(bpy.context.scene)
    studio.shoot(view, file, samples)
