"""The near edge of the table."""
import bpy

from . import studio
from .house import smooth_light, streaks
from .studio import *


def near_edge():
    outline = [(0, 0), (0.1, -0.01), (0.2, -0.06), (0.24, -0.16), (0.2, -0.26), (0.2, -0.26), (0.26, -0.3), (0.38, -0.5), (0.46, -0.9), (0.48, -1.3), (0.44, -1.8), (0.3, -2.2)]
    points = [(x, -y, z) for y, z in outline for x in (0, 25.6)]
    faces = [(2 * i, 2 * i + 2, 2 * i + 3, 2 * i + 1) for i in range(len(outline) - 1)]
    mesh(points, faces, streaks("#5c200c", "#2a0d05", "x", 1.5, rough=0.4, coat=0.25, relief=0.1))
    tube([(x, -0.24, -0.3) for x in (0, 12.8, 25.6)], 0.055, gold())
    return View(size=2560, drawing=(25.6, 2.2))


def shoot(view, file, samples):
    smooth_light(bpy.context.scene)
    studio.shoot(view, file, samples * 2 // 3)
