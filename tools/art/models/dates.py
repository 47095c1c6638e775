"""For the dates of seasons and tournaments."""
from ..style import box, circle_outline
from .parts import *


def calendar():
    """A page of a calendar with a day marked on it."""
    days = "".join(box(24 + 50 * x, 16 + 50 * y, 32, 32, 7, "#c9a668") for y in range(3) for x in range(5) if (x, y) not in ((0, 0), (3, 1), (4, 2)))
    page = box(0, 0, 280, 180, 0, "#fff8e8") + days + box(174, 66, 32, 32, 7, "#c8311d") + circle_outline(190, 82, 31, "#c8311d", 8)
    red, g = lacquer(), gold()
    group(
        block(1.9, 0.3, 1.72, ivory(), bevel=0.09),
        block(1.94, 0.36, 0.52, red, bevel=0.09, at=(0, 0, 1.26)),
        sheet(1.74, 1.12, picture(280, 180, page), at=(0, -0.153, 0.64)),
        *(ring(0.17, 0.06, g, turn=(0, 90, 0), at=(x, -0.06, 1.8)) for x in (-0.5, 0.5)),
        turn=(-6, 0, 14),
    )
    return View(size=256, above=12)
