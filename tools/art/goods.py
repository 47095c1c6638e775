"""What players can own or receive: the goods on the shop's shelf, the pictures of missions, and letters. The goods are 256 x 256 and stand
on a shelf at y = 236."""
from random import Random

from .choices import bag, choices, choose, gift, small_tiles, stack, strokes
from .drawing import Atlas, Single, define
from .emblems import coin, ingot, star
from .kit import add
from .paper import RULE
from .style import *

define(
    silk=radial_gradient("#ffe9a6", (0.28, "#ffb45a"), (0.62, "#ec5a30"), "#a3231a", cx=0.46, cy=0.56, r=0.62),
    cabinet=gradient("#8a5636", (0.5, "#643a26"), "#3b2018"),
    cabinetDoor=gradient("#3b2018", (0.5, "#7a4a2f"), "#54301f", x2=1, y2=0),
    inside=radial_gradient("#8a4a1e", (0.6, "#4a2413"), "#1c0d09", r=0.8),
    platePaper=gradient("#e9d3a0", (0.2, "#fff6df"), "#f0dfba"),
    shieldRed=gradient("#e8674a", (0.5, "#b93322"), "#7c1c12", x2=1, y2=1),
)


def ground(x, y, r):
    """The shadow of something that stands at x, y."""
    return ellipse(x, y, r, r * 0.13, "#000", filter="blur6", opacity=0.6)


def lantern(x, y, w, cord=0):
    """A lantern, w wide and centred on x, y. `cord`: how long it hangs."""
    rx, ry = w / 2, w * 0.4
    ribs = "".join(ellipse(x, y, rx * k, ry, "none", stroke="#7d1c12", stroke_width=w * 0.022, opacity=0.55) for k in (0.3, 0.68))
    cap = lambda top: box(x - rx * 0.5, top, rx, w * 0.11, w * 0.04, "gold", stroke="#6b4415", stroke_width=w * 0.012)
    tassel = line(f"M{x} {y + ry + w * .06}v{w * .2}M{x - w * .07} {y + ry + w * .06}v{w * .15}M{x + w * .07} {y + ry + w * .06}v{w * .15}", "#e15f3a", w * 0.04) if cord else ""
    return (
        (line(f"M{x} {y - ry - cord}V{y - ry}", "#e8c77c", w * 0.03) + circle(x, y, w * 0.85, "warmGlow") if cord else "")
        + tassel
        + group(ellipse(x, y, rx, ry, "silk"), filter="soft")
        + ribs
        + ellipse(x - rx * 0.42, y - ry * 0.42, rx * 0.2, ry * 0.28, "#fff", opacity=0.28)
        + cap(y - ry - w * 0.05)
        + cap(y + ry - w * 0.06)
    )


def leaning_coin(x, size, turn):
    """A coin that stands on its edge and leans against something."""
    return at(x, 236 - 118 * size, group(at(0, 0, coin, size), filter="soft"), turn=turn)


