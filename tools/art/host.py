"""The hostess of the tea house, who greets players and explains the lessons: 256 x 256."""
from .drawing import define
from .style import *

define(
    hostLight=radial_gradient("#fff0b8", (0.3, "#fcc25e"), (0.65, "#d9702e"), "#7d2413", cx=0.3, cy=0.3, r=0.9),
    hostOpening='<clipPath><path d="M24 132V-9H232V132A104 104 0 0 1 24 132z"/></clipPath>',
)
lanterns = "".join(
    ellipse(x, y, r, r * 0.9, "#fff0b8", filter="blur6", opacity=0.8) for x, y, r in ((44, 84, 15), (214, 108, 17), (202, 62, 9), (62, 52, 8))
)
host = (
    circle(130, 140, 110, "#000", filter="blur6", opacity=0.45)
    + circle(128, 132, 106, "hostLight")
    + lanterns
    + circle_outline(128, 132, 112, "gold", 11)
    + circle_outline(128, 132, 105.5, "#5f2a10", 1.6, opacity=0.7)
    + circle_outline(128, 132, 117.6, "#5f3d14", 1.2)
    + group(model("host.hostess", 2, -4, 252), clip_path="hostOpening")
)
