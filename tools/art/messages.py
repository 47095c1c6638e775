"""The pictures in messages, questions and windows in which something is typed. Their drawings are 256 x 256. Most also belong to a button of
the menu, but are larger here. They have an atlas of their own, because messages appear everywhere."""
from math import cos, pi, sin

from . import goods, symbols  # the drawings that both atlases contain
from .choices import choices
from .drawing import Atlas, define
from .host import host
from .style import *

# Light behind a gift, and the tail of the host's speech bubble. On the green tray, faint gold would look olive: the light is gold where it
# is strong, and pale green where it fades.
define(
    beams=radial_gradient("#fffbe0/.95", (0.4, "#ffeb9c/.75"), (0.7, "#c9eea0/.3"), "#a0e8a8/0"),
    warmth=radial_gradient("#fffdf0", (0.3, "#fff3ba/.98"), (0.54, "#ffde74/.8"), (0.72, "#dfe88a/.33"), (0.87, "#9fe0a0/.08"), "#8fe0a8/0"),
)
beams = "".join(f"M200 200L{200 + 196 * cos(a - w):.1f} {200 + 196 * sin(a - w):.1f}L{200 + 196 * cos(a + w):.1f} {200 + 196 * sin(a + w):.1f}z" for a, w in ((i * pi / 8, (0.1, 0.06)[i % 2]) for i in range(16)))
rays = circle(200, 200, 196, "warmth") + path(beams, "beams", filter="blur2")
tail = path("M56 4Q34 26 6 34Q34 46 56 64z", "#faf0da", stroke="#c9a668", stroke_width=1.5)

SIZE = 320
SHARED = "coins2 gold2 event gift mail tournament leave key mode_free mode_advance table globe profile restored_account two_phones chain gateway"
messages = Atlas("messages", width=6 * (SIZE + 8))
for name in SHARED.split():
    messages.add(name, SIZE, SIZE, {**choices.sprites, **goods.shelf.sprites}[name][2], box="0 0 256 256")
for name, body in {
    "camera": symbols.object_picture("devices.camera", 222, 108),
    "warning": symbols.standing(128, 244, 56) + model("signs.warning", 14, 22, 228),
    "magnifier": symbols.object_picture("signs.mistyped", 244, 84),
    "brush": symbols.object_picture("papers.calligraphy"),
    "host": host,
}.items():
    messages.add(name, SIZE, SIZE, body, box="0 0 256 256")
messages.add("rays", 400, 400, rays)
messages.add("tail", 56, 72, tail)