rack = (
    ground(128, 236, 112)
    + group(
        box(36, 44, 11, 188, 4, "cabinet") + box(209, 44, 11, 188, 4, "cabinet") + box(18, 226, 47, 12, 5, "cabinet") + box(191, 226, 47, 12, 5, "cabinet")
        + path("M10 32Q22 44 40 42H216Q234 44 246 32L242 50Q232 56 216 56H40Q24 56 14 50z", "cabinet"),
        filter="soft",
    )
    + line("M16 40Q28 46 42 45H214Q228 46 240 40", "#f0c48f", 2, opacity=0.6)
    + lantern(84, 122, 70, 38)
    + lantern(172, 122, 70, 38)
    + lantern(128, 168, 74, 82)
)
pile = ground(128, 236, 106) + "".join(lantern(x, y, 84) for x, y in ((44, 200), (212, 200), (128, 200), (86, 132), (170, 132), (128, 64)))
door = lambda side: at(
    128,
    0,
    path("M70 40L122 26V244L70 230z", "cabinetDoor", stroke="#2a1208", stroke_width=2)
    + line("M80 54L112 46V134L80 132zM80 148L112 150V222L80 214z", "#c98a5a", 2.5, opacity=0.7)
    + circle(114, 141, 4, "gold"),
    flip=(side, 1),
)
cupboard = (
    ground(128, 236, 108)
    + group(box(54, 30, 148, 204, 4, "cabinet") + path("M44 30L54 14H202L212 30z", "cabinet") + box(58, 228, 16, 12, 2, "cabinet") + box(182, 228, 16, 12, 2, "cabinet"), filter="soft")
    + box(62, 40, 132, 184, 2, "inside")
    + circle(128, 130, 100, "warmGlow")
    + "".join(lantern(x, y, 40) for y in (74, 137, 200) for x in (84, 128, 172))
    + "".join(box(62, y, 132, 6, 1, "cabinet") + box(62, y, 132, 1.5, 0, "#f0c48f", opacity=0.6) for y in (95, 158, 221))
    + door(1)
    + door(-1)
    + line("M56 17H200", "#f0c48f", 2, opacity=0.6)
)
handful = ground(126, 236, 100) + stack(82, 212, 3, 46) + stack(166, 214, 5, 46) + stack(116, 232, 2, 46) + leaning_coin(158, 0.62, 8)
bag_of_coins = (
    ground(128, 236, 108)
    + stack(214, 226, 4, 34)
    + at(6, -6, bag, 1.03)
    + line("M78 98Q52 132 50 176M104 102Q92 122 88 140M152 102Q166 122 174 142M182 98Q206 128 212 168", "#5e120a", 4, opacity=0.45)
    + line("M70 112Q46 146 50 190", "#ffb59c", 5, opacity=0.35, filter="blur2")
    + stack(40, 234, 2, 34)
    + leaning_coin(172, 0.5, 10)
)
lid = "M26 96L44 34Q128 12 212 34L230 96z"
chest_of_coins = (
    ground(128, 238, 106)
    + group(path(lid, "lacquerRaised", stroke=GOLD, stroke_width=6, stroke_linejoin="round"), filter="soft")
    + path("M38 96L52 44Q128 27 204 44L218 96z", "#170b0a", opacity=0.8)
    + circle(128, 92, 90, "warmGlow")
    + "".join(stack(x, y, n, 33) for x, y, n in ((72, 112, 4), (184, 112, 4), (128, 104, 7), (96, 120, 5), (160, 120, 5), (128, 128, 4), (56, 124, 2), (200, 124, 2)))
    + group(box(22, 112, 212, 124, 10, "lacquerBright"), filter="soft")
    + box(28, 118, 200, 30, 8, "#fff", opacity=0.07)
    + outline(25, 115, 206, 118, 8, "gold", 6)
    + line("M70 116V232M186 116V232", GOLD, 9)
    + circle(128, 148, 23, "gold", filter="soft")
    + circle(128, 144, 6, INK)
    + box(125.5, 145, 5, 15, 2, INK)
)
ingots = lambda size, *places: ground(128, 236, 118) + "".join(at(x, y, ingot, size) for x, y in places)
shelf = Atlas("goods", width=5 * 264)
for name, body in {
    "coins1": handful,
    "coins2": bag_of_coins,
    "coins3": chest_of_coins,
    "gold1": ingots(1.4, (39, 91)),
    "gold2": ingots(1, (64, 58), (2, 132), (126, 132)),
    "gold3": ingots(0.74, (81, 34), (36, 94), (126, 94), (-6, 155), (81, 155), (168, 155)),
    "hints1": rack,
    "hints2": pile,
    "hints3": cupboard,
    "gift": gift,
}.items():
    shelf.add(name, 256, 256, body)

