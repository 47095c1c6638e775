"""Sprites for lists on paper: rows like cards of ivory, the laurels of the first three places, and the strip with the player's own result."""
from math import cos, radians, sin

from .drawing import define
from .kit import add
from .style import *

define(
    rowCard=gradient("#fffefa", (0.55, "#fffaec"), "#f8ecd0"),
    rowGold=gradient("#fff6d2", (0.45, "#ffe9a6"), "#f3cb6c"),
    rowSilver=gradient("#ffffff", (0.45, "#eef1f4"), "#ccd4dc"),
    rowBronze=gradient("#fff1e0", (0.45, "#f9dcbd"), "#e5b386"),
    rowOwn=gradient("#fff0e2", (0.55, "#fde0cc"), "#f6c6ab"),
    rowLit=gradient("#fffdf0", (0.5, "#fff0b8"), "#ffdf8a"),
    wine=gradient("#b8402b", (0.1, "#94301f"), (0.55, "#7a2317"), "#56150d"),
    wineBright=gradient("#d9593c", (0.1, "#b33c28"), (0.55, "#952d1d"), "#6d1c12"),
    wineDown=gradient("#4a120b", (0.5, "#651c12"), "#7a2317"),
)


# --- Rows. Each is a card with a lit upper edge that lies on the paper.
def row(face, rim, width=1.6):
    return (
        box(4, 8, 88, 84, 12, "#5a3a14", filter="blur2", opacity=0.42)
        + box(2, 2, 92, 87, 12, face)
        + outline(2 + width / 2, 2 + width / 2, 92 - width, 87 - width, 12 - width / 2, rim, width)
        + line("M15 4.8H81", "#fff", 1.6, opacity=0.8)
    )


mark = path("M2 14Q2 2 14 2V89Q2 89 2 77z", "accent")  # at the left end of the player's own row
for name, face, rim, more in (
    ("sheet_row", "rowCard", "#dcc391", ""),
    ("sheet_row_first", "rowGold", "#c8942f", ""),
    ("sheet_row_second", "rowSilver", "#9aa5b1", ""),
    ("sheet_row_third", "rowBronze", "#b9804c", ""),
    ("sheet_row_own", "rowOwn", "#d4694c", mark),
):
    add(name, 96, 96, row(face, rim) + more, (34, 34, 14, 14))
    add(name + "_focus", 96, 96, row("rowLit" if face == "rowCard" else face, "#e0762c", 5) + more, (34, 34, 14, 14))
add("sheet_row_pressed", 96, 96, row("#f0dcae", "#b98f4f", 2.5), (34, 34, 14, 14))


# --- Laurels around the medals of the first three places.
def laurel(metal, edge):
    """Two branches around a medal whose centre is at 80, 60."""

    def leaf(angle, side, length, tilt):
        x, y = 80 + side * 50 * sin(radians(angle)), 60 - 50 * cos(radians(angle))
        shape = path(f"M0 0Q{length * .34} {-length * .5} 0 {-length}Q{-length * .34} {-length * .5} 0 0z", metal, stroke=edge, stroke_width=1.1)
        return at(x, y, shape, turn=side * (angle - 90 + tilt))

    branches = "".join(
        leaf(angle, side, 25, tilt) for side in (1, -1) for angle in (158, 136, 114, 92, 70, 50) for tilt in (34, -16)
    )
    return group(branches, filter="soft")


for place, (metal, edge) in enumerate((("gold", "#8a6428"), ("silver", "#6b7482"), ("bronze", "#6e421f")), 1):
    add(f"laurel{place}", 160, 120, laurel(metal, edge))


# --- The strip with the player's own result below a ranking.
def strip(face, rim, glow=""):
    return (
        (glow or box(12, 16, 136, 92, 18, "#000", filter="blur2", opacity=0.5))
        + box(8, 8, 144, 96, 18, face)
        + outline(10, 10, 140, 92, 16, "gold", 4)
        + outline(8, 8, 144, 96, 18, "#3a0f08", 1.2)
        + outline(17, 17, 126, 78, 10, rim, 1.3, opacity=0.6)
        + line("M28 13.5H132", "#fff4d0", 1.4, opacity=0.6)
    )


for state, body in {
    "": strip("wine", "#f3cf8a"),
    "_focus": strip("wineBright", "#ffe9ae", outline(7, 7, 146, 98, 19, "#ffd777", 7, filter="blur2")),
    "_pressed": strip("wineDown", "#b58a45"),
}.items():
    add("own_strip" + state, 160, 112, body, (40, 40, 40, 40))
