"""The name of the game."""
import bpy

from .ornaments import letters
from .parts import *


def bright_gold(low, high):
    """Gold that is brighter towards the top, between these heights."""
    new = material("#ffb23e", metal=1, rough=0.2)
    nodes, link = new.node_tree.nodes, new.node_tree.links.new
    where, parts, height, ramp = (nodes.new(f"ShaderNode{kind}") for kind in ("NewGeometry", "SeparateXYZ", "MapRange", "ValToRGB"))
    height.inputs["From Min"].default_value, height.inputs["From Max"].default_value = low, high
    steps = ramp.color_ramp.elements
    steps[0].color, steps[1].color = linear("#b8620e"), linear("#fff6d0")
    for place, colour in ((0.4, "#f0a02c"), (0.5, "#ffd070"), (0.75, "#ffe6a0")):
        steps.new(place).color = linear(colour)
    link(where.outputs["Position"], parts.inputs[0])
    link(parts.outputs["Z"], height.inputs[0])
    link(height.outputs[0], ramp.inputs[0])
    shader = nodes["Principled BSDF"]
    link(ramp.outputs["Color"], shader.inputs["Base Color"])
    link(ramp.outputs["Color"], shader.inputs["Emission" if "Emission" in shader.inputs else "Emission Color"])
    shader.inputs["Emission Strength"].default_value = 0.3
    return new


def word(text, width, height, z, bevel, spacing):
    thing = letters(text, height, 0.3, bright_gold(z - height / 2, z + height / 2), at=(5.2, 0, z)).children[0]
    scale = thing.scale[0]
    thing.data.space_character, thing.data.bevel_resolution, thing.data.bevel_depth, thing.data.offset = spacing, 6, bevel / scale, 0
    bpy.context.view_layer.update()
    low, high = thing.bound_box[0][0] * scale, thing.bound_box[6][0] * scale
    thing.scale[0] *= width / (high - low)
    thing.location[0] = -(low + high) / 2 * width / (high - low)


def name():
    word("KORVANE", 8.7, 1.2, -3.34, 0.055, 1.1)
    word("MAHJONG", 4.5, 0.38, -4.53, 0.014, 1.5)
    for x in (2.28, 8.12):
        lathe([(0, -0.42), (0.022, -0.34), (0.035, 0), (0.022, 0.34), (0, 0.42)], gold(), at=(x, 0, -4.53), turn=(0, 90, 0))
    return View(size=1040, drawing=(10.4, 5))


def dragon():
    tile(31)
    return View(above=5)
