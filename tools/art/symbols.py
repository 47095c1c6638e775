"""Painted pictures for the menu's buttons, the settings, the friends' rooms and the windows in which something is typed. Each is
256 x 256 and has to be recognisable at a quarter of that size."""
from math import cos, pi, sin

from .awards import crown_picture, cup, hand_picture
from .choices import choose, small_tiles
from .drawing import define
from .emblems import star
from .people import FINGERS, MEN, WOMEN, portrait
from .style import *

define(
    brassDark=gradient("#8a5a1e", "#d9a54c", x2=1, y2=1),
    leather=gradient("#d2553a", (0.5, "#a82e1d"), "#6d170d", x2=1, y2=1),
    page=gradient("#fffaf0", (0.8, "#f6e8c8"), "#d9bf8c", x2=1, y2=0),
    pageLeft=gradient("#f2e0ba", (0.25, "#fffaf0"), (0.85, "#f6e8c8"), "#cfb17c", x2=1, y2=0),
    evening=gradient("#132650", (0.6, "#3f7390"), "#f3c48c"),
    sea=radial_gradient("#8fd0e6", (0.5, "#3b86b4"), "#123c66", cx=0.36, cy=0.3, r=0.8),
    daylight=radial_gradient("#fff6d0", (0.5, "#ffd27a"), "#d98a35", r=0.8),
    glass=gradient("#2b3f52", (0.5, "#14212e"), "#0c141c", x2=1, y2=1),
    land=gradient("#f3e2a8", (0.5, "#cdbb72"), "#8f9a58", x2=1, y2=1),
    globeShade=radial_gradient((0.45, "#04182c/0"), (0.8, "#04182c/.3"), "#04182c/.75", cx=0.4, cy=0.34, r=0.72),
    baize=radial_gradient("#49a87e", (0.7, "#1f7458"), "#0f4a37", cx=0.4, cy=0.35, r=0.8),
    globeClip='<clipPath><circle cx="122" cy="110" r="82"/></clipPath>',
    cardClip='<clipPath><rect x="44" y="84" width="80" height="96" rx="6"/></clipPath>',
)


def standing(x, y, w):
    """The shadow below something that stands at y."""
    return ellipse(x, y, w, w * 0.12, "#3a1c08", opacity=0.4, filter="blur6")


def gear(x, y, r, teeth=8, fill="brass"):
    points = []
    for tooth in range(teeth):
        for turn, radius in ((-0.34, 0.78), (-0.2, 1), (0.2, 1), (0.34, 0.78)):
            angle = 2 * pi * (tooth + turn) / teeth
            points.append(f"{x + r * radius * sin(angle):.1f} {y - r * radius * cos(angle):.1f}")
    return (
        group(path("M" + "L".join(points) + "z", fill, stroke="#5f3d14", stroke_width=r * 0.045, stroke_linejoin="round"), filter="soft")
        + circle_outline(x, y, r * 0.58, "#fff3cf", r * 0.05, opacity=0.7)
        + circle(x, y, r * 0.5, "brassDark")
        + circle(x, y, r * 0.27, "#3a1c0c")
        + circle_outline(x, y, r * 0.27, "#fbe2a0", r * 0.05)
    )


