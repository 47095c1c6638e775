"""Faces of tiles: 34 kinds, eight flowers, a joker and three red fives, in five styles. All styles have the same layout, but different
colours, fonts and shapes."""
from dataclasses import dataclass
from math import cos, pi, sin
from typing import Callable

from .drawing import Atlas, define
from .style import *

W, H = 240, 320
# The size of a tile in the player's hand on the largest screens.
PIXELS = 180, 240

define(
    ivoryFace=gradient("#fffaf0", (0.5, "#fbf3e0"), "#f3e7cb"),
    porcelain=gradient("#fdfeff", (0.5, "#f5f8fb"), "#e4ebf2"),
    # Makes a drawing look engraved, with a shadow inside its upper edge and a light line below its lower edge.
    carved="""<filter x="-5%" y="-5%" width="110%" height="110%"><feOffset in="SourceAlpha" dx=".8" dy="2" result="low"/>
        <feFlood flood-color="#fff" flood-opacity=".95"/><feComposite in2="low" operator="in" result="light"/>
        <feOffset in="SourceAlpha" dx="1.2" dy="3"/><feGaussianBlur stdDeviation="1.5" result="hole"/>
        <feFlood flood-color="#000" flood-opacity=".5"/><feComposite in2="hole" operator="out"/>
        <feComposite in2="SourceAlpha" operator="in" result="shade"/>
        <feMerge><feMergeNode in="light"/><feMergeNode in="SourceGraphic"/><feMergeNode in="shade"/></feMerge></filter>""",
)


# --- Dots.
def ornate_dot(x, y, r, c, s):
    """A coin with a flower in it."""
    petals = "".join(
        circle(x + r * 0.4 * cos(a * pi / 3), y + r * 0.4 * sin(a * pi / 3), r * 0.155, s.face_colour) for a in range(6)
    )
    return circle(x, y, r, c) + circle_outline(x, y, r * 0.76, s.face_colour, r * 0.085) + petals


def plain_dot(x, y, r, c, s):
    return circle(x, y, r, c) + circle(x, y, r * 0.62, s.face_colour) + circle(x, y, r * 0.36, c)


def spiral_dot(x, y, r, c, s):
    """A brush-drawn circle: an open ring around a dot."""
    return circle_outline(
        x,
        y,
        r * 0.84,
        c,
        r * 0.3,
        stroke_dasharray=f"{r * 4.7:g} {r * .6:g}",
        transform=f"rotate(-70 {x:g} {y:g})",
        stroke_linecap="round",
    ) + circle(x, y, r * 0.38, c)


def great_dot(s):
    """The large dot on the 1 of dots, which has more detail than the others."""
    x, y, r = W / 2, H / 2, 92
    petals = lambda n, at_r, size, c: "".join(
        circle(x + at_r * cos(2 * pi * i / n), y + at_r * sin(2 * pi * i / n), size, c) for i in range(n)
    )
    return (
        circle(x, y, r, s.green)
        + petals(16, r * 0.83, 8, s.face_colour)
        + circle(x, y, r * 0.66, s.face_colour)
        + circle(x, y, r * 0.6, s.blue)
        + petals(8, r * 0.42, 12, s.face_colour)
        + circle(x, y, r * 0.3, s.face_colour)
        + circle(x, y, r * 0.24, s.red)
    )


def pin(rank, s):
    """A tile of the dots suit."""
    b, g, r = s.blue, s.green, s.red
    pairs = lambda ys, c, size, dx=46: [(W / 2 + side * dx, y, size, c) for y in ys for side in (-1, 1)]
    if rank == 1:
        return great_dot(s)
    dots = {
        2: [(120, 88, 52, g), (120, 232, 52, b)],
        3: [(64, 66, 42, b), (120, 160, 42, r), (176, 254, 42, g)],
        4: [(70, 88, 45, b), (170, 88, 45, g), (70, 232, 45, g), (170, 232, 45, b)],
        5: [(62, 72, 39, b), (178, 72, 39, g), (120, 160, 39, r), (62, 248, 39, g), (178, 248, 39, b)],
        6: pairs([62], g, 38, 48) + pairs([170, 254], r, 38, 48),
        7: [(54, 50, 30, g), (120, 82, 30, g), (186, 114, 30, g)] + pairs([192, 266], r, 34, 44),
        8: pairs([52, 124, 196, 268], b, 34, 46),
        9: [(x, y, 32, c) for y, c in ((60, b), (160, r), (260, g)) for x in (50, 120, 190)],
    }[rank]
    return "".join(s.dot(*dot, s) for dot in dots)


