"""Pictures of what players choose in the settings: tile faces, tile backs and tablecloths. Each is 280 x 320."""
from .drawing import Atlas, define
from .kit import frame_line
from .style import *
from .tiles import H, STYLES, W, whole_tile

samples = Atlas("samples", width=5 * 288)
contact = box(12, 40, W - 20, H + 6, 28, "#000", filter="blur14", opacity=0.5)  # the shadow of a tile

# --- Four tiles of each set: a character, the first bamboo, five dots and the red dragon.
for style in STYLES:
    tiles = "".join(at(x, y, contact + whole_tile(kind, s=style), 0.5) for kind, x, y in ((0, 12, 0), (9, 148, 0), (22, 12, 168), (31, 148, 168)))
    samples.add(style.folder, 280, 350, tiles)

# --- Tiles that lie face down.
define(shine=gradient("#fff/.45", (0.4, "#fff/.08"), "#fff/0", x2=1, y2=1))
for name, light in {"Green": "#8fdcb8", "Yellow": "#fff0bd"}.items():
    lattice = "".join(
        line(f"M{x - 20} {y}L{x} {y - 20}L{x + 20} {y}L{x} {y + 20}z", light, 2, opacity=0.35)
        for row, y in enumerate(range(46, H - 20, 20))
        for x in range(46 + row % 2 * 20, W - 30, 40)
    )
    back = (
        contact
        + box(0, 24, W, H + 4, 26, "#cbb78c")
        + box(0, 12, W, H + 6, 26, "#f6ecd6")
        + box(0, 0, W, H + 2, 26, f"back{name}")
        + lattice
        + frame_line(20, 20, W - 40, H - 38, 16, light, 3)
        + box(4, 4, W - 8, H - 6, 23, "shine")
        + outline(2, 2, W - 4, H - 2, 25, "#fff", 3, opacity=0.4)
    )
    samples.add(f"back{name}", 280, 350, at(64, 26, back, 0.74, 9) + at(12, 32, back, 0.74, -7))

# --- Cloths with a golden border. One corner is turned over.
define(fold=gradient("#000/.35", (0.5, "#000/0"), "#fff/.16", x2=1, y2=1))
for name, fill, under in (("Default", "felt0", "#0d3a2e"), ("Special", "felt1", "#14264a")):
    cloth = "M16 8Q140 18 264 8Q256 120 264 200L182 290Q100 282 16 290Q24 160 16 8z"
    samples.add(
        f"cloth{name}",
        280,
        300,
        path(cloth, "#000", filter="blur6", opacity=0.6, transform="translate(4 8)")
        + path(cloth, fill)
        + path("M16 8Q140 18 264 8Q256 120 264 200L182 290Q100 282 16 290Q24 160 16 8z", "shine", opacity=0.5)
        + line("M34 28Q140 36 246 28Q240 120 246 190M34 28Q40 160 34 270Q100 264 172 270", GOLD, 4)
        + line("M48 42Q140 48 232 42M48 42Q52 160 48 256", GOLD, 1.5, opacity=0.7)
        + at(92, 84, contact + whole_tile(31), 0.34, -8)
        + path("M264 200Q206 196 186 212Q178 236 182 290z", under)
        + path("M264 200Q206 196 186 212Q178 236 182 290z", "fold")
        + line("M264 200Q206 196 186 212Q178 236 182 290", GOLD, 2.5, opacity=0.8),
    )