newspaper = (
    standing(128, 232, 92)
    + at(128, 128, group(box(-84, -98, 168, 200, 8, "#d8c39a"), filter="soft"), turn=8)
    + at(
        128,
        126,
        group(box(-88, -102, 176, 204, 8, "page"), filter="soft")
        + box(-74, -88, 148, 36, 4, "leather")
        + line("M-52 -70H52", "#ffe2bd", 9)
        + box(-74, -38, 74, 74, 3, "evening")
        + circle(-28, -18, 11, "#ffe9ae")
        + path("M-74 36V16L-52 -4L-34 14L-20 2L0 22V36z", "#1d4a5e")
        + line("M16 -32H72M16 -10H72M16 12H72M16 32H60M-72 56H72M-72 78H40", "#a58a5c", 7),
        turn=-5,
    )
)
book = (
    standing(128, 214, 108)
    + group(path("M12 70Q70 46 128 70Q186 46 244 70V206Q186 186 128 210Q70 186 12 206z", "leather"), filter="soft")
    + path("M24 60Q80 34 128 62V196Q80 172 24 192z", "pageLeft")
    + path("M232 60Q176 34 128 62V196Q176 172 232 192z", "page")
    + line("M128 62V196", "#8a6a3c", 4, opacity=0.7)
    + line("M44 84Q80 70 110 84M44 108Q80 94 110 108M44 132Q80 118 110 132M44 156Q80 142 110 156", "#a58a5c", 7)
    + at(146, 80, group(box(0, 0, 62, 82, 9, "ivory", stroke="#b99a63", stroke_width=3), filter="soft") + text("中", 31, 58, 52, RED, KAI, 1.5), turn=-4)
    + path("M206 46L224 50V120L213 108L202 118z", "accent")
)
name_card = (
    standing(128, 212, 104)
    + group(box(18, 50, 220, 152, 16, "leather"), filter="soft")
    + outline(22, 54, 212, 144, 13, "brass", 5)
    + box(34, 66, 188, 120, 8, "page")
    + box(44, 76, 80, 100, 6, "#2f6b57")
    + group(at(0, 0, at(22, 70, portrait(MEN[5]), 0.64)), clip_path="cardClip")
    + outline(44, 76, 80, 100, 6, "brass", 4)
    + line("M142 92H204", "#7c1c12", 11)
    + line("M142 122H206M142 144H206M142 166H182", "#a58a5c", 8)
)
gears = gear(128, 128, 104)
# An open door onto a garden at dusk. Its leaf swings outwards, so that it is lower at its free edge.
define(
    dusk=gradient("#101d46", (0.5, "#3a5f90"), (0.78, "#e0a06e"), "#f7d29a"),
    farHill=gradient("#4f7d98", "#a9a08c"),
    nearHill=gradient("#1c5058", "#0c2a30"),
    footpath=gradient("#e6b878", "#fff0c8"),
    stone=gradient("#d8c6a8", (0.35, "#a48c6c"), "#5f4a36"),
    leafWood=gradient("#8e2416", (0.45, "#c94a32"), (0.85, "#a03020"), "#6d170d", x2=1, y2=0),
    litPaper=radial_gradient("#fff3c6", (0.6, "#ffd68a"), "#d98f45", cx=0.6, cy=0.4, r=0.8),
    lintelShade=gradient("#000/.65", "#000/0"),
)
way_out = (
    standing(128, 240, 116)
    + group(path("M26 224H230L242 242H14z", "stone"), filter="soft")
    + line("M27 225H229", "#fff0d2", 2, opacity=0.6)
    + group(box(36, 16, 184, 212, 4, "boardWood") + path("M16 14Q30 20 44 18H212Q226 20 240 14L234 38H22z", "lacquerRaised"), filter="soft")
    + line("M20 18Q32 23 44 21H212Q224 23 236 18", "#f0c48f", 2, opacity=0.7)
    + line("M24 36H232", "#d9a54c", 3)
    + line("M41 50V222M47 44V200M209 44V210M215 60V222", "#4a210e", 1.5, opacity=0.5)
    + box(56, 42, 144, 184, 0, "dusk")
    + circle(160, 84, 36, "#ffe9b0", opacity=0.3, filter="blur6")
    + circle(160, 84, 16, "#fff3cf") + circle(155, 80, 3.5, "#ecd49a", opacity=0.7) + circle(165, 89, 2.5, "#ecd49a", opacity=0.7)
    + path("M56 182Q102 122 142 156Q170 130 200 154V226H56z", "farHill")
    + path("M56 204Q120 168 152 184Q178 170 200 180V226H56z", "nearHill")
    + path("M152 184Q156 188 150 194Q142 204 166 212Q186 218 190 226H112Q118 212 134 204Q146 196 146 185z", "footpath")
    + box(56, 42, 144, 30, 0, "lintelShade")
    + outline(57, 43, 142, 184, 0, "#2a1006", 2.5, opacity=0.8)
    + path("M124 70L146 84V226H124z", "#000", opacity=0.4, filter="blur6")
    + path("M120 62L127 65V218L120 222z", "#f0a878")
    + path("M56 42L120 62V222L56 240z", "leafWood", stroke="#4d120a", stroke_width=2.5, stroke_linejoin="round")
    + path("M66 58L111 71V138L66 138z", "litPaper", stroke="#4d120a", stroke_width=3)
    + line("M81 62V138M96 67V138M66 84L111 93M66 111L111 115", "#7c1c12", 3.5)
    + path("M66 158L111 156V210L66 221z", "#7c1c12", stroke="#d9a54c", stroke_width=2.5)
    + path("M74 168L103 166V202L74 209z", "leafWood")
    + line("M58 45L119 64", "#ffc7a0", 2, opacity=0.7)
    + circle(112, 147, 6.5, "brass", stroke="#6b4415", stroke_width=1.5) + circle_outline(112, 155, 7, "#6b4415", 4.5) + circle_outline(112, 155, 7, "#f0cc80", 2.5)
)
hand = at(62, 4, FINGERS["finger"], 0.54)
controls = (
    standing(128, 220, 100)
    + group(box(24, 36, 208, 178, 22, "lacquerBright"), filter="soft")
    + outline(28, 40, 200, 170, 19, "brass", 6)
    + "".join(
        box(50, y - 8, 156, 16, 8, "#1b0b08")
        + box(50, y - 8, x - 50, 16, 8, "accent")
        + circle(x, y + 4, 21, "#000", filter="blur2", opacity=0.5)
        + circle(x, y, 21, "ivory", stroke="#a9823f", stroke_width=3)
        + circle(x, y, 8, "brass")
        for x, y in ((150, 82), (92, 126), (174, 170))
    )
)
# The table seen from one of its seats.
small_table = (
    standing(128, 214, 118)
    + group(path("M58 72H198L244 186Q246 200 232 200H24Q10 200 12 186z", "lacquerBright"), filter="soft")
    + path("M70 84H186L222 180H34z", "baize", stroke="#d9b061", stroke_width=4)
    + small_tiles((31, 50, 40, 0.3, -9), (9, 93, 26, 0.3, 0), (22, 138, 30, 0.3, 9))
    + "".join(box(x, 150, 17, 24, 4, "ivory", stroke="#b99a63", stroke_width=1.5) + box(x, 170, 17, 6, 2, "#1f8460") for x in range(70, 180, 19))
)