# --- What missions count. The names end with the number of MissionContent.
shield = (
    ground(128, 236, 70)
    + group(path("M128 18Q176 48 226 46Q232 172 128 236Q24 172 30 46Q80 48 128 18z", "gold"), filter="soft")
    + path("M128 36Q172 62 210 62Q212 162 128 216Q44 162 46 62Q84 62 128 36z", "shieldRed", stroke="#5a120a", stroke_width=3)
    + path("M128 36Q84 62 46 62Q44 162 128 216z", "#fff", opacity=0.1)
)
seat = lambda turn: at(128, 128, "".join(box(x, 58, 15, 22, 3, "#1f8460") + box(x, 55, 15, 19, 3, "ivory") for x in range(-56, 52, 16)), turn=turn)
table = (
    ellipse(128, 220, 122, 24, "#000", filter="blur6", opacity=0.5)
    + at(
        0,
        46,
        f'<g transform="scale(1 .72)">{group(box(12, 16, 232, 232, 26, "cabinet"), filter="soft")}{outline(16, 20, 224, 224, 22, "gold", 3)}'
        f'{box(30, 34, 196, 196, 12, "#1f7357")}{circle(128, 128, 92, "feltLight")}{"".join(map(seat, (0, 90, 180, 270)))}</g>',
    )
)
for number, body in {
    3: small_tiles((4, 6, 74, 0.38, -13), (22, 82, 46, 0.38, 0), (13, 166, 52, 0.38, 13)),
    4: shield + small_tiles((31, 90, 72, 0.32, 0)),
    8: small_tiles((31, 6, 74, 0.38, -13), (32, 82, 46, 0.38, 0), (33, 166, 52, 0.38, 13)),
    10: table,
}.items():
    choose(f"mission{number}", body)
for number, other in {1: "experience", 2: "tournament", 5: "rankings", 6: "rankings", 7: "hand1", 9: "friends", 11: "mail"}.items():
    choices.alias(f"mission{number}", other)

# --- The tray for letters and missions: felt, with an embroidered plum branch where a list can be short.
define(
    trayLight=radial_gradient("#4fae88/.6", (0.45, "#2f8263/.3"), "#03130d/.75", cx=0.38, cy=0.3, r=0.8),
    trayEdge=gradient("#000/.7", "#000/0"),
)
PETAL = path("M0 0Q-13 -9 -8 -21Q0 -29 8 -21Q13 -9 0 0z", "#a6dfc0", opacity=0.22) + line("M0 0Q-13 -9 -8 -21Q0 -29 8 -21Q13 -9 0 0M0 -4V-14", "#a6dfc0", 1.5)
blossom = "".join(at(0, 0, PETAL, turn=a) for a in range(0, 360, 72)) + "".join(at(0, 0, circle(0, -11, 1.8, "#f3dc9e"), turn=a) for a in range(36, 396, 72))
branch = (
    line("M0 0Q-150 -34 -236 -120Q-300 -184 -420 -196", "#a6dfc0", 4.5)
    + line("M-236 -120Q-214 -196 -270 -262M-120 -50Q-132 -124 -96 -190M-330 -180Q-366 -128 -440 -116M-112 -128Q-70 -150 -52 -196", "#a6dfc0", 2.6)
    + "".join(at(x, y, blossom, size) for x, y, size in ((-270, -262, 1.1), (-224, -176, 0.9), (-420, -196, 1.2), (-344, -196, 0.8), (-440, -116, 1), (-96, -190, 1.15), (-150, -92, 0.95), (-52, -196, 0.75), (-300, -150, 0.6), (-60, -26, 0.9)))
)
Single(
    "Picture/Tray.jpg",
    1215,
    552,
    box(0, 0, 1215, 552, 0, "#1b6049")
    + box(0, 0, 1215, 552, 0, "trayLight")
    + box(0, 0, 1215, 552, 0, "#000", filter="nap", opacity=0.16)
    + box(0, 0, 1215, 30, 0, "trayEdge")
    + at(0, 552, box(0, 0, 552, 22, 0, "trayEdge"), turn=-90)
    + outline(1.5, 1.5, 1212, 549, 0, "goldLine", 3),
)

