"""The pictures in messages and questions, each 256 x 256. Most also belong to a window of the menu. They have an atlas of their own, because
messages appear everywhere."""
from math import cos, pi, sin

from . import goods, symbols  # the drawings that both atlases contain
from .awards import sparkles
from .choices import choices
from .drawing import Atlas, define
from .host import host
from .style import *

ground = symbols.standing(128, 226, 104)
camera = (
    ground
    + group(box(92, 22, 72, 44, 8, "lacquerBright") + box(20, 56, 216, 164, 22, "leather"), filter="soft")
    + outline(24, 60, 208, 156, 19, "brass", 5)
    + box(24, 92, 208, 10, 0, "brass")
    + box(24, 184, 208, 8, 0, "brass")
    + box(102, 30, 52, 24, 5, "glass")
    + path("M104 50L120 32H134L116 52z", "#fff", opacity=0.3)
    + box(186, 44, 30, 16, 5, "brass")
    + circle(52, 78, 9, "daylight")
    + circle(128, 144, 66, "#000", filter="blur6", opacity=0.5)
    + circle(128, 140, 64, "brass", stroke="#6b4415", stroke_width=3)
    + circle(128, 140, 51, "#2a1208")
    + circle(128, 140, 45, "brassDark")
    + circle(128, 140, 37, "glass")
    + circle(128, 140, 25, "sea", opacity=0.75)
    + ellipse(114, 124, 13, 9, "#fff", opacity=0.75)
    + circle(142, 156, 5, "#fff", opacity=0.4)
)
warning = (
    symbols.standing(128, 236, 84)
    + group(path("M128 14Q142 14 150 28L242 196Q254 226 222 230H34Q2 226 14 196L106 28Q114 14 128 14z", "brass", stroke="#6b4415", stroke_width=3), filter="soft")
    + path("M128 34Q134 34 138 41L224 198Q230 211 216 213H40Q26 211 32 198L118 41Q122 34 128 34z", "leather", stroke="#5a120a", stroke_width=3)
    + path("M128 40L44 194Q92 108 168 104z", "#fff", opacity=0.12)
    + path("M112 88Q128 78 144 88L137 152Q128 160 119 152z", "ivory", filter="lift")
    + circle(128, 182, 14, "ivory", filter="lift")
)

# Light behind a gift, and the tail of the host's speech bubble.
define(
    rays=radial_gradient("#fff3c4/.85", (0.35, "#ffe08a/.5"), (0.7, "#ffd777/.14"), "#ffd777/0"),
    warmth=radial_gradient("#ffe7a0/.9", (0.3, "#ffcf6a/.45"), "#ffcf6a/0"),
)
beams = "".join(f"M200 200L{200 + 200 * cos(a - w):.1f} {200 + 200 * sin(a - w):.1f}L{200 + 200 * cos(a + w):.1f} {200 + 200 * sin(a + w):.1f}z" for a, w in ((i * pi / 9, (0.1, 0.055)[i % 2]) for i in range(18)))
rays = circle(200, 200, 190, "warmth", opacity=0.8) + path(beams, "rays") + sparkles((70, 140, 18), (326, 132, 22), (40, 226, 13), (362, 222, 16))
tail = path("M56 4Q34 26 6 34Q34 46 56 64z", "#faf0da", stroke="#c9a668", stroke_width=1.5)

messages = Atlas("messages", width=5 * 264)
for name in ("coins2", "gold2", "event", "gift", "mail", "tournament", "leave", "key", "brush", "mode_free", "mode_advance", "table", "globe"):
    messages.add(name, 256, 256, {**choices.sprites, **goods.shelf.sprites}[name][2])
for name, body in {"camera": camera, "warning": warning, "host": host}.items():
    messages.add(name, 256, 256, body)
messages.add("rays", 400, 400, rays)
messages.add("tail", 56, 72, tail)
