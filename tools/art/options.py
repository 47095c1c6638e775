"""Sprites of the game options: their pictures, and the parts of a switch."""
from .kit import add
from .style import *

for name, photograph in {
    "view": "goals.table",
    "speed": "options.hourglass",
    "reveal": "trays.reveal",
    "vibration": "options.vibrating_phone",
    "music": "options.notes",
    "sounds": "options.bell",
    "voice": "devices.megaphone",
    "run": "options.run_of_tiles",
}.items():
    low = {"view": 14, "vibration": 14, "run": 34}.get(name, 4)  # the free space below wide pictures
    add("option_" + name, 144, 144, model(photograph, 4, 4, 136, 140 - low))

# A switch is a groove of lacquer. The chosen value is a gold cushion in it, the others are only words.
add(
    "switch_rail",
    96,
    96,
    box(0, 8, 96, 82, 24, "lacquerWell") + outline(1, 9, 94, 80, 23, "#8a6a3c", 2) + line("M24 90H72", "#fff", 1.6, opacity=0.7),
    (28, 28, 32, 32),
)
cushion = lambda rim, width: (
    box(7, 17, 82, 70, 18, "#000", filter="blur2", opacity=0.6)
    + box(7, 14, 82, 70, 18, "chosen")
    + outline(7 + width / 2, 14 + width / 2, 82 - width, 70 - width, 18 - width / 2, rim, width)
    + line("M26 18.5H70", "#fff", 2, opacity=0.85)
)
for name, body in {
    "switch": "",
    "switch_focus": outline(9, 16, 78, 66, 16, "#ffe9ae", 4),
    "switch_on": cushion("#8a5f24", 2.4),
    "switch_on_focus": cushion("#e2653f", 5),
}.items():
    add(name, 96, 96, body, (28, 28, 32, 32))