# --- The progress of a mission: a groove in the paper with a star at its end.
define(groove=gradient("#9c7d4c", (0.3, "#c9ad78"), "#e2cc9c"))
add("rail", 64, 40, box(1, 1, 62, 38, 19, "groove") + outline(1.2, 1.2, 61.6, 37.6, 18.8, "#8a6a3c", 2) + line("M20 39H44", "#fff", 2, opacity=0.7), (20, 20, 18, 18))
add("rail_fill", 64, 40, box(3, 3, 58, 34, 17, "jade") + box(10, 7, 44, 10, 5, "#fff", opacity=0.35), (20, 20, 18, 18))
add("goal", 64, 64, circle(32, 33, 29, "gold", filter="soft") + circle(32, 32, 23, "sheet", stroke="#8a6428", stroke_width=2) + star(32, 32, 7.5, 19, 5, "#c8402c"))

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
add(
    "wax_seal",
    128,
    128,
    path("M64 12Q84 6 96 20Q114 24 114 44Q124 60 112 76Q112 98 92 102Q78 118 60 110Q38 116 28 98Q10 90 14 68Q6 50 20 38Q26 16 46 18Q54 8 64 12z", "wax", filter="soft")
    + circle_outline(64, 62, 35, "#7c1c12", 3, opacity=0.6)
    + circle_outline(64, 63.5, 35, "#ffb59c", 1.6, opacity=0.6)
    + text("信", 64, 79, 46, "#7c1c12", SERIF, 1, font_weight="bold")
    + text("信", 64, 77.5, 46, "#ffd3bf", SERIF, 0.4, font_weight="bold")
    + line("M28 44Q36 28 52 24", "#fff", 4, opacity=0.45),
)

# --- The name plates on the front of the shelf.
add(
    "brass_plate",
    160,
    76,
    box(4, 7, 152, 66, 10, "#000", filter="blur2", opacity=0.6)
    + box(4, 4, 152, 66, 10, "brass")
    + box(10, 10, 140, 54, 6, "platePaper")
    + outline(10, 10, 140, 54, 6, "#6b4415", 2)
    + line("M14 6.5H146", "#fff8dc", 2, opacity=0.8),
    (28, 28, 24, 24),
)

# --- A saved hand in the list of replays.
add(
    "saved_hand",
    160,
    160,
    small_tiles((31, 14, 74, 0.4, -12), (32, 78, 48, 0.4, 0), (33, 146, 54, 0.4, 12))
    + circle(196, 196, 46, "gold", filter="soft")
    + circle(196, 196, 37, "accent", stroke="#5a120a", stroke_width=3)
    + path("M184 176V216L217 196z", "#fff4dc", stroke="#fff4dc", stroke_width=5, stroke_linejoin="round"),
    box="0 0 256 256",
)

# --- The profile: the well of a figure, and a hand that lies face down, for patterns that do not depend on certain tiles.
add(
    "figure_well",
    96,
    96,
    box(1, 1, 94, 94, 10, "#b98f4f", opacity=0.13)
    + line("M10 2H86", "#8a6a3c", 2, opacity=0.35)
    + line("M10 94.5H86", "#fff", 2, opacity=0.8)
    + outline(1, 1, 94, 94, 10, "#b98f4f", 1.2, opacity=0.35),
    24,
)
face_down = (
    box(2, 8, 56, 74, 7, "#000", filter="blur2", opacity=0.45) + box(1, 7, 56, 72, 7, "#e0cda0") + box(1, 1, 56, 72, 7, "tileBack") + outline(5, 5, 48, 64, 5, "#8fd8b6", 1.4, opacity=0.6)
    + line("M7 2.5H51", "#c9f5df", 2, opacity=0.7)
    + path("M29 22L41 37L29 52L17 37z", "none", stroke="#8fd8b6", stroke_width=1.6, opacity=0.6)
)
Single("Picture/HiddenHand.png", 854, 84, "".join(at(1 + i * 61, 0, face_down) for i in range(14)))

# --- The lower edge of a page, where a line of text that is cut off fades out.
define(fadeOut=gradient("#f1e1be/0", "#f0e0bb"))
add("page_end", 32, 48, box(-4, 0, 40, 48, 0, "fadeOut"), (8, 8, 2, 2))