# --- Bamboo.
def cane(x, y, h, c, s, turn=0, w=35):
    """A bamboo stick with three joints and a light line in the middle."""
    k, n, half = w / 2, w * 0.31, h / 2
    knot = lambda cy: box(-k, cy - 6, w, 12, 6, c)
    body = (
        box(-n, -half + 3, 2 * n, h - 6, 0, c)
        + knot(-half + 6)
        + knot(0)
        + knot(half - 6)
        + line(f"M0 {-half + 14:g}V{-9}M0 9V{half - 14:g}", s.face_colour, 3)
    )
    return at(x, y, body, turn=turn)


def bar(x, y, h, c, s, turn=0, w=35):
    """A simpler stick, which is easier to recognise on small screens."""
    return at(
        x,
        y,
        box(-w * 0.42, -h / 2, w * 0.84, h, w * 0.36, c) + box(-w * 0.42, -2.5, w * 0.84, 5, 0, s.face_colour),
        turn=turn,
    )


def brush_cane(x, y, h, c, s, turn=0, w=35):
    """A stick drawn with two brush strokes."""
    half = h / 2
    stroke = lambda a, b: (
        f"M{-w * .3:g} {a:g}Q0 {a - 6:g} {w * .34:g} {a + 1:g}Q{w * .2:g} {(a + b) / 2:g} {w * .36:g} {b - 2:g}"
        f"Q0 {b + 5:g} {-w * .36:g} {b:g}Q{-w * .2:g} {(a + b) / 2:g} {-w * .3:g} {a:g}z"
    )
    return at(x, y, path(stroke(-half + 3, -3) + stroke(4, half - 3), c), turn=turn)


def sou(rank, s):
    """A tile of the bamboo suit."""
    g, r = s.green, s.red
    if rank == 1:
        return bird(s)
    rows = lambda xs, ys, h, c=g: [(x, y, h, c) for y in ys for x in xs]
    canes = {
        2: rows([120], [90, 230], 118),
        3: rows([120], [90], 118) + rows([66, 174], [230], 118),
        4: rows([66, 174], [90, 230], 118),
        5: rows([52, 188], [90, 230], 118) + [(120, 160, 118, r)],
        6: rows([52, 120, 188], [90, 230], 118),
        7: [(120, 62, 84, r)] + rows([52, 120, 188], [162, 256], 86),
        8: [
            (x, y, h, g, turn * flip)
            for y, flip in ((88, 1), (232, -1))
            for x, h, turn in ((40, 118, 0), (92, 112, -28), (148, 112, 28), (200, 118, 0))
        ],
        9: [(x, y, 88, c) for y in (62, 160, 258) for x, c in ((52, g), (120, r), (188, g))],
    }[rank]
    return "".join(s.cane(x, y, h, c, s, *turn) for x, y, h, c, *turn in canes)


def bird(s):
    """The 1 of bamboo, which shows a peacock instead of a stick."""
    f, tail = s.face_colour, ""
    for turn, length, c in (
        (-38, 118, s.green),
        (-16, 132, s.blue),
        (6, 130, s.green),
        (-27, 152, s.blue),
        (-5, 160, s.green),
    ):
        tail += at(
            146,
            168,
            path(f"M0 0Q13 {length * .5:g} 0 {length:g}Q-13 {length * .5:g} 0 0", c)
            + circle(0, length - 8, 13, c)
            + circle(0, length - 8, 8.5, f)
            + circle(0, length - 7, 5, s.red),
            turn=turn,
        )
    feathers = "".join(line(f"M{110 + i * 13} {118 + i * 5}q22 18 20 {44 - i * 4}", f, 4) for i in range(4))
    return at(
        8,
        8,
        (
            tail
            + line("M30 256Q76 242 128 252", s.ink, 9)
            + line("M96 196l-10 50M118 200l-4 48", s.red, 6)
            + path(
                "M62 52Q84 34 100 54Q108 70 102 90Q128 92 152 118Q178 150 176 186Q146 214 106 202Q66 186 62 140Q62 112 72 92Q76 78 66 70Q58 66 62 52z",
                s.green,
            )
            + path("M100 112Q140 96 164 132Q182 160 180 192Q146 192 124 172Q104 150 100 112z", s.blue)
            + feathers
            + path("M68 48L34 60L66 70z", s.red)
            + circle(80, 58, 6.5, f)
            + circle(79, 58, 3.2, s.ink)
            + line("M86 42Q84 24 70 18M94 42Q96 24 90 12M100 48Q112 32 110 18", s.red, 4.5)
            + circle(69, 17, 6, s.red)
            + circle(90, 11, 6, s.red)
            + circle(110, 17, 6, s.red)
        ),
        0.91,
    )


