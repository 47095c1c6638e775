"""What players can own or receive: the goods on the shop's shelf, the pictures of missions, and letters. The goods are 256 x 256 and stand
on a shelf at y = 236."""
from random import Random

from .choices import choices, choose, standing, strokes
from .drawing import Atlas, Single, define
from .emblems import star
from .kit import add
from .paper import RULE
from .style import *

define(
    platePaper=gradient("#e9d3a0", (0.2, "#fff6df"), "#f0dfba"),
)


shelf = Atlas("goods", width=5 * 264)
for name, picture in {
    "coins1": "goods.handful",
    "coins2": "goods.bag",
    "coins3": "goods.chest",
    "gold1": "tips.gold_one",
    "gold2": "tips.gold_three",
    "gold3": "tips.gold_many",
    "hints1": "tips.few",
    "hints2": "tips.pile",
    "hints3": "tips.cupboard",
    "gift": "goods.gift",
}.items():
    shelf.add(name, 256, 256, standing(picture))

# --- What missions count. The names end with the number of MissionContent.
for number, body in {
    3: standing("cards.row", y=206),
    4: standing("goals.shield", 70),
    8: standing("cards.dragons", y=206),
    10: standing("goals.table"),
}.items():
    choose(f"mission{number}", body)
for number, other in {1: "experience", 2: "tournament", 5: "rankings", 6: "rankings", 7: "hand1", 9: "friends", 11: "mail"}.items():
    choices.alias(f"mission{number}", other)

