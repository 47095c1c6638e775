"""Pictures of what players choose in the settings: tile faces, tile backs, tablecloths and fingers."""
from .drawing import Atlas, define
from .kit import frame_line
from .people import FINGERS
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
        at(0, 44, contact)
        + box(0, 66, W, H, 26, "#b9a270")
        + box(0, 56, W, H, 26, "#f3e6c6")
        + box(0, 22, W, H, 26, {"Green": "#0f5a41", "Yellow": "#a06c16"}[name])
        + box(0, 0, W, H, 26, f"back{name}")
        + lattice
        + frame_line(20, 20, W - 40, H - 40, 16, light, 3)
        + box(4, 4, W - 8, H - 8, 23, "shine")
        + outline(2, 2, W - 4, H - 4, 25, "#fff", 3, opacity=0.45)
    )
    samples.add(f"back{name}", 280, 350, at(122, 18, back, 0.6) + at(16, 70, back, 0.6))

# --- A table with each cloth, seen from above.
for name, fill in (("Default", "felt0"), ("Special", "felt1")):
    wall = "".join(
        at(140, 140, "".join(box(x, 72, 15, 20, 3, "#f6ecd6") + box(x, 70, 15, 18, 3, "backGreen") for x in range(-63, 64, 16)), turn=turn) for turn in (0, 90, 180, 270)
    )
    samples.add(
        f"cloth{name}",
        280,
        300,
        box(10, 16, 260, 262, 26, "#000", filter="blur6", opacity=0.65)
        + box(8, 8, 264, 264, 26, "lacquerBright")
        + outline(11, 11, 258, 258, 23, "gold", 4)
        + box(26, 26, 228, 228, 12, fill)
        + outline(26, 26, 228, 228, 12, "#000", 7, opacity=0.35, filter="blur2")
        + frame_line(38, 38, 204, 204, 14, GOLD, 2.5)
        + group(wall, filter="lift")
        + at(112, 100, contact + whole_tile(31), 0.235),
    )

# --- The fingers.
for name, body in FINGERS.items():
    samples.add(name, 160, 307, body, box="0 0 240 460")