# --- Characters, winds and dragons.
GLYPH = {
    BRUSH: (1.28, 0.36),
    KAI: (1.1, 0.37),
    SERIF: (0.98, 0.37),
}  # for each font: a factor that makes all fonts look equally large, and the height of a character's centre above the baseline


# Corrects the size of characters that are too large or too small in the brush font.
SIZE_CORRECTIONS = {"四": 1.2, "伍": 0.84, "西": 1.09, "蘭": 0.87}


def glyph(word, x, y, size, c, s):
    """A character centred on x, y."""
    scale, middle = GLYPH[s.font]
    if s.font == BRUSH:
        size *= SIZE_CORRECTIONS.get(word, 1)
    return text(word, x, y + size * scale * middle, size * scale, c, s.font, s.bold * size / 100)


def man(rank, s):
    """A tile of the characters suit."""
    return glyph("一二三四伍六七八九"[rank - 1], 120, 86, 134, s.ink, s) + glyph("萬", 120, 228, 148, s.red, s)


def honour(index, s):
    if index < 4:
        return glyph("東南西北"[index], 120, 160, 208, s.ink, s)
    if index < 6:
        return glyph("中發"[index - 4], 120, 160, 208, (s.red, s.green)[index - 4], s)
    corners = "".join(
        line(f"M{x} {y + dy * 40}V{y}H{x + dx * 40}", s.blue, 8)
        for x, dx in ((68, 1), (172, -1))
        for y, dy in ((76, 1), (244, -1))
    )
    return outline(42, 50, 156, 220, 12, s.blue, 14) + corners


# --- Flowers and seasons.
def blossom(x, y, r, n, petal, heart, pointed=False):
    one = f"M0 0C{r * .55:g} {-r * .3:g} {r * .45:g} {-r:g} 0 {-r:g}S{-r * .55:g} {-r * .3:g} 0 0z"
    if pointed:
        one = f"M0 0C{r * .4:g} {-r * .5:g} {r * .2:g} {-r * .8:g} 0 {-r:g}C{-r * .2:g} {-r * .8:g} {-r * .4:g} {-r * .5:g} 0 0z"
    return at(
        x, y, "".join(at(0, 0, path(one, petal), turn=360 * i / n) for i in range(n)) + circle(0, 0, r * 0.2, heart)
    )


def stem(d, c, width=7):
    return line(d, c, width)


def leaf(x, y, length, turn, c, wide=0.22):
    w = length * wide
    return at(x, y, path(f"M0 0Q{w:g} {-length * .45:g} 0 {-length:g}Q{-w:g} {-length * .45:g} 0 0z", c), turn=turn)


def spring(s):  # a peony
    return (
        stem("M120 300Q116 262 122 226", s.green)
        + leaf(118, 280, 66, -62, s.green, 0.4)
        + leaf(120, 272, 66, 60, s.green, 0.4)
        + blossom(120, 214, 62, 9, s.red, s.gold)
        + blossom(120, 214, 38, 7, s.face_colour, s.gold)
        + blossom(120, 214, 30, 7, s.red, s.gold)
    )


def summer(s):  # a lotus
    return (
        stem("M120 300V250", s.green)
        + path("M26 262Q70 236 116 262Q74 290 26 262z", s.green)
        + path("M214 274Q176 250 134 274Q172 298 214 274z", s.green)
        + leaf(120, 258, 84, -64, s.red, 0.5)
        + leaf(120, 258, 84, 64, s.red, 0.5)
        + leaf(120, 258, 98, -34, s.red, 0.5)
        + leaf(120, 258, 98, 34, s.red, 0.5)
        + leaf(120, 258, 112, 0, s.face_colour, 0.66)
        + leaf(120, 258, 106, 0, s.red, 0.56)
    )


def autumn(s):  # maple leaves
    def maple(x, y, size, turn, c):
        return at(
            x,
            y,
            "".join(
                leaf(0, 0, size * length, a, c, 0.5)
                for a, length in ((0, 1), (-48, 0.9), (48, 0.9), (-98, 0.66), (98, 0.66))
            )
            + stem(f"M0 0V{size * .6:g}", c, 5),
            turn=turn,
        )

    return maple(92, 226, 74, -18, s.red) + maple(176, 262, 50, 30, s.gold) + maple(58, 292, 32, -50, s.gold)


