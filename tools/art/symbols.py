"""Painted pictures for the menu's buttons, the settings, the friends' rooms and the windows in which something is typed. Each is
256 x 256 and has to be recognisable at a quarter of that size."""
from math import cos, pi, sin

from .awards import crown_picture, cup, hand_picture
from .choices import choose, gift, small_tiles
from .drawing import define
from .emblems import star
from .people import FINGERS, MEN, WOMEN, portrait
from .style import *

define(
    brass=gradient("#fff3c0", (0.3, "#ecc474"), (0.6, "#b9822f"), "#7d5217", x2=1, y2=1),
    brassDark=gradient("#8a5a1e", "#d9a54c", x2=1, y2=1),
    leather=gradient("#d2553a", (0.5, "#a82e1d"), "#6d170d", x2=1, y2=1),
    page=gradient("#fffaf0", (0.8, "#f6e8c8"), "#d9bf8c", x2=1, y2=0),
    pageLeft=gradient("#f2e0ba", (0.25, "#fffaf0"), (0.85, "#f6e8c8"), "#cfb17c", x2=1, y2=0),
    evening=gradient("#132650", (0.6, "#3f7390"), "#f3c48c"),
    sea=radial_gradient("#8fd0e6", (0.5, "#3b86b4"), "#123c66", cx=0.36, cy=0.3, r=0.8),
    grass=radial_gradient("#c6dc8c", (0.6, "#5f9a52"), "#2b5a34", cx=0.3, cy=0.3, r=0.9),
    daylight=radial_gradient("#fff6d0", (0.5, "#ffd27a"), "#d98a35", r=0.8),
    glass=gradient("#2b3f52", (0.5, "#14212e"), "#0c141c", x2=1, y2=1),
    steel=gradient("#8d99a3", (0.2, "#4b5660"), (0.8, "#2a3238"), "#59656e", x2=1, y2=0),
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
way_out = (
    standing(128, 236, 96)
    + group(box(44, 18, 168, 218, 8, "lacquerBright"), filter="soft")
    + outline(46, 20, 164, 214, 7, "brass", 5)
    + box(62, 38, 132, 198, 0, "evening")
    + circle(160, 76, 17, "#ffefbd")
    + path("M62 236V170Q96 130 130 168Q160 140 194 176V236z", "#17465c")
    + group(path("M62 38L126 58V250L62 236z", "leather"), filter="soft")
    + path("M72 62L116 74V142L72 134zM72 152L116 160V224L72 216z", "none", stroke="#f0b878", stroke_width=4, opacity=0.8)
    + circle(112, 152, 7, "brass")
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
globe = (
    standing(122, 238, 70)
    + group(box(78, 222, 92, 15, 7, "brass") + box(114, 196, 16, 30, 3, "brass"), filter="soft")
    + line("M178 36A96 96 0 0 1 66 190", "#7d5217", 13)
    + line("M178 36A96 96 0 0 1 66 190", "#ecc474", 8)
    + group(circle(122, 110, 82, "sea"), filter="soft")
    + group(
        path("M50 66Q74 30 112 34Q124 48 104 60Q112 78 92 82Q88 104 70 102Q50 94 50 66zM96 116Q126 104 136 124Q130 156 112 176Q98 168 102 146Q88 132 96 116z", "grass")
        + path("M136 42Q180 36 206 74Q208 104 186 110Q178 128 164 114Q150 116 148 98Q132 94 140 76Q128 60 136 42zM168 140Q188 134 194 150Q184 168 168 160z", "grass"),
        clip_path="globeClip",
    )
    + ellipse(92, 70, 28, 18, "#fff", opacity=0.3, filter="blur6")
    + circle_outline(122, 110, 81, "#0d2c4c", 2.5, opacity=0.6)
)
link = lambda x, y: outline(x, y, 104, 66, 33, "#6b4415", 30) + outline(x, y, 104, 66, 33, "brass", 23) + outline(x + 4, y + 3, 96, 60, 30, "#fff8df", 3, opacity=0.6)
chain = at(128, 128, group(link(-110, -33) + link(6, -33) + box(-14, -13, 28, 26, 10, "brass", stroke="#6b4415", stroke_width=3.5), filter="soft"), turn=-35)
phone = (
    group(box(66, 10, 124, 236, 22, "steel"), filter="soft")
    + outline(69, 13, 118, 230, 19, "#c9d3da", 2.5, opacity=0.6)
    + box(76, 30, 104, 184, 6, "glass")
    + box(108, 19, 40, 5, 2, "#10161b")
    + circle(128, 229, 8, "#10161b")
)
# A phone with a code, and one on which an account arrives.
code_phone = phone + "".join(
    group(box(x, y, 40, 48, 8, "ivory"), filter="soft") + text(sign, x + 20, y + 37, 36, ink, SERIF, 0.6, font_weight="bold")
    for x, y, sign, ink in ((84, 46, "7", RED), (132, 46, "K", INK), (84, 104, "4", INK), (132, 104, "M", GREEN), (84, 162, "R", BLUE), (132, 162, "2", RED))
)
restored_phone = (
    phone
    + at(89, 46, group(at(-8, 0, portrait(WOMEN[4]), 0.45), clip_path="friendSmall") + circle_outline(39, 42, 40, "brass", 6))
    + line("M128 196V152M106 172L128 196L150 172", "#0a1a12", 21)
    + line("M128 196V152M106 172L128 196L150 172", "#8fdc9c", 13)
)
define(friendSmall='<clipPath><circle cx="39" cy="42" r="39"/></clipPath>')
# A phone that lies flat, with the table on its screen and a player at each side.
phone_table = at(
    128,
    128,
    ellipse(0, 54, 116, 14, "#3a1c08", opacity=0.4, filter="blur6")
    + group(box(-100, -60, 200, 120, 18, "steel"), filter="soft")
    + box(-84, -49, 168, 98, 6, "baize")
    + outline(-84, -49, 168, 98, 6, "#0a2c20", 3)
    + "".join(box(x, y, 15, 20, 3, "ivory", stroke="#b99a63", stroke_width=1.2) for x in range(-43, 40, 17) for y in (-44, 24))
    + "".join(
        at(x, y, at(-39, -42, group(at(-8, 0, portrait(person), 0.45), clip_path="friendSmall") + circle_outline(39, 42, 38, "brass", 7)), 0.78)
        for x, y, person in ((0, -86, MEN[0]), (0, 86, WOMEN[0]), (-92, 0, MEN[2]), (92, 0, WOMEN[3]))
    ),
)
gateway = (
    standing(128, 238, 106)
    + group(box(28, 62, 200, 174, 3, "lacquerBright") + path("M4 66Q26 58 36 34H220Q230 58 252 66L248 76H8z", "#2f5f52"), filter="soft")
    + line("M10 70H246", "#f0c48f", 4)
    + line("M44 40H212", "#8fc7b0", 5, opacity=0.8)
    + box(44, 84, 168, 152, 0, "daylight")
    + path("M44 84L94 98V250L44 236zM212 84L162 98V250L212 236z", "leather", stroke="#4d120a", stroke_width=3)
    + "".join(circle(x, y, 5, "brass") for y in (118, 142, 190, 214) for x in (58, 78, 178, 198))
    + "".join(circle_outline(x, 168, 10, "brass", 5) for x in (82, 174))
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
key = at(
    128,
    128,
    group(
        path("M-15 -8H15V88H58V108H40V100H30V120H15V128H-15z", "brass", stroke="#6b4415", stroke_width=4, stroke_linejoin="round")
        + circle_outline(0, -62, 42, "#6b4415", 28)
        + circle_outline(0, -62, 42, "brass", 21),
        filter="soft",
    )
    + circle_outline(0, -62, 47, "#fff8df", 3, opacity=0.7)
    + box(-20, -14, 40, 15, 6, "brass", stroke="#6b4415", stroke_width=3)
    + circle(0, -62, 15, "accent", stroke="#ffe2bd", stroke_width=4),
    turn=38,
)
# A brush that writes a name.
brush = (
    standing(112, 224, 92)
    + at(110, 142, group(box(-92, -72, 184, 148, 6, "page"), filter="soft") + outline(-84, -64, 168, 132, 4, "#c9a668", 3) + line("M-58 -22Q-40 -50 -28 -14Q-18 14 4 -22Q18 -46 30 -12M-58 34H30", "#2a1b17", 10), turn=-6)
    + at(170, 128, group(box(-9, -122, 18, 150, 8, "leather") + box(-11, 14, 22, 22, 4, "brass") + path("M-12 34H12Q16 62 0 92Q-16 62 -12 34z", "#2a1b17"), filter="soft"), turn=34)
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
    "code_phone": code_phone,
    "restored_phone": restored_phone,
    "phone_table": phone_table,
    "gateway": gateway,
    "painting": painting,
    "key": key,
    "brush": brush,
}.items():
    choose(name, body)