# --- A globe that shows East Asia. The coasts are lists of longitudes and latitudes.
COASTS = (
    """10 59 5 61 14 68 25 71 40 67 55 69 68 69 73 73 100 77 113 74 130 71 140 73 160 70 180 69 190 66 178 62 163 60 162 56 157 51 155 58 150 59 142 59 135 55
    141 53 140 48 135 43 130 42 128 39 129 36 126 34 126 37 125 40 121 39 118 39 122 37 119 35 122 31 121 28 117 23 110 21 108 21 106 19 109 13 107 10 105 9
    103 11 101 13 100 9 103 4 104 1 101 3 99 8 98 15 94 17 91 22 87 21 82 16 80 13 78 8 74 14 72 20 67 24 57 26 50 30 48 30 51 25 56 25 59 22 52 16 45 13 39 21
    35 28 33 30 38 20 43 12 51 12 46 3 40 -4 40 -15 35 -24 26 -34 18 -34 12 -17 9 1 0 5 -8 5 -17 14 -10 30 -6 36 10 37 33 31 36 36 27 40 20 42 0 44 4 52""",
    "114 -22 122 -17 130 -12 136 -12 140 -17 142 -11 146 -19 153 -26 150 -37 144 -38 138 -34 131 -31 124 -33 115 -34",
    "130 31 131 34 136 35 140 41 141 45 145 43 141 38 140 35 135 33",
    "109 1 117 7 118 1 114 -4 110 -3",
    "95 5 104 -3 105 -6 100 0",
    "131 -1 141 -3 150 -10 142 -9 137 -8",
    "119 18 122 17 125 10 126 6 122 9 120 14",
    "119.5 23 121.5 25.5 122.5 25 121 21.5",
    "80 10 82 7 80 6",
)


def on_globe(longitude, latitude, middle=(112, 18), r=82):
    """Returns a position on the globe. Positions on its far side move to its edge."""
    east, north, tilt = (longitude - middle[0]) * pi / 180, latitude * pi / 180, middle[1] * pi / 180
    x, y = cos(north) * sin(east), cos(tilt) * sin(north) - sin(tilt) * cos(north) * cos(east)
    isBehind = sin(tilt) * sin(north) + cos(tilt) * cos(north) * cos(east) < 0
    size = r / max(0.01, (x * x + y * y) ** 0.5) if isBehind else r
    return f"{122 + x * size:.1f} {110 - y * size:.1f}"


def coast(numbers):
    degrees = [float(number) for number in numbers.split()]
    return "M" + "L".join(map(on_globe, degrees[::2], degrees[1::2])) + "z"