# --- The picture for empty lists: a cat that sleeps on a silk cushion.
define(
    fur=radial_gradient("#ffcf95", (0.4, "#eea25c"), (0.78, "#cf7f3c"), "#9c5524", cx=0.36, cy=0.22, r=0.86),
    face=radial_gradient("#ffd9a6", (0.55, "#f0a964"), "#c97a3a", cx=0.4, cy=0.3, r=0.8),
    silkRed=gradient("#f0785a", (0.22, "#cf4630"), (0.7, "#9c2518"), "#6a140c"),
)
cushion = (
    ellipse(186, 262, 190, 16, "#000", filter="blur6", opacity=0.45)
    + group(path("M8 232Q20 214 54 212H318Q352 214 364 232Q358 262 330 264Q186 274 42 264Q14 262 8 232z", "silkRed"), filter="soft")
    + line("M12 236Q186 258 360 236", GOLD, 4)
    + line("M40 222Q186 232 332 222", "#ffb59c", 3, opacity=0.5)
    + "".join(at(x, 250, blossom.replace("#a6dfc0", "#e9bf74"), 0.62) for x in (70, 186, 302))
    + "".join(circle(x, 238, 7, "gold") + line(f"M{x - 4} 244v16M{x} 245v19M{x + 4} 244v16", GOLD, 2.4) for x in (9, 363))
)
rng = Random(3)
hairs = "".join(line(f"M{x:.0f} {y:.0f}q7 3 11 10", "#ffe2b8", 1.5, opacity=0.5) for x, y in ((rng.uniform(130, 260), rng.uniform(132, 190)) for _ in range(60)))
cat = (
    ellipse(190, 226, 116, 12, "#3a0a05", filter="blur6", opacity=0.6)
    + path("M92 222Q70 148 146 118Q244 92 288 158Q312 206 284 228Q190 242 92 222z", "fur")
    + hairs
    + line("M190 110Q204 134 198 154M222 109Q238 132 232 154M252 120Q268 140 264 158M276 144Q286 160 280 174", "#a45a22", 9, opacity=0.6)
    + path("M150 226Q210 206 284 226Q260 236 200 234z", "#6b3412", opacity=0.35, filter="blur6")
    + line("M286 196Q316 232 240 234Q184 236 150 226", "#8a4a1e", 25)
    + line("M286 194Q314 228 240 230Q184 232 152 223", "#e29a55", 19)
    + line("M292 206Q300 222 250 224", "#ffd09a", 5, opacity=0.6)
    + line("M212 222V237M240 220V237M268 216L276 230", "#a45a22", 6, opacity=0.55)
    + path("M82 166L70 112L114 138zM148 138L188 110L180 168z", "face", stroke="#d08a4a", stroke_width=6, stroke_linejoin="round")
    + path("M86 152L80 126L104 141zM162 140L180 126L176 152z", "#f2a99a")
    + ellipse(130, 182, 60, 47, "#5a2a10", filter="blur6", opacity=0.35)
    + ellipse(129, 178, 59, 46, "face")
    + ellipse(118, 197, 20, 14, "#fff3e0") + ellipse(142, 197, 20, 14, "#fff3e0")
    + circle(88, 194, 11, "#f2836a", opacity=0.35) + circle(171, 194, 11, "#f2836a", opacity=0.35)
    + strokes("M90 177Q101 189 113 178M146 178Q158 189 169 177", 5, "#4a2412")
    + path("M123 187H137L130 194z", "#c4574a")
    + strokes("M130 194Q123 204 115 200M130 194Q137 204 145 200", 3, "#4a2412")
    + strokes("M78 192L46 187M78 200L48 203M181 192L213 187M181 200L211 203", 1.8, "#fff3e0")
    + strokes("M120 136V150M130 133V150M140 136V150", 6, "#a45a22")
    + group(ellipse(92, 222, 24, 12, "#fff3e0") + ellipse(148, 224, 24, 12, "#fff3e0"), filter="soft")
    + strokes("M86 220V229M97 220V229M142 222V231M153 222V231", 2, "#c9a27c")
)
sleep = "".join(text("z", x, y, size, GOLD, SERIF, 0.8, font_weight="bold") for x, y, size in ((206, 88, 40), (234, 58, 30)))
Single("Picture/Empty.png", 558, 420, at(0, 0, cushion + cat + sleep, 1.5))