def winter(s):  # a pine branch with snow
    def fan(x, y, r, turn):
        needles = "".join(f"M0 {r * .3:g}L{r * .98 * sin(a * pi / 9):.1f} {-r * .98 * cos(a * pi / 9):.1f}" for a in range(-4, 5))
        crest = f"M{-r} 0A{r} {r} 0 0 1 {r} 0Q{r * .55:g} {r * .42:g} 0 {r * .34:g}Q{-r * .55:g} {r * .42:g} {-r} 0z"
        snow = (
            f"M{-r * 1.04:g} {-r * .1:g}A{r * 1.08:g} {r * 1.1:g} 0 0 1 {r * 1.04:g} {-r * .1:g}Q{r * .8:g} {-r * .5:g} {r * .52:g} {-r * .34:g}"
            f"Q{r * .3:g} {-r * .78:g} 0 {-r * .5:g}Q{-r * .3:g} {-r * .78:g} {-r * .52:g} {-r * .34:g}Q{-r * .8:g} {-r * .5:g} {-r * 1.04:g} {-r * .1:g}z"
        )
        return at(x, y, path(crest, s.green) + line(needles, s.face_colour, 2.4, opacity=0.75) + path(snow, s.snow, stroke=s.blue, stroke_width=2.6, stroke_linejoin="round"), turn=turn)

    return (
        stem("M26 172Q96 160 150 206Q182 232 196 284", s.ink, 11)
        + stem("M92 176Q112 214 98 252M150 206Q176 196 194 196", s.ink, 7)
        + fan(64, 186, 36, -6)
        + fan(184, 200, 38, 12)
        + fan(96, 268, 44, -4)
        + fan(186, 288, 32, 16)
        + "".join(circle(x, y, 4.5, s.blue) for x, y in ((138, 160), (34, 234), (146, 246), (222, 240)))
    )


def plum(s):
    return (
        stem("M30 300Q84 270 100 222Q112 186 176 156M100 236Q150 232 200 252", s.ink, 10)
        + blossom(70, 206, 32, 5, s.red, s.gold)
        + blossom(136, 186, 36, 5, s.red, s.gold)
        + blossom(158, 254, 34, 5, s.red, s.gold)
        + circle(184, 150, 10, s.red)
        + circle(208, 250, 10, s.red)
        + circle(98, 286, 10, s.red)
    )


def orchid(s):
    blades = "".join(
        path(f"M120 302Q{x1} {y1} {x2} {y2}Q{x1 + 12} {y1 + 8} 126 302z", s.green)
        for x1, y1, x2, y2 in ((96, 200, 18, 226), (110, 190, 62, 160), (140, 196, 192, 176), (150, 220, 224, 252))
    )
    return blades + "".join(
        stem(f"M120 300Q{120 + (x - 120) * .2:g} 230 {x} {y}", s.green, 4)
        + blossom(x, y, 34, 5, s.violet, s.gold, True)
        for x, y in ((112, 178), (172, 216), (66, 224))
    )


def chrysanthemum(s):
    return (
        stem("M120 304V240", s.green)
        + leaf(120, 296, 62, -64, s.green, 0.5)
        + leaf(120, 290, 62, 62, s.green, 0.5)
        + blossom(120, 206, 70, 18, s.gold, s.red, True)
        + blossom(120, 206, 46, 12, s.face_colour, s.red, True)
        + blossom(120, 206, 40, 12, s.gold, s.red, True)
    )


def bamboo(s):
    stalk = lambda x, joints, w: "".join(box(x - w / 2, 258 - i * 49, w, 45, 4, s.green) for i in range(joints))
    leaves = "".join(
        leaf(x, y, 62, turn, s.green, 0.3)
        for x, y, turn in (
            (96, 190, 120),
            (96, 190, 158),
            (154, 226, 70),
            (154, 226, 104),
            (96, 246, -110),
            (96, 246, -146),
            (154, 180, 50),
            (96, 164, -66),
        )
    )
    return stalk(96, 3, 17) + stalk(154, 3, 13) + leaves


FLOWERS = [
    ("春", spring),
    ("夏", summer),
    ("秋", autumn),
    ("冬", winter),
    ("梅", plum),
    ("蘭", orchid),
    ("菊", chrysanthemum),
    ("竹", bamboo),
]


