"""Icons, drawn on an area of 24 x 24. Those that are lines are pale gold, so that the colour of a sprite can tint them."""
from .kit import add
from .style import *


def icon(name, lines="", solid="", more=""):
    """Adds an icon. `lines` and `solid` are SVG paths that are drawn as lines or filled."""
    add(
        name,
        72,
        72,
        group(line(lines, "goldGlyph", 2.7) + (path(solid, "goldGlyph") if solid else "") + more, filter="liftIcon"),
        box="0 0 24 24",
    )


def ring(x, y, r):
    return f"M{x - r} {y}a{r} {r} 0 1 0 {2 * r} 0a{r} {r} 0 1 0 {-2 * r} 0z"


for name in ("back", "close", "arrow_left", "arrow_right", "arrow_down", "menu", "btn_pause", "btn_continue", "replay", "trash"):
    add(name, 72, 72, group(model(f"glyphs.{name}", 0, 0, 24), filter="liftIcon"), box="0 0 24 24")
icon("check", "M5 12.5l4.5 4.5L19 7")
icon("info", ring(12, 12, 8) + "M12 11v5.5M12 7.8h.01")
icon("star", solid="M12 3.5l2.6 5.5 6 .8-4.4 4.2 1.1 6L12 17l-5.3 3 1.1-6L3.4 9.8l6-.8z")
for speed in (2, 3, 4):
    icon(f"btn_{speed}x", more=text(f"{speed}×", 12, 16.5, 13, "goldGlyph", SANS, 0.4))

# The shadow of an object on the wooden rim, which is a button of the menu.
add("socket", 112, 112, ellipse(56, 94, 36, 7, "#120706", opacity=0.75, filter="blur2"))
