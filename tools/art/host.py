"""The hostess of the tea house, who greets players and explains the lessons: 256 x 256."""
from .drawing import define
from .people import gold_frame, opening
from .style import *

define(lanternLight=radial_gradient("#fff2bd", (0.3, "#fdc863"), (0.65, "#dd7430"), "#7d2413", cx=0.3, cy=0.3, r=0.9))
opening("hostOpening", 128, 140, 97)
lanterns = "".join(ellipse(x, y, r, r * 0.9, "#fff3c4", filter="blur6", opacity=0.85) for x, y, r in ((60, 112, 12), (198, 134, 15), (186, 94, 8), (82, 80, 7)))
host = gold_frame(128, 140, 102, "#7d2413", 10, "lanternLight") + lanterns + group(model("host.hostess", 11, 12, 234), clip_path="hostOpening")
