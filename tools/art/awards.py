"""Sprites for lists on paper, rankings and tournaments: rows like cards of ivory, laurels, the strip with the player's own result, and
large pictures."""
from math import cos, radians, sin

from .drawing import Atlas, define
from .emblems import star
from .kit import add
from .style import *
from .tiles import whole_tile

define(
    rowCard=gradient("#fffefa", (0.55, "#fffaec"), "#f8ecd0"),
    rowGold=gradient("#ffdf86", (0.16, "#ffeeb4"), (0.5, "#fbd56e"), "#dca23a"),
    rowSilver=gradient("#e3e9ee", (0.16, "#ffffff"), (0.5, "#dfe5eb"), "#a9b5c1"),
    rowBronze=gradient("#f6cba4", (0.16, "#ffe9d2"), (0.5, "#f0bd90"), "#c98752"),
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
add("own_mark", 16, 96, path("M0 12Q0 0 12 0V96Q0 96 0 84z", "accent"), (0, 0, 16, 16))


# --- Laurels around the medals of the first three places.
def laurel(metal, edge, sides=(1, -1)):
    """Branches on the right and left of a medal whose centre is at 80, 60."""

    def leaf(angle, side, length, tilt):
        x, y = 80 + side * 50 * sin(radians(angle)), 60 - 50 * cos(radians(angle))
        shape = path(f"M0 0Q{length * .34} {-length * .5} 0 {-length}Q{-length * .34} {-length * .5} 0 0z", metal, stroke=edge, stroke_width=1.1)
        return at(x, y, shape, turn=side * (angle - 90 + tilt))

    branches = "".join(
        leaf(angle, side, 25, tilt) for side in sides for angle in (158, 136, 114, 92, 70, 50) for tilt in (34, -16)
    )
    return group(branches, filter="soft")


for place, (metal, edge) in enumerate((("gold", "#8a6428"), ("silver", "#6b7482"), ("bronze", "#6e421f")), 1):
    add(f"laurel{place}", 160, 120, laurel(metal, edge))
branch = at(-8, 2, laurel("gold", "#8a6428", (-1,)), 1.7)
add("laurels", 280, 216, branch + at(280, 0, branch, flip=(-1, 1)), (138, 138, 106, 106))  # around a large figure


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


# --- Pictures beside rankings and on invitations, 480 x 480.
define(
    goldRound=gradient("#8a5a1c", (0.14, "#d39c3a"), (0.3, "#fff2ba"), (0.46, "#eebf5c"), (0.76, "#a9701f"), (0.9, "#dca848"), "#74480f", x2=1, y2=0),
    cupInside=gradient("#5f3a0c", "#b27c28"),
    velvet=radial_gradient("#e25539", (0.55, "#b02c1c"), "#6a140c", cx=0.42, cy=0.3, r=0.75),
    enamel=radial_gradient("#58c69a", (0.55, "#1d7f5b"), "#0a4a33", cx=0.4, cy=0.32, r=0.75),
    ruby=radial_gradient("#ff9d86", (0.4, "#d4301f"), "#7c1109", cx=0.38, cy=0.32, r=0.75),
    pearl=radial_gradient("#ffffff", (0.5, "#fbeccb"), "#c9a05a", cx=0.38, cy=0.32, r=0.75),
)
awards = Atlas("awards", width=4 * 488)


def gold_rod(d, width):
    """A round bar of gold along a path."""
    return line(d, "#6d430f", width + 4) + line(d, "#d9a441", width) + line(d, "#fff0b8", width * 0.34, opacity=0.9)


def ground(rx, y=446):
    return ellipse(240, y, rx, 20, "#3a2208", filter="blur6", opacity=0.5)


def sparkles(*places):
    return "".join(star(x, y, r * 0.16, r, 4, "#fffdf0") for x, y, r in places)


cup = (
    ground(150)
    + gold_rod("M132 124C66 96 40 152 72 206Q96 246 158 250", 17)
    + gold_rod("M348 124C414 96 440 152 408 206Q384 246 322 250", 17)
    + path("M214 300H266L272 340Q304 350 322 378H158Q176 350 208 340z", "goldRound", stroke="#6d430f", stroke_width=2)
    + path("M122 88Q122 262 214 306H266Q358 262 358 88z", "goldRound", stroke="#6d430f", stroke_width=2.5)
    + ellipse(240, 88, 118, 22, "goldRound", stroke="#6d430f", stroke_width=2)
    + ellipse(240, 89, 104, 15, "cupInside")
    + path("M146 122Q150 214 200 268Q172 196 170 124z", "#fff", opacity=0.5)
    + line("M128 146Q240 176 352 146", "#7d5014", 3, opacity=0.6)
    + line("M129 151Q240 181 351 151", "#fff2c0", 2.4, opacity=0.8)
    + star(240, 222, 19, 46, 5, "#7d5014")
    + star(240, 219, 19, 46, 5, "#fff3c4")
    + ellipse(240, 322, 36, 10, "goldRound", stroke="#6d430f", stroke_width=2)
    + path("M150 378H330L344 446H136z", "wine", stroke="#2a0a05", stroke_width=2.5)
    + line("M152 381H328", "#ffc9a8", 2, opacity=0.6)
    + box(190, 396, 100, 32, 5, "goldRound", stroke="#6d430f", stroke_width=1.5)
    + line("M204 412H276", "#7d5014", 4, opacity=0.6)
    + sparkles((160, 108, 22), (338, 206, 15))
)
tips = ((84, 150), (160, 100), (240, 74), (320, 100), (396, 150))
crown_picture = (
    ground(176)
    + path("M58 366Q46 322 96 334Q240 366 384 334Q434 322 422 366Q438 414 404 438Q240 466 76 438Q42 414 58 366z", "velvet", stroke="#4a0f07", stroke_width=2)
    + line("M66 372Q240 420 414 372", "#f0c268", 6)
    + line("M66 370Q240 418 414 370", "#fff2c0", 2)
    + "".join(at(x, 372, line("M0 0V44", "#d9a441", 12) + line("M-4 14V46M0 14V48M4 14V46", "#fff0b8", 2) + circle(0, 2, 10, "pearl")) for x in (60, 420))
    + path("M118 262Q122 150 240 138Q358 150 362 262Q240 300 118 262z", "velvet")
    + path("M108 268L84 150L142 220L160 100L206 212L240 74L274 212L320 100L338 220L396 150L372 268Q240 316 108 268z", "goldRound", stroke="#6d430f", stroke_width=2.5, stroke_linejoin="round")
    + path("M106 264Q240 314 374 264L368 326Q240 376 112 326z", "goldRound", stroke="#6d430f", stroke_width=2.5, stroke_linejoin="round")
    + line("M108 272Q240 322 372 272M112 318Q240 368 368 318", "#fff2c0", 3, opacity=0.85)
    + "".join(circle(x, y, 14, "#6d430f") + circle(x, y, 12, "pearl") for x, y in tips)
    + ellipse(240, 321, 25, 19, "#6d430f") + ellipse(240, 320, 21, 16, "ruby")
    + "".join(ellipse(x, y, 16, 13, "#6d430f") + ellipse(x, y - 1, 13, 10, gem) for x, y, gem in ((176, 312, "enamel"), (304, 312, "enamel"), (130, 298, "ruby"), (350, 298, "ruby")))
    + sparkles((118, 226, 16), (262, 150, 24), (352, 284, 14))
)


def shaded_tile(kind, scale):
    """A tile with its shadow, with the centre of the tile at 0, 0."""
    shadow = box(6, 44, 244, 336, 30, "#2a1503", filter="blur14", opacity=0.6)
    return at(-120 * scale, -174 * scale, shadow + whole_tile(kind) + outline(1, 1, 238, 346, 26, "#c9b07a", 2.5), scale)


hand_picture = "".join(
    at(240 + x, y, shaded_tile(kind, 0.64), turn=turn)
    for x, y, turn, kind in ((-118, 262, -16, 33), (118, 262, 16, 32), (0, 232, 0, 31))
) + sparkles((60, 120, 20), (306, 96, 26), (430, 190, 18))
medal_picture = (
    path("M136 30H214L272 208L206 232z", "wine", stroke="#3a0f08", stroke_width=2)
    + path("M344 30H266L208 208L274 232z", "accent", stroke="#3a0f08", stroke_width=2)
    + line("M158 36L224 224M322 36L256 224", "#ffdf9a", 7)
    + ellipse(240, 424, 120, 18, "#3a2208", filter="blur6", opacity=0.45)
    + circle(240, 300, 136, "#6d430f")
    + circle(240, 300, 133, "goldRound")
    + circle_outline(240, 300, 121, "#fff2c0", 3, opacity=0.8)
    + circle(240, 300, 108, "#6d430f")
    + circle(240, 300, 105, "enamel")
    + star(240, 308, 34, 84, 5, "#0a3a28")
    + star(240, 302, 34, 84, 5, "goldRound")
    + star(240, 302, 22, 56, 5, "#fff3c4")
    + path("M152 268Q166 210 222 200Q176 226 164 280z", "#fff", opacity=0.45)
    + circle(240, 172, 19, "#6d430f") + circle(240, 172, 16, "goldRound")
    + sparkles((330, 218, 22), (150, 370, 15))
)
for name, body in {"cup": cup, "crown": crown_picture, "hand": hand_picture, "medal": medal_picture}.items():
    awards.add(name, 480, 480, body)
add("best_total", 144, 144, crown_picture, box="0 40 480 480")
# The cup of a team, with a tile for each of its four players.
winds = "".join(at(x, y, shaded_tile(kind, 0.44), turn=turn) for kind, x, y, turn in ((27, 68, 362, -7), (30, 412, 362, 7), (28, 182, 374, -2), (29, 298, 374, 2)))
awards.add("team_cups", 320, 320, at(30, -14, cup, 0.875) + winds, box="0 0 480 480")


# --- The steps for the winners, on which the crown waits: for empty rankings and short lists of tournaments.
def step(x, y, width, place, face, metal, edge):
    """A block of lacquer in the colour of a medal, whose upper edge is at y, with the number of the place in a laurel."""
    middle, height = x + width / 2, 340 - y
    return (
        path(f"M{x + 16} {y - 26}H{x + width - 16}L{x + width} {y}H{x}z", metal, stroke=edge, stroke_width=1.6, stroke_linejoin="round")
        + box(x, y, width, height, 4, face, stroke=edge, stroke_width=1.6)
        + box(x + 10, y + 12, width - 20, height - 24, 6, "none", stroke=edge, stroke_width=1.4, opacity=0.45)
        + line(f"M{x + 3} {y + 2}H{x + width - 3}", "#fff", 2.4, opacity=0.85)
        + at(middle - 80, y + height / 2 - 60, laurel(metal, edge))
        + text(str(place), middle, y + height / 2 + 19, 54, "#2a1c17", SERIF, 0.8)
    )


podium = (
    ellipse(360, 340, 330, 15, "#3a2208", filter="blur6", opacity=0.5)
    + step(44, 176, 212, 2, "rowSilver", "silver", "#6b7482")
    + step(464, 206, 212, 3, "rowBronze", "bronze", "#6e421f")
    + step(250, 126, 220, 1, "rowGold", "gold", "#8a6428")
    + at(264, -74, crown_picture, 0.4)
)
awards.add("podium", 720, 440, podium, box="0 -70 720 440")
