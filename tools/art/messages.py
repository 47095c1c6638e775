"""The pictures in messages, questions and windows in which something is typed. Their drawings are 256 x 256. Most also belong to a button of
the menu, but are larger here. They have an atlas of their own, because messages appear everywhere."""
from math import cos, pi, sin

from .choices import choices, ground_shadow, standing
from .drawing import Atlas, define
from .goods import shelf
from .host import host
from .style import *

# What gifts lie on: felt in a strong light whose rays fade towards the dark edges. The tail belongs to the host's speech bubble.
W, H, MIDDLE = 512, 384, 184  # MIDDLE: the height of the light
define(
    giftGround=radial_gradient("#e9dc92", (0.14, "#c9cf7c"), (0.34, "#5f9f5c"), (0.54, "#1f6b49"), (0.78, "#0c3f2f"), "#041a14", cy=0.48, r=0.62),
    beams=radial_gradient("#fff8d0/.75", (0.3, "#ffeb9c/.45"), (0.6, "#b9e08c/.2"), "#8fd09a/0"),
)
wedge = lambda a, w: f"M256 {MIDDLE}L{256 + 330 * cos(a - w):.1f} {MIDDLE + 330 * sin(a - w):.1f}L{256 + 330 * cos(a + w):.1f} {MIDDLE + 330 * sin(a + w):.1f}z"
beams = "".join(wedge(i * pi / 10 + 0.1, (0.085, 0.05)[i % 2]) for i in range(20))
spark = lambda x, y, r: at(x, y, circle(0, 0, 0.9, "#ffe9a0", opacity=0.2) + path("M0 -1Q.1 -.1 1 0Q.1 .1 0 1Q-.1 .1 -1 0Q-.1 -.1 0 -1z", "#fff6d0"), r)
sparks = "".join(spark(*place) for place in ((62, 122, 8), (34, 236, 5), (64, 290, 6), (24, 40, 5), (462, 150, 9), (440, 270, 6), (484, 70, 5), (486, 330, 5)))
rays = box(0, 0, W, H, 5, "giftGround") + path(beams, "beams", filter="blur2") + sparks
tail = path("M56 4Q34 26 6 34Q34 46 56 64z", "#faf0da", stroke="#c9a668", stroke_width=1.5)

SIZE = 320
SHARED = "coins2 gold2 event gift mail leave key mode_free table globe profile restored_account two_phones chain gateway phone_table"
messages = Atlas("messages", width=6 * (SIZE + 8))
for name in SHARED.split():
    messages.add(name, SIZE, SIZE, {**choices.sprites, **shelf.sprites}[name][2], box="0 0 256 256")
for name, body in {
    "camera": standing("devices.camera", 108, 222),
    "warning": ground_shadow(244, 56) + model("signs.warning", 14, 22, 228),
    "magnifier": standing("signs.mistyped", 84, 244),
    "brush": standing("papers.calligraphy", 100, 244),
    "host": host,
    "cup": choices.sprites["tournament"][2],
    "team_cups": at(15, 18, standing("awards.team_trophy", 125, 244), 0.88),
}.items():
    messages.add(name, SIZE, SIZE, body, box="0 0 256 256")
messages.add("rays", W, H, rays)
messages.add("tail", 56, 72, tail)
