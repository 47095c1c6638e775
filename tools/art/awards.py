"""Sprites for rankings, scores and tournaments: rows, laurels, tiles for scores, the strip with the player's own result, and large pictures."""
from .drawing import Atlas, define
from .kit import add
from .paper import tile
from .style import *

define(
    rowCard=gradient("#fffcf2", (0.55, "#fcf3de"), "#f0dfba"),
    rowGold=gradient("#ffdf86", (0.16, "#ffeeb4"), (0.5, "#fbd56e"), "#dca23a"),
    rowSilver=gradient("#e3e9ee", (0.16, "#ffffff"), (0.5, "#dfe5eb"), "#a9b5c1"),
    rowBronze=gradient("#f6cba4", (0.16, "#ffe9d2"), (0.5, "#f0bd90"), "#c98752"),
    rowOwn=gradient("#fff0e2", (0.55, "#fde0cc"), "#f6c6ab"),
    rowLit=gradient("#fffdf0", (0.5, "#fff0b8"), "#ffdf8a"),
    wine=gradient("#b8402b", (0.1, "#94301f"), (0.55, "#7a2317"), "#56150d"),
    wineBright=gradient("#d9593c", (0.1, "#b33c28"), (0.55, "#952d1d"), "#6d1c12"),
    wineDown=gradient("#4a120b", (0.5, "#651c12"), "#7a2317"),
)


# --- Rows. Each is a card with a lit upper edge that lies on felt.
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
# The hollow in the felt for a tile that is not there yet, and a small tile that fills it.
define(hollow=gradient("#04140f/.62", (0.2, "#04140f/.4"), "#04140f/.26"))
hollow = box(0, 0, 64, 64, 16, "hollow") + line("M16 63.2H48", "#8fd6b8", 1.4, opacity=0.4) + outline(0.7, 0.7, 62.6, 62.6, 15.4, "#04140f", 1.4, opacity=0.5)
add("hollow", 64, 64, hollow, 22)
add(
    "small_tile",
    152,
    120,
    box(8, 16, 136, 100, 16, "#000", filter="blur3", opacity=0.6)
    + box(8, 18, 136, 92, 16, "tileBack")
    + box(8, 12, 136, 90, 16, "tileSide")
    + box(8, 6, 136, 90, 16, "tileFace")
    + outline(9.2, 7.2, 133.6, 87.6, 15, "#fff", 2.2, opacity=0.8),
    (36, 36, 40, 44),
)
# The total of several scores is a gold tile.
define(
    goldFace=gradient("#fff0b0", (0.3, "#ffdc7c"), (0.75, "#f6bf4c"), "#e3a236"),
    goldSide=gradient("#d18f26", "#8f5510"),
)
add(
    "gold_tile",
    200,
    240,
    tile(
        "goldFace",
        outline(38, 32, 124, 154, 13, "#a8691a", 2, opacity=0.55) + outline(39.5, 33.5, 124, 154, 13, "#fff6cf", 1.6, opacity=0.7),
        side="goldSide",
    ),
    (60, 60, 56, 76),
)
add("own_mark", 96, 96, outline(8, 8, 80, 75, 7, "accent", 3) + mark, (34, 34, 14, 14))  # around the player's own rows


# --- Laurels around the medals of the first three places.
for place, metal in enumerate(("gold", "silver", "bronze"), 1):
    add(f"laurel{place}", 160, 120, group(model(f"laurels.{metal}_wreath", 0, 0, 160, 120), filter="lift"))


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


# --- Pictures beside rankings and on invitations, 480 x 480. They stand at y = 450.
awards = Atlas("awards", width=2048)


def award(name, width, shadow):
    """A model, at most `width` wide. `shadow`: the width of the shadow below it."""
    return ellipse(240, 448, shadow / 2, 18, "#3a2208", filter="blur6", opacity=0.5) + model(name, 240 - width / 2, 24, width, 426)


cup = award("awards.trophy", 400, 260)
crown_picture = award("awards.crown", 410, 400)
hand_picture = award("cards.dragons", 440, 400)
for name, body in {"cup": cup, "crown": crown_picture, "hand": hand_picture, "medal": award("awards.medal", 400, 240), "team_cups": award("awards.team_trophy", 420, 420)}.items():
    awards.add(name, 480, 480, body)
add("best_total", 144, 144, crown_picture, box="0 0 480 480")
# For empty rankings and short lists of tournaments.
awards.add("podium", 540, 440, ellipse(270, 418, 270, 16, "#3a2208", filter="blur6", opacity=0.5) + model("ranks.podium", 20, 4, 500, 416))
awards.add("laurels", 240, 270, group(model("laurels.around_figure", 0, 0, 240, 270), filter="lift"), (118, 118, 0, 0))  # around a total
