"""The focus pointer."""
from .studio import *


def pointer():
    """It fills a drawing of 96 x 96. Its tip is at one sixth of its width and height."""
    outline = traced("M15 15L78 41Q84 45 78 48L56 56L48 78Q45 84 41 78Z", steps=6)
    plate([outline], 8, gold(), bevel=2.5)
    plate([[(15 + 0.64 * x, 0.64 * z - 15) for x, z in outline]], 6, lacquer("#c81e10"), bevel=1.8, at=(0, -5, 0))
    return View(size=192, drawing=(96, 96))