meridians = "".join("M" + "L".join(on_globe(longitude, latitude) for latitude in range(-72, 89, 8)) for longitude in range(37, 200, 25))
parallels = "".join("M" + "L".join(on_globe(longitude, latitude) for longitude in range(28, 197, 8)) for latitude in (-50, -25, 0, 25, 50))
globe = (
    standing(122, 240, 78)
    + group(path("M64 240Q66 226 96 224Q112 220 114 200H130Q132 220 148 224Q178 226 180 240z", "leather"), filter="soft")
    + line("M72 236H172M100 224H144", "#f0b878", 3, opacity=0.8)
    + line("M176 26A99 99 0 0 1 62 190", "#6b4415", 15)
    + line("M176 26A99 99 0 0 1 62 190", "#ecc474", 10)
    + line("M176 27A97 97 0 0 1 64 188", "#fff3c0", 2.5)
    + circle(174, 28, 9, "brass", stroke="#6b4415", stroke_width=2.5)
    + circle(66, 190, 9, "brass", stroke="#6b4415", stroke_width=2.5)
    + group(circle(122, 110, 82, "sea"), filter="soft")
    + group(
        line(meridians + parallels, "#e6f6ff", 1.4, opacity=0.35)
        + at(1.5, 2.5, path("".join(map(coast, COASTS)), "#0d2c4c", opacity=0.45))
        + path("".join(map(coast, COASTS)), "land", stroke="#8a6a35", stroke_width=1.6, stroke_linejoin="round")
        + circle(122, 110, 83, "globeShade"),
        clip_path="globeClip",
    )
    + ellipse(90, 62, 26, 15, "#fff", opacity=0.4, filter="blur6")
)
link = lambda x, y: outline(x, y, 104, 66, 33, "#6b4415", 30) + outline(x, y, 104, 66, 33, "brass", 23) + outline(x + 4, y + 3, 96, 60, 30, "#fff8df", 3, opacity=0.6)
chain = at(128, 128, group(link(-110, -33) + link(6, -33) + box(-14, -13, 28, 26, 10, "brass", stroke="#6b4415", stroke_width=3.5), filter="soft"), turn=-35)
# A transfer code: tiles on a board that hangs from a red cord.
code_board = (
    standing(128, 236, 96)
    + line("M84 62Q100 10 128 14Q156 10 172 62", "#5a120a", 11)
    + line("M84 62Q100 10 128 14Q156 10 172 62", "#d2553a", 6)
    + group(box(20, 48, 216, 184, 22, "lacquerBright"), filter="soft")
    + outline(25, 53, 206, 174, 18, "brass", 6)
    + box(36, 64, 184, 152, 10, "baize")
    + outline(36, 64, 184, 152, 10, "#0a2c20", 4, opacity=0.7)
    + "".join(circle(x, 62, 6, "brassDark") for x in (84, 172))
    + "".join(
        group(box(x, y + 5, 50, 61, 9, "#1f8460") + box(x, y, 50, 60, 9, "ivory"), filter="soft") + text(sign, x + 25, y + 46, 46, ink, SERIF, 0.8, font_weight="bold")
        for x, y, sign, ink in ((46, 73, "7", RED), (103, 73, "K", INK), (160, 73, "4", GREEN), (46, 143, "M", INK), (103, 143, "R", BLUE), (160, 143, "2", RED))
    )
)
# A table seen from above, with a player at each side.
phone_table = at(
    128,
    128,
    ellipse(0, 62, 116, 14, "#3a1c08", opacity=0.4, filter="blur6")
    + group(box(-100, -64, 200, 128, 20, "lacquerBright"), filter="soft")
    + outline(-95, -59, 190, 118, 16, "brass", 5)
    + box(-84, -49, 168, 98, 8, "baize")
    + outline(-84, -49, 168, 98, 8, "#0a2c20", 3)
    + "".join(box(x, y, 15, 20, 3, "ivory", stroke="#b99a63", stroke_width=1.2) for x in range(-43, 40, 17) for y in (-44, 24))
    + "".join(
        at(x, y, at(-39, -42, group(at(-8, 0, portrait(person), 0.45), clip_path="friendSmall") + circle_outline(39, 42, 38, "brass", 7)), 0.78)
        for x, y, person in ((0, -86, MEN[0]), (0, 86, WOMEN[0]), (-92, 0, MEN[2]), (92, 0, WOMEN[3]))
    ),
)
define(friendSmall='<clipPath><circle cx="39" cy="42" r="39"/></clipPath>')
# A gate whose leaves open into a lit courtyard.
gateway = (
    standing(128, 240, 112)
    + group(box(26, 62, 204, 174, 3, "lacquerBright") + path("M2 68Q28 58 38 30H218Q228 58 254 68L248 80H8z", "#2f5f52"), filter="soft")
    + "".join(line(f"M{128 + 0.86 * x} 34L{128 + x} 66", "#1b3f36", 4, opacity=0.7) for x in range(-96, 97, 24))
    + line("M10 73H246", "#f0c48f", 5)
    + line("M42 34H214", "#8fc7b0", 7)
    + box(16, 228, 224, 14, 4, "brassDark")
    + box(46, 86, 164, 144, 0, "daylight")
    + path("M46 86L90 102V214L46 230zM210 86L166 102V214L210 230z", "leather", stroke="#4d120a", stroke_width=3, stroke_linejoin="round")
    + path("M90 102L96 105V211L90 214zM166 102L160 105V211L166 214z", "#f0b878")
    + "".join(circle(x, y, 4.5, "brass") for y in (122, 142, 176, 196) for x in (60, 76, 180, 196))
    + "".join(circle_outline(x, 159, 8, "brass", 4.5) for x in (80, 176))
    + outline(44, 84, 168, 146, 2, "brass", 4)
)
painting = (
    standing(128, 228, 104)
    + group(box(18, 34, 220, 186, 6, "brass"), filter="soft")
    + outline(26, 42, 204, 170, 3, "#6b4415", 3)
    + box(36, 52, 184, 150, 0, "evening")
    + circle(172, 88, 18, "#ffefbd")
    + path("M36 202V138Q66 86 98 132Q122 70 156 128Q186 106 220 150V202z", "#4a7a92")
    + path("M36 202V170Q88 140 130 170Q176 144 220 178V202z", "#1d4a5e")
    + outline(36, 52, 184, 150, 0, "#3a1c0c", 3)
)
# An old key on a red cord with a tassel.
tassel = (
    line("M0 0Q34 -34 58 -8Q74 14 62 40", "#5a120a", 9)
    + line("M0 0Q34 -34 58 -8Q74 14 62 40", "#d2553a", 5)
    + path("M50 52H76L82 116Q63 122 46 116z", "leather", stroke="#5a120a", stroke_width=2)
    + line("M56 62L54 112M63 62V114M70 62L73 112", "#f0a070", 2, opacity=0.6)
    + box(48, 38, 30, 16, 6, "brass", stroke="#6b4415", stroke_width=2)
)
key = standing(118, 238, 84) + at(124, 62, tassel, 1.2) + at(
    118,
    134,
    group(
        "".join(circle(x, y, 14, "brass", stroke="#6b4415", stroke_width=4) for x, y in ((0, -120), (-51, -64), (51, -64)))
        + path("M-12 -14H12V70H28V60H48V78H40V90H48V108H28V98H12V116Q0 128 -12 116z", "brass", stroke="#6b4415", stroke_width=4, stroke_linejoin="round")
        + circle_outline(0, -64, 37, "#6b4415", 29)
        + circle_outline(0, -64, 37, "brass", 21),
        filter="soft",
    )
    + "".join(at(0, -64, line("M0 -26V-10", "#6b4415", 9) + line("M0 -26V-10", "#ecc474", 5), turn=a) for a in (0, 90, 180, 270))
    + circle(0, -64, 13, "accent", stroke="#ecc474", stroke_width=4)
    + circle_outline(0, -64, 44, "#fff8df", 2.5, opacity=0.7)
    + line("M-5 4V108", "#fff8df", 3, opacity=0.7)
    + "".join(box(-w, y, 2 * w, 11, 5, "brass", stroke="#6b4415", stroke_width=3) for w, y in ((22, -22), (17, -9), (17, 42))),
    1,
    34,
)
# What restores an account: the player's card and the key to it.
restored_account = at(0, -34, name_card) + at(62, 54, key, 0.76)
# Calligraphy on a wooden board, with the brush that wrote it and an inkstone.
define(
    boardWood=gradient("#c98a56", (0.4, "#96582f"), "#5b2d17", x2=1, y2=1),
    bamboo=gradient("#6b3416", (0.3, "#efbb7c"), (0.55, "#b56c34"), "#5a2810", x2=1, y2=0),
    inkedHair=gradient("#f4e2c2", (0.3, "#b08c66"), (0.58, "#33231c"), "#0e0908"),
    inkstone=gradient("#7a828e", (0.3, "#454b55"), "#1a1d23", x2=1, y2=1),
)
writing_brush = (
    box(-7, -212, 14, 146, 5, "bamboo")
    + line("M-6 -164H6M-6 -112H6", "#6b3416", 2)
    + box(-8, -218, 16, 12, 4, "brass")
    + path("M-9 -52C-17 -30 -8 -14 0 0C8 -14 17 -30 9 -52z", "inkedHair")
    + line("M-5 -50Q-9 -30 -3 -14M1 -50Q2 -32 1 -16M6 -50Q9 -34 5 -20", "#fff0d4", 1.1, opacity=0.4)
    + box(-10, -70, 20, 20, 3, "brass", stroke="#6b4415", stroke_width=1.2)
    + line("M-9 -64H9M-9 -56H9", "#6b4415", 1.4)
)
brush = (
    standing(120, 228, 108)
    + at(
        104,
        126,
        group(box(-94, -104, 188, 206, 9, "boardWood"), filter="soft")
        + line("M-88 -96Q-20 -88 88 -97M-90 -60Q-86 0 -89 70M-84 -70Q-80 10 -85 92M82 -86Q88 -20 84 60M88 -70Q85 0 90 84M-80 95Q0 90 86 96", "#4a210e", 1.6, opacity=0.5)
        + outline(-92.5, -102.5, 185, 203, 8, "#ffd9a2", 2, opacity=0.55)
        + box(-74, -84, 152, 174, 2, "#2a1006", filter="blur2", opacity=0.6)
        + box(-76, -88, 152, 174, 2, "page")
        + outline(-70, -82, 140, 162, 1, "#c9a668", 1.5)
        + text("清", -6, -10, 82, "#1d1613", BRUSH, 1.6)
        + text("風", -6, 68, 82, "#1d1613", BRUSH, 1.6)
        + box(-67, 56, 15, 15, 2.5, "accent")
        + line("M-63 60H-56M-59.5 60V67M-63 67H-56", "#ffe9d2", 1.6)
        + group(box(-80, -95, 160, 13, 4, "brass", stroke="#6b4415", stroke_width=1.2), filter="soft"),
        turn=-5,
    )
    + group(path("M156 186Q156 176 168 176H232Q244 176 245 186L250 222Q250 234 238 234H162Q150 234 151 222z", "inkstone"), filter="soft")
    + path("M164 190Q164 184 172 184H228Q236 184 237 190L240 212Q240 220 232 220H168Q160 220 161 212z", "#0c0e12")
    + path("M166 204Q200 190 238 204L240 212Q240 220 232 220H168Q160 220 161 212z", "#1e2a3a")
    + line("M172 208Q186 201 204 202", "#a9c2de", 3, opacity=0.75)
    + line("M157 184Q158 178 168 177.5H230", "#c6ceda", 2, opacity=0.8)
    + line("M158 186L236 30", "#2a1006", 11, opacity=0.38, filter="blur2")
    + at(155, 174, group(writing_brush, filter="soft"), 0.88, turn=27)
)

define(crownOnly='<clipPath><path d="M60 0H420V326H368Q240 376 112 326H60z"/></clipPath>')  # without its cushion
award = lambda drawing, x, y, size: at(x, y, drawing, size / 480)
stars = "".join(at(x, y, star(0, 0, r * 0.42, r, 5, "brass") + star(0, 0, r * 0.26, r * 0.62, 5, "#fff3c4"), turn=turn) for x, y, r, turn in ((58, 56, 24, -14), (128, 34, 30, 0), (198, 56, 24, 14)))
for name, body in {
    "ranking": award(hand_picture, 4, 18, 248) + award(group(crown_picture, clip_path="crownOnly"), 66, -9, 124),
    "tournament": award(cup, -8, -10, 272),
    "mode_season": group(stars, filter="soft") + award(crown_picture, 24, 50, 208),
    "news": newspaper,
    "book": book,
    "profile": name_card,
    "gear": gears,
    "leave": way_out,
    "finger": hand,
    "controls": controls,
    "table": small_table,
    "globe": globe,
    "chain": chain,
    "code_board": code_board,
    "restored_account": restored_account,
    "phone_table": phone_table,
    "gateway": gateway,
    "painting": painting,
    "key": key,
    "brush": brush,
}.items():
    choose(name, body)