def flower(index, s):
    word, drawing = FLOWERS[index]
    return (
        group(drawing(s), transform="translate(0 4)")
        + glyph(word, 70, 72, 104, (s.red, s.blue)[index // 4], s)
        + text(index % 4 + 1, 184, 88, 66, s.ink, SERIF, 2.5)
    )


def joker(s):
    return glyph("百", 120, 90, 138, s.red, s) + glyph("搭", 120, 230, 138, s.green, s)


# --- The styles.
@dataclass
class Style:
    folder: str
    dot: Callable = ornate_dot
    cane: Callable = cane
    font: str = BRUSH
    bold: float = 2.2  # how much thicker the strokes are than in the font, per 100 units of font size
    face: str = "ivoryFace"
    face_colour: str = "#fbf3e0"
    edge: str = "#cbb78c"
    ink: str = "#1c2a4a"
    red: str = "#bd2419"
    green: str = "#0f7048"
    blue: str = "#1d4e96"
    gold: str = "#d99a22"
    violet: str = "#7b4a9e"
    snow: str = "#dfeaf2"
    frame: Callable = lambda s: ""
    room: float = 1  # scale of the drawing, to leave space for the frame
    index: bool = False  # a digit or letter in the corner helps players who do not read Chinese


def porcelain_frame(s):
    curl = "M0 24V7Q0 0 7 0H24"
    return in_corners(10, 10, 220, 300, line(curl, s.blue, 3.4) + circle(9, 9, 2.6, s.blue))


STYLES = [
    Style("normalTile"),
    Style("type3Tile", plain_dot, bar, SERIF, 3, ink="#20242c", red="#c8201a", green="#0a7d45", blue="#1b57b0"),
    Style(
        "type4Tile",
        spiral_dot,
        brush_cane,
        BRUSH,
        3,
        ink="#262220",
        red="#b52a1c",
        green="#3a3733",
        blue="#59544e",
        gold="#8d867c",
        violet="#59544e",
    ),
    Style("numberTile", plain_dot, cane, KAI, 3.5, index=True),
    Style(
        "specialTile",
        ornate_dot,
        cane,
        KAI,
        3,
        "porcelain",
        "#f5f8fb",
        "#a9bbcf",
        ink="#1c3f8f",
        red="#b4372a",
        green="#2b62b8",
        blue="#17387f",
        gold="#6f9bdc",
        violet="#4d7fd0",
        snow="#dbe7f5",
        frame=porcelain_frame,
        room=0.9,
    ),
]


def kind(number, s):
    """The drawing of a kind. In this order: 9 characters, 9 bamboo, 9 dots, 7 honours, 8 flowers and the joker."""
    for first, suit in (
        (42, lambda _, s: joker(s)),
        (34, flower),
        (27, honour),
        (18, lambda i, s: pin(i + 1, s)),
        (9, lambda i, s: sou(i + 1, s)),
    ):
        if number >= first:
            return suit(number - first, s)
    return man(number + 1, s)


def indexed(number, s):
    """The drawing of a kind and, if the style has it, a digit or letter in the corner."""
    if not s.index or number >= 34:
        return kind(number, s)
    sign = str(number % 9 + 1) if number < 27 else "ESWNCFP"[number - 27]
    return at(32, 52, kind(number, s), 0.82) + text(sign, 32, 72, 62, s.ink, SANS, 3)


def drawing(number, s):
    """What is engraved in the tile."""
    return s.frame(s) + group(at(W / 2 * (1 - s.room), H / 2 * (1 - s.room), indexed(number, s), s.room), filter="carved")


def face(number, s):
    return box(-4, -4, W + 8, H + 8, 0, s.face) + outline(1, 1, W - 2, H - 2, 10, s.edge, 3, opacity=0.55) + drawing(number, s)


def whole_tile(number, back="#1f8460", s=STYLES[0]):
    """A tile for use in other pictures, 240 x 348. Its green back is visible at the bottom."""
    return (
        box(0, 24, W, H + 4, 26, back)
        + box(0, 10, W, H + 6, 26, "#d9c79c")
        + box(0, 0, W, H + 4, 26, s.face)
        + outline(1.5, 1.5, W - 3, H + 1, 25, "#fff", 3, opacity=0.7)
        + drawing(number, s)
    )


for style in STYLES:
    sheet = Atlas(style.folder, singles=style.folder + "/")
    for number in range(43):
        sheet.add(f"FrontFaceA{number:02}", *PIXELS, face(number, style), box=f"0 0 {W} {H}")
    red = Style(**{**vars(style), "ink": style.red, "green": style.red, "blue": style.red})
    for number in (4, 13, 22):
        sheet.add(f"FrontFaceA{number:02}R", *PIXELS, face(number, red), box=f"0 0 {W} {H}")
