"""The pictures in messages and questions, each 256 x 256. Most also belong to a window of the menu. They have an atlas of their own, because
messages appear everywhere."""
from math import cos, pi, sin
from random import Random

from . import goods, symbols  # the drawings that both atlases contain
from .choices import choices
from .drawing import Atlas, define
from .host import host
from .style import *

ground = symbols.standing(128, 226, 104)
define(
    topPlate=gradient("#fff0c4", (0.16, "#e6bd6c"), (0.6, "#b98437"), "#7a4f1c"),
    hide=radial_gradient("#e0654a", (0.4, "#b03422"), (0.8, "#73180d"), "#470c06", cx=0.28, cy=0.2, r=0.95),
    lensRing=gradient("#fff3cc", (0.3, "#d9a54c"), (0.6, "#8a5a1e"), "#e8bf70", x2=1, y2=1),
    lens=radial_gradient("#a5e2f2", (0.25, "#3f8fc0"), (0.6, "#1a3f78"), (0.85, "#1c1440"), "#080614", cx=0.38, cy=0.34, r=0.7),
    redEnamel=radial_gradient("#ff8f62", (0.35, "#d8442c"), (0.75, "#9a2114"), "#5a0e07", cx=0.42, cy=0.4, r=0.7),
)
rng = Random(7)
camera = (
    ground
    + group(box(38, 34, 40, 24, 4, "topPlate") + box(182, 38, 30, 20, 6, "topPlate") + path("M88 58L96 28Q98 20 108 20H148Q158 20 160 28L168 58z", "topPlate"), filter="soft")
    + line("M44 38V50M50 38V50M56 38V50M62 38V50M68 38V50M74 38V50", "#6b4415", 1.8, opacity=0.7)
    + group(box(18, 52, 220, 168, 22, "hide"), filter="soft")
    + "".join(circle(rng.uniform(24, 232), rng.uniform(98, 196), rng.uniform(0.8, 1.7), rng.choice(("#3a0a05", "#ff9a78")), opacity=0.3) for _ in range(260))
    + path("M18 94V74Q18 52 40 52H216Q238 52 238 74V94z", "topPlate") + path("M18 200H238Q236 220 216 220H40Q20 220 18 200z", "topPlate")
    + line("M19 95.5H237M19 199H237", "#3a0a05", 3, opacity=0.7)
    + line("M28 60Q32 55 42 54.5H214", "#fffbe8", 2.5, opacity=0.85)
    + box(105, 29, 46, 22, 5, "#3a1c08") + box(107, 31, 42, 18, 4, "glass") + path("M110 48L124 32H136L122 48z", "#bfe6f5", opacity=0.45)
    + box(188, 63, 36, 22, 5, "#3a1c08") + box(190, 65, 32, 18, 4, "daylight") + line("M196 67V81M202 67V81M208 67V81M214 67V81", "#fff", 1.5, opacity=0.5)
    + circle(42, 75, 8, "#6b4415") + circle(42, 75, 6, "redEnamel")
    + circle(136, 154, 62, "#000", filter="blur6", opacity=0.65)
    + circle(128, 142, 63, "lensRing", stroke="#5a3610", stroke_width=2)
    + "".join(at(128, 142, line("M0 -61V-54", "#5a3610", 2, opacity=0.6), turn=turn) for turn in range(0, 360, 9))
    + circle(128, 142, 52, "#160b08") + circle_outline(128, 142, 45, "#d9a54c", 1.5, opacity=0.8) + circle(128, 142, 40, "lensRing") + circle(128, 142, 37, "lens")
    + path("M100 134Q104 112 128 109Q142 109 149 116Q122 114 100 134z", "#fff", opacity=0.75)
    + ellipse(143, 161, 9, 5, "#e59ad0", opacity=0.45) + circle(116, 150, 4, "#fff", opacity=0.35)
)
warning = (
    symbols.standing(128, 236, 100)
    + group(path("M128 12Q143 12 152 28L246 194Q258 228 222 231H34Q-2 228 10 194L104 28Q113 12 128 12z", "lensRing", stroke="#5a3610", stroke_width=2.5), filter="soft")
    + line("M16 196L108 31Q116 17 128 17", "#fffbe8", 3, opacity=0.8)
    + path("M128 38Q135 38 140 47L220 190Q228 207 211 209H45Q28 207 36 190L116 47Q121 38 128 38z", "redEnamel", stroke="#4a0c06", stroke_width=5)
    + line("M45 203H211Q221 202 216 191", "#ffb08a", 2.5, opacity=0.6)
    + path("M126 47Q92 104 52 178Q84 120 146 92L132 56Q129 48 126 47z", "#fff", opacity=0.13)
    + "".join(circle(x, y + 1.5, 5.5, "#4a2a0c", opacity=0.7) + circle(x, y, 5, "topPlate") for x, y in ((128, 26), (25, 212), (231, 212)))
    + group(path("M109 86Q128 72 147 86L138 151Q128 160 118 151z", "#6b3a10") + circle(128, 182, 15.5, "#6b3a10"), filter="soft")
    + path("M112 87Q128 76 144 87L136 149Q128 156 120 149z", "ivory") + circle(128, 181, 13, "ivory")
    + line("M117 91L124 145", "#fff", 3) + path("M144 87L136 149Q132 153 128 153L133 81Q139 83 144 87z", "#d9a54c", opacity=0.35)
)

# Light behind a gift, and the tail of the host's speech bubble. On the green tray, faint gold would look olive: the light is gold where it
# is strong, and pale green where it fades.
define(
    beams=radial_gradient("#fffbe0/.95", (0.4, "#ffeb9c/.75"), (0.7, "#c9eea0/.3"), "#a0e8a8/0"),
    warmth=radial_gradient("#fffdf0", (0.3, "#fff3ba/.98"), (0.54, "#ffde74/.8"), (0.72, "#dfe88a/.33"), (0.87, "#9fe0a0/.08"), "#8fe0a8/0"),
)
beams = "".join(f"M200 200L{200 + 196 * cos(a - w):.1f} {200 + 196 * sin(a - w):.1f}L{200 + 196 * cos(a + w):.1f} {200 + 196 * sin(a + w):.1f}z" for a, w in ((i * pi / 8, (0.1, 0.06)[i % 2]) for i in range(16)))
rays = circle(200, 200, 196, "warmth") + path(beams, "beams", filter="blur2")
tail = path("M56 4Q34 26 6 34Q34 46 56 64z", "#faf0da", stroke="#c9a668", stroke_width=1.5)

messages = Atlas("messages", width=5 * 264)
for name in ("coins2", "gold2", "event", "gift", "mail", "tournament", "leave", "key", "brush", "mode_free", "mode_advance", "table", "globe"):
    messages.add(name, 256, 256, {**choices.sprites, **goods.shelf.sprites}[name][2])
for name, body in {"camera": camera, "warning": warning, "host": host}.items():
    messages.add(name, 256, 256, body)
messages.add("rays", 400, 400, rays)
messages.add("tail", 56, 72, tail)
