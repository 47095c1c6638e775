"""What lists consist of: the felt tray with slips of paper on it, progress bars, the drawings of patterns, and what fills a short list."""
from .choices import standing
from .drawing import Single, define
from .kit import add
from .paper import RULE
from .style import *

# --- The felt tray for lists. The lamp shines on its middle, and its frame casts a shadow from above left.
define(
    trayLight=radial_gradient("#236e54", (0.3, "#1e624a"), (0.62, "#154b39"), "#08271e", r=0.72),
    trayEdge=gradient("#000/.6", "#000/0"),
)
add(
    "tray",
    256,
    256,
    box(0, 0, 256, 256, 0, "trayLight") + box(0, 0, 256, 26, 0, "trayEdge") + at(0, 256, box(0, 0, 256, 20, 0, "trayEdge"), turn=-90) + outline(1.5, 1.5, 253, 253, 0, "goldLine", 3),
    118,
)

# --- A slip of paper that lies on the tray.
slip = lambda edge="#a9823f", width=1.4, glow="": (
    (glow or box(14, 20, 132, 132, 10, "#000", filter="blur6", opacity=0.7))
    + box(12, 12, 136, 134, 9, "#c8ad78")
    + box(12, 12, 136, 131, 9, "sheet")
    + line("M20 13.5H140", "#fff", 2.4, opacity=0.9)
    + outline(12.7, 12.7, 134.6, 129.6, 8.5, edge, width)
    + outline(20, 20, 120, 115, 4, RULE, 1.2, opacity=0.75)
)
add("slip", 160, 160, slip(), 48)
add("slip_focus", 160, 160, slip("#d79a2e", 5, outline(10, 10, 140, 138, 11, "#ffd777", 9, filter="blur2")), 48)
add("slip_pressed", 160, 160, slip() + box(12, 12, 136, 131, 9, "#dcb977", opacity=0.4), 48)
add("wax_seal", 128, 128, group(model("papers.seal", 8, 6, 112), filter="soft"))

# --- The progress of a mission: a groove in the paper that fills with light. A gold bead at its start shows that it is empty.
define(
    groove=gradient("#9c7f52", (0.3, "#cdb584"), "#e6d4ac"),
    moltenGold=gradient("#fffbe0", (0.3, "#ffe07a"), (0.7, "#ffb52e"), "#e88a12"),
)
bead = circle(20, 21, 15, "#000", filter="blur2", opacity=0.45) + circle(20, 20, 14, "moltenGold") + circle_outline(20, 20, 14, "#a87c3c", 1.6)
rail = box(1, 1, 82, 38, 19, "groove") + outline(2, 2, 80, 36, 18, "#a87c3c", 2) + line("M20 39.4H64", "#fff", 1.4, opacity=0.8)
add("bead", 64, 64, bead, box="0 0 40 40")  # also on the bar of a level
add("rail", 84, 40, rail + bead, (42, 20, 18, 18))
add("rail_fill", 64, 40, box(7, 7, 50, 26, 13, "#ff9a1c", filter="blur3") + box(6, 6, 52, 28, 14, "moltenGold") + line("M18 11H46", "#fff", 3, opacity=0.8), (20, 20, 18, 18))

# --- A saved hand in the list of replays.
add(
    "saved_hand",
    160,
    160,
    standing("cards.replay", y=206),
    box="0 0 256 256",
)

# --- The medal with the value of a pattern, or with the player's wins with it.
add("value_medal", 176, 176, model("patterns.value", 4, 4, 168))

def face_down(body, edge):
    """A tile that lies face down."""
    return (
        group(box(5, 22, 122, 160, 17, "#fdf4e0"), filter="soft")
        + outline(5.8, 22.8, 120.4, 158.4, 16, "#a98a54", 1.6)
        + box(5, 6, 122, 160, 17, body)
        + outline(6.2, 7.2, 119.6, 157.6, 16, edge, 2.4, opacity=0.7)
        + outline(19, 20, 94, 132, 8, "#e8c768", 3.6, opacity=0.85)
        + path("M66 64L84 86L66 108L48 86z", "none", stroke="#e8c768", stroke_width=3.6, opacity=0.85)
    )


# --- What the drawings of patterns contain besides flat tiles: see patternGen. They are as large as the sprite "tile".
define(tileBackYellow=gradient("#f3c65b", (0.5, "#dda235"), "#b57c1e"))
for name, body in {
    "hand_back": face_down("tileBack", "#8fe0bc"),
    "hand_back_yellow": face_down("tileBackYellow", "#fff0b8"),
    "hand_place": outline(8, 10, 116, 160, 14, "#a9823f", 5, stroke_dasharray="18 13", opacity=0.75),
    "hand_arrow": path("M18 78H70V46L118 92L70 138V106H18z", "#a83422", stroke="#a83422", stroke_width=8, stroke_linejoin="round"),
}.items():
    add(name, 88, 125, body, box="0 0 132 188")

# --- The lower edge of a page, where a line of text that is cut off fades out.
define(fadeOut=gradient("#f1e1be/0", "#f0e0bb"))
add("page_end", 32, 48, box(-4, 0, 40, 48, 0, "fadeOut"), (8, 8, 2, 2))

# --- What stands on the tray if a list is short or empty: tea, a cat that sleeps on a silk cushion, and things to write with.
define(bowlSteam=gradient("#fff/0", (0.5, "#fff/.45"), "#fff/.1"))
bowl_steam = "".join(path(f"M{x} {y}Q{x - 20} {y - 32} {x} {y - 62}Q{x + 16} {y - 92} {x - 4} {y - 122}Q{x + 32} {y - 90} {x + 13} {y - 56}Q{x} {y - 28} {x + 9} {y}z", "bowlSteam") for x, y in ((430, 284), (454, 280)))
Single(
    "Picture/StillLife.png",
    1512,
    432,
    ellipse(756, 412, 740, 12, "#000", opacity=0.6, filter="blur6")
    + model("shelf.still_life", 0, 0, 1512, 416)
    + group(bowl_steam, filter="blur2")
    + "".join(text("z", x, y, size, GOLD, SERIF, 0.8, font_weight="bold") for x, y, size in ((772, 128, 56), (812, 84, 42))),
)