# --- The tray for letters and missions.
define(
    trayLight=radial_gradient("#4fae88/.6", (0.45, "#2f8263/.3"), "#03130d/.75", cx=0.5, cy=0.34, r=0.78),
    trayEdge=gradient("#000/.7", "#000/0"),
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

# --- The progress of a mission: a groove of lacquer that fills with light.
define(
    groove=gradient("#2c170c", (0.25, "#472a18"), "#6b4528"),
    moltenGold=gradient("#fffbe0", (0.3, "#ffe07a"), (0.7, "#ffb52e"), "#e88a12"),
)
add("rail", 64, 40, box(1, 1, 62, 38, 19, "groove") + outline(2, 2, 60, 36, 18, "#a87c3c", 2.6) + line("M20 39.4H44", "#fff", 1.4, opacity=0.8), (20, 20, 18, 18))
add("rail_fill", 64, 40, box(7, 7, 50, 26, 13, "#ff9a1c", filter="blur3") + box(6, 6, 52, 28, 14, "moltenGold") + line("M18 11H46", "#fff", 3, opacity=0.8), (20, 20, 18, 18))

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

# --- The stamp on a letter, with its postmark.
teeth = "".join(circle(x, y, 4, "#fffaf0") for x in range(112, 221, 12) for y in (14, 146)) + "".join(circle(x, y, 4, "#fffaf0") for y in range(14, 147, 12) for x in (112, 220))
add(
    "stamp",
    236,
    168,
    group(box(112, 14, 108, 132, 1, "#fffaf0") + teeth, filter="lift")
    + box(122, 24, 88, 112, 2, "boxRed")
    + outline(126, 28, 80, 104, 1, "#ffd9a0", 2)
    + circle(166, 66, 27, "#ffe2a0")
    + path("M127 112Q146 78 162 100Q178 72 205 108V131H127z", "#7c1c12")
    + line("M127 120Q140 112 153 120T179 120T205 120", "#ffd9a0", 2.5, opacity=0.7)
    + group(
        circle_outline(78, 92, 44, "#6b4a3a", 4) + circle_outline(78, 92, 31, "#6b4a3a", 2.5) + star(78, 92, 8, 18, 5, "#6b4a3a")
        + line("".join(f"M122 {y}q14 -10 28 0t28 0t28 0" for y in (68, 84, 100, 116)), "#6b4a3a", 3.5),
        opacity=0.5,
    ),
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
    standing("cards.replay", y=206),
    box="0 0 256 256",
)

# --- The medal with the value of a pattern, or with the player's wins with it.
add("value_medal", 176, 176, model("patterns.value", 4, 4, 168))

# --- What the drawings of patterns contain besides flat tiles: see patternGen. They are as large as the sprite "tile".
for name, body in {
    "hand_back": model("patterns.standing", 3, 4, 126, 180),
    "hand_wall": model("patterns.wall", 2, 4, 128, 180),
    "hand_place": outline(8, 10, 116, 160, 14, "#a9823f", 5, stroke_dasharray="18 13", opacity=0.75),
    "hand_arrow": path("M18 78H70V46L118 92L70 138V106H18z", "#a83422", stroke="#a83422", stroke_width=8, stroke_linejoin="round"),
}.items():
    add(name, 88, 125, body, box="0 0 132 188")

# --- The lower edge of a page, where a line of text that is cut off fades out.
define(fadeOut=gradient("#f1e1be/0", "#f0e0bb"))
add("page_end", 32, 48, box(-4, 0, 40, 48, 0, "fadeOut"), (8, 8, 2, 2))

# --- What stands on the tray if a list is short or empty: tea, a cat that sleeps on a silk cushion, and things to write with.
define(
    fur=radial_gradient("#ffcf95", (0.4, "#eea25c"), (0.78, "#cf7f3c"), "#9c5524", cx=0.36, cy=0.22, r=0.86),
    face=radial_gradient("#ffd9a6", (0.55, "#f0a964"), "#c97a3a", cx=0.4, cy=0.3, r=0.8),
    silkRed=gradient("#f0785a", (0.22, "#cf4630"), (0.7, "#9c2518"), "#6a140c"),
)
PETAL = path("M0 0Q-13 -9 -8 -21Q0 -29 8 -21Q13 -9 0 0z", "#e9bf74", opacity=0.22) + line("M0 0Q-13 -9 -8 -21Q0 -29 8 -21Q13 -9 0 0M0 -4V-14", "#e9bf74", 1.5)
blossom = "".join(at(0, 0, PETAL, turn=a) for a in range(0, 360, 72)) + "".join(at(0, 0, circle(0, -11, 1.8, "#f3dc9e"), turn=a) for a in range(36, 396, 72))
cushion = (
    group(path("M8 232Q20 214 54 212H318Q352 214 364 232Q358 262 330 264Q186 274 42 264Q14 262 8 232z", "silkRed"), filter="soft")
    + line("M12 236Q186 258 360 236", GOLD, 4)
    + line("M40 222Q186 232 332 222", "#ffb59c", 3, opacity=0.5)
    + "".join(at(x, 250, blossom, 0.62) for x in (70, 186, 302))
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
define(
    clay=radial_gradient("#e8a274", (0.3, "#b8613a"), (0.7, "#7c3620"), "#421a0f", cx=0.36, cy=0.24, r=0.85),
    glaze=gradient("#b9cdd6", (0.2, "#ffffff"), (0.6, "#e4edf1"), "#8ea5b2", x2=1, y2=0),
    slate=gradient("#5a5f68", (0.4, "#33373f"), "#15171c"),
    bowlSteam=gradient("#fff/0", (0.5, "#fff/.5"), "#fff/.1"),
)
teapot = (
    line("M60 172Q10 160 16 206Q24 236 66 232", "#421a0f", 17) + line("M60 171Q11 160 17 206Q25 233 66 230", "#a4553a", 11) + line("M54 170Q18 164 20 196", "#f0b48c", 3, opacity=0.7)
    + path("M166 220Q196 208 202 170L214 160L222 168Q220 226 168 244z", "clay")
    + group(path("M48 204Q48 158 112 156Q176 158 176 204Q176 250 142 260H82Q48 250 48 204z", "clay"), filter="soft")
    + path("M68 162Q72 138 112 136Q152 138 156 162Q112 174 68 162z", "clay") + line("M66 163Q112 178 158 163", "#3a160c", 3.5, opacity=0.8)
    + ellipse(112, 131, 13, 10, "clay") + ellipse(108, 127, 4, 3, "#ffd9b8", opacity=0.8)
    + ellipse(82, 190, 13, 22, "#ffd0a4", opacity=0.3, filter="blur6")
    + at(122, 212, "".join(at(0, 0, path("M0 0Q-7 -5 -5 -13Q0 -18 5 -13Q7 -5 0 0z", GOLD), turn=a) for a in range(0, 360, 72)), 1.2)
)
bowl = (
    path("M232 206Q234 250 258 258H282Q306 250 308 206z", "glaze", filter="soft")
    + line("M236 224Q245 214 254 224T272 224T290 224T304 224", "#2b62b8", 3.5, opacity=0.75)
    + ellipse(270, 206, 38, 9, "#fff") + ellipse(270, 207, 32, 6, "#a8692c") + ellipse(262, 206, 14, 2.5, "#f0c07a", opacity=0.8)
    + group(path("M262 196Q244 168 262 140Q276 112 258 84Q290 112 274 144Q262 170 270 196z", "bowlSteam") + path("M282 196Q276 176 286 156Q296 138 288 118Q308 140 298 162Q288 180 290 196z", "bowlSteam"), filter="blur2")
)
hair = "M0 0Q-13 -18 -8 -36Q-3 -50 1 -58Q7 -44 10 -32Q12 -16 0 0z"
writing = (
    "".join(
        at(x, 176, line("M0 0V-66", "#7a4a24", 10) + line("M-2 0V-66", "#dca868", 4) + box(-6, -76, 12, 12, 2, "gold") + at(0, -74, path(hair, tone) + line("M-4 -8Q-7 -26 0 -44M2 -6Q4 -24 2 -40", "#fff", 1.6, opacity=0.35), 0.86), turn=turn)
        for x, turn, tone in ((196, -13, "#f3e6d0"), (224, 12, "#3a2a22"), (210, 0, "#7d5436"))
    )
    + path("M168 168Q210 182 252 168L248 254Q210 272 172 254z", "glaze", filter="soft")
    + ellipse(210, 168, 42, 9, "#e9f0f3") + ellipse(210, 169, 36, 6, "#2a3942")
    + line("M168 168Q210 186 252 168", "#fff", 3)
    + line("M176 240Q210 254 244 240M176 188Q210 202 244 188", "#2b62b8", 3, opacity=0.7)
    + at(208, 226, "".join(at(0, 0, path("M0 0Q-8 -5 -5 -14Q0 -19 5 -14Q8 -5 0 0z", "#2b62b8", opacity=0.75), turn=a) for a in range(0, 360, 72)))
    + path("M26 236H150L166 262H10z", "slate", filter="soft") + path("M10 262H166V272Q166 276 160 276H16Q10 276 10 272z", "#1c1f25")
    + line("M12 262.5H164", "#9aa3b0", 2, opacity=0.7)
    + ellipse(84, 249, 52, 8.5, "#0b0c10") + ellipse(70, 247.5, 22, 2.6, "#8fa3bd", opacity=0.7)
    + box(262, 216, 36, 52, 5, "accent", filter="soft") + box(262, 252, 36, 16, 4, "#7c1c12") + line("M268 219V248", "#ffc7a0", 3, opacity=0.6)
)
# They share a polished shelf, which mirrors them a little.
define(
    shelfTop=gradient("#6d3b24", (0.45, "#a2653f"), "#d39a64"),
    shelfFront=gradient("#8f5433", (0.3, "#6a3922"), "#351a10"),
)
rng = Random(5)
contact = lambda x, y, w: ellipse(x + 8, y + 2, w, 8, "#1c0804", opacity=0.65, filter="blur2") + ellipse(x + 22, y + 3, w * 1.08, 10, "#1c0804", opacity=0.35, filter="blur6")
long_shelf = (
    box(22, 268, 976, 16, 6, "#000", filter="blur6", opacity=0.6)
    + path("M34 232H974L1000 264H8z", "shelfTop")
    + "".join(line(f"M{x:.0f} {y:.0f}q{w / 2:.0f} {rng.uniform(-2, 2):.1f} {w:.0f} 0", "#4a2312", 1.1, opacity=0.4) for x, y, w in ((rng.uniform(40, 800), rng.uniform(236, 261), rng.uniform(60, 170)) for _ in range(46)))
    + box(8, 263, 992, 17, 3, "shelfFront")
    + line("M10 264H998", "#ffdcaa", 2, opacity=0.85)
    + line("M20 273H988", GOLD, 1.6, opacity=0.75)
)
Single(
    "Picture/StillLife.png",
    1512,
    432,
    at(
        0,
        0,
        long_shelf
        + contact(130, 248, 64) + contact(280, 248, 26) + contact(504, 252, 180) + contact(770, 252, 76) + contact(884, 244, 38) + contact(948, 247, 16)
        + at(22, 0, teapot + bowl, 0.96)
        + at(322, -10, cushion + cat + sleep, 0.98)
        + at(688, -3, writing, 0.93),
        1.5,
    ),
)
