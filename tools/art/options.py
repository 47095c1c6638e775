"""Pictures of the game options and of what a tournament's invitation lists, and the parts of a switch."""
from .drawing import define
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

# Beside the dates, the variant and the matches of a tournament. The other pictures there are those of options.
add("calendar", 144, 144, model("options.calendar", 4, 4, 136))
add("dragons", 144, 144, model("cards.dragons", 4, 4, 136, 126))

# A switch is a groove of wood. The chosen value is a gold cushion in it, the others are only words.
define(woodGroove=gradient("#4a2114", (0.25, "#6a3522"), "#7c432b"))
add(
    "switch_rail",
    96,
    96,
    box(0, 12, 96, 74, 22, "woodGroove") + outline(1, 13, 94, 72, 21, "#8a6a3c", 2) + line("M24 86.4H72", "#fff", 1.6, opacity=0.7),
    (28, 28, 32, 32),
)
cushion = lambda rim, width: (
    box(7, 21, 82, 62, 17, "#000", filter="blur2", opacity=0.6)
    + box(7, 18, 82, 62, 17, "chosen")
    + outline(7 + width / 2, 18 + width / 2, 82 - width, 62 - width, 17 - width / 2, rim, width)
    + line("M26 22.5H70", "#fff", 2, opacity=0.85)
)
for name, body in {
    "switch": "",
    "switch_focus": outline(9, 20, 78, 58, 15, "#ffe9ae", 4),
    "switch_on": cushion("#8a5f24", 2.4),
    "switch_on_focus": cushion("#e2653f", 5),
}.items():
    add(name, 96, 96, body, (28, 28, 32, 32))
