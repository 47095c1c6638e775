"""The pictures behind and beside everything: the evening room, the logo, the modes' cards."""
import random

from .drawing import Atlas, Single, define
from .emblems import chest, coin, crown, lamp, scroll
from .style import *
from .tiles import solid

WIDE, HIGH = 2400, 1080  # the widest screens; narrower ones lose the same on both sides

define(
    wall=gradient("#1a0c09", (0.5, "#2f1711"), "#1c0e0a"),
    night=gradient("#0c2233", (0.45, "#17424e"), (0.75, "#3b6a62"), "#b8834d"),
    moon=halo("#fffbe8", (0.8, "#fbeec4"), "#f3dfa6"),
    moonGlow=halo("#fff3c8/.65", (0.35, "#ffe9b0/.22"), "#ffe9b0/0"),
    rim=gradient("#7a4a30", (0.12, "#5a3322"), (0.7, "#3a1f15"), "#1c0d09"),
    pool=halo("#ffdf9e/.5", (0.5, "#ffc878/.16"), "#ffc878/0"),
    feltFar=gradient("#0e3a2e", (0.25, "#17513f"), "#1f6a52"),
    steam=f'<filter filterUnits="userSpaceOnUse" x="0" y="0" width="{WIDE}" height="{HIGH}"><feGaussianBlur stdDeviation="12"/></filter>',
    grain=noise(".0025 .09", "#080300", 2.2, 0.9, octaves=4, seed=5),
    nap=noise(".8 .5", "#ffffff", 0.8, 0.35, octaves=2, seed=2),
    moonGate='<clipPath><circle cx="1200" cy="440" r="372"/></clipPath>',
    edges=halo((0.45, "#000/0"), "#000/.62", r=0.75),
)


def mountains(seed, y, height, colour):
    """A far ridge, higher towards its middle."""
    chance = random.Random(seed)
    points = [(x, y - height * (0.35 + 0.65 * chance.random())) for x in range(760, 1721, 80)]
    line = "".join(f"Q{x - 40} {(py + y) / 2 - height * .35:.0f} {x} {py:.0f}" for x, py in points)
    return path(f"M700 {y}{line}L1740 {y}V1000H700z", colour)


def bamboo_shadow(x, y, turn, colour="#0a1c1c"):
    chance = random.Random(x)
    leaves = "".join(
        at(
            0,
            -i * 46,
            path("M0 0Q22 -16 96 -8Q30 14 0 0z", colour),
            scale=0.8 + 0.5 * chance.random(),
            turn=side * (28 + 30 * chance.random()) + (180 if side < 0 else 0),
        )
        for i in range(1, 14)
        for side in (-1, 1)
    )
    return at(x, y, path("M-4 0L-2 -640H2L4 0z", colour) + leaves, turn=turn)


def lantern(x, y, scale):
    return (
        line(f"M{x} 0V{y}", "#120806", 4 * scale)
        + circle(x, y + 70 * scale, 330 * scale, "pool")
        + at(x - 64 * scale * 1.6, y, lamp, scale * 1.6)
    )


def window():
    return (
        group(
            box(800, 40, 800, 800, 0, "night")
            + circle(1330, 250, 260, "moonGlow")
            + circle(1330, 250, 62, "moon")
            + mountains(4, 700, 230, "#2c5a5c")
            + mountains(9, 760, 190, "#1d4448")
            + mountains(2, 840, 170, "#112c30")
            + bamboo_shadow(900, 860, 8)
            + bamboo_shadow(980, 880, 3)
            + bamboo_shadow(1540, 870, -9),
            clip_path="moonGate",
        )
        + hoop(1200, 440, 384, "rim", 42)
        + hoop(1200, 440, 362, GOLD, 2.5, opacity=0.8)
        + hoop(1200, 440, 407, GOLD, 2, opacity=0.45)
    )


def wall():
    panels = "".join(
        outline(x, 70, 250, 640, 6, GOLD, 1.5, opacity=0.22) + outline(x + 14, 84, 222, 612, 4, GOLD, 1, opacity=0.12)
        for x in (40, 330, 1820, 2110)
    )
    return box(0, 0, WIDE, HIGH, 0, "wall") + box(0, 0, WIDE, HIGH, 0, "#000", filter="grain", opacity=0.5) + panels


def table(y, things=""):
    return (
        box(0, y, WIDE, HIGH - y, 0, "feltFar")
        + box(0, y, WIDE, HIGH - y, 0, "#000", filter="nap", opacity=0.12)
        + ellipse(1200, y + 190, 1050, 230, "pool", opacity=0.75)
        + box(0, y - 34, WIDE, 44, 0, "rim")
        + box(0, y - 34, WIDE, 44, 0, "#000", filter="grain", opacity=0.6)
        + box(0, y - 34, WIDE, 2.5, 0, "#e2b583", opacity=0.55)
        + box(0, y + 10, WIDE, 16, 0, "#000", opacity=0.35, filter="blur6")
        + things
    )


def row(tiles, x, y, scale, step=246, turns=()):
    return "".join(
        at(
            x + i * step * scale,
            y,
            box(10, 40, 236, 330, 26, "#000", filter="blur14", opacity=0.6) + solid(number),
            scale,
            turns[i] if i < len(turns) else 0,
        )
        for i, number in enumerate(tiles)
    )


def cup(x, y):
    steam = "".join(
        line(f"M{x + dx} {y - 20}q{-26 * s} -50 0 -100t0 -100", "#fff", 14, opacity=0.16, filter="steam")
        for dx, s in ((-22, 1), (14, -1), (34, 1))
    )
    return (
        ellipse(x, y + 96, 130, 24, "#000", opacity=0.5, filter="blur6")
        + ellipse(x, y + 84, 112, 22, "#d8d2c0")
        + ellipse(x, y + 80, 100, 17, "#f7f3e6")
        + path(
            f"M{x - 76} {y}Q{x - 70} {y + 84} {x - 30} {y + 88}H{x + 30}Q{x + 70} {y + 84} {x + 76} {y}z", "porcelain"
        )
        + line(
            f"M{x - 66} {y + 34}q22 -18 44 0t44 0t44 0M{x - 58} {y + 50}q20 -14 40 0t40 0t38 0",
            "#2b62b8",
            4,
            opacity=0.8,
        )
        + ellipse(x, y, 76, 17, "#fff")
        + ellipse(x, y + 1, 67, 12.5, "#a8692c")
        + steam
    )


lanterns = lantern(520, 190, 1.35) + lantern(1880, 190, 1.35) + lantern(220, 90, 0.95) + lantern(2180, 90, 0.95)
vignette = box(0, 0, WIDE, HIGH, 0, "edges")
on_table = (
    row([31, 32, 33], 400, 872, 0.48, turns=(-6, -2, 3))
    + row([9, 18, 4], 1600, 878, 0.48, turns=(-3, 2, 7))
    + cup(2060, 860)
)

Single("Picture/Login.jpg", WIDE, HIGH, wall() + window() + lanterns + table(830, on_table) + vignette)
Single(
    "Picture/Menu.jpg",
    WIDE,
    HIGH,
    group(wall() + window() + lanterns + table(930), filter="blur6")
    + box(0, 0, WIDE, HIGH, 0, "#140907", opacity=0.42)
    + vignette,
)
Single(
    "Picture/Room.jpg",
    WIDE,
    HIGH,
    group(wall() + window() + lanterns, filter="blur14") + box(0, 0, WIDE, HIGH, 0, "#0c0605", opacity=0.55) + vignette,
)
Single("Picture/Logo.jpg", WIDE, HIGH, wall() + circle(1200, 520, 760, "pool", opacity=0.6) + vignette)


# --- The name.
def emblem(size):
    """Red dragon before a golden disc."""
    return at(
        0,
        0,
        circle(180, 180, 172, "#000", filter="blur6", opacity=0.5)
        + circle(180, 180, 168, "gold")
        + circle(180, 180, 157, "lacquer")
        + hoop(180, 180, 146, GOLD, 2)
        + at(86, 44, solid(31), 0.78),
        size / 360,
    )


Single(
    "Picture/Name.png",
    1040,
    500,
    at(365, 0, emblem(310))
    + group(text("KORVANE", 520, 412, 104, "gold", SERIF, 0, font_weight="bold", letter_spacing=16), filter="soft")
    + text("MAHJONG", 519, 474, 38, "#f0dcae", SERIF, 0, letter_spacing=22)
    + line("M130 461H300M740 461H910", GOLD, 2),
)
Single(
    "Picture/Icon.png",
    512,
    512,
    box(0, 0, 512, 512, 96, "feltFar")
    + circle(256, 256, 250, "pool")
    + at(132, 76, box(14, 50, 236, 330, 26, "#000", filter="blur14", opacity=0.6) + solid(31), 1.03),
)

# --- The remote control, for the page that explains it: arrows, the key in their middle, and the one that goes back.
Single(
    "Picture/Remote.png",
    360,
    800,
    box(26, 34, 308, 752, 64, "#000", filter="blur14", opacity=0.6)
    + box(20, 16, 320, 752, 64, "lacquerRaised")
    + outline(23, 19, 314, 746, 61, "gold", 5)
    + circle(180, 236, 126, "lacquerWell")
    + hoop(180, 236, 125, GOLD, 2.5)
    + "".join(at(180, 236, path("M0 -106L20 -78H-20z", "#fbe9b8"), turn=a) for a in (0, 90, 180, 270))
    + circle(180, 236, 58, "accent")
    + hoop(180, 236, 56, "#ffe2bd", 3)
    + text("OK", 180, 252, 44, "#fff", SANS, 1)
    + circle(100, 436, 38, "lacquerWell")
    + line("M112 420L92 436L112 452M94 436H120", "#fbe9b8", 6)
    + circle(260, 436, 38, "lacquerWell")
    + line("M244 424H276M244 436H276M244 448H276", "#fbe9b8", 5, opacity=0.45)
    + "".join(circle(x, y, 24, "lacquerWell", opacity=0.8) for y in (540, 606, 672) for x in (100, 180, 260)),
)

# --- Cards of the modes, 400 x 300.
define(cardShape='<clipPath><rect x="1" y="1" width="398" height="298" rx="23"/></clipPath>')
modes = Atlas("modes", width=5 * 408)


def card(name, light, dark, things):
    beams = "".join(at(200, 330, path("M0 0L-26 -460H26z", "#fff", opacity=0.05), turn=a) for a in range(-80, 81, 20))
    define(**{"card_" + name: halo(light, dark, cy=0.6, r=0.75)})
    modes.add(
        name,
        400,
        300,
        group(
            box(0, 0, 400, 300, 0, f"card_{name}")
            + beams
            + path("M0 262Q100 240 200 262T400 262V304H0z", "#000", opacity=0.22)
            + things,
            clip_path="cardShape",
        )
        + outline(2, 2, 396, 296, 22, "gold", 4)
        + outline(8, 8, 384, 284, 17, "#fff3cf", 1, opacity=0.45),
    )


def tiles(numbers, x, y, scale, turns):
    return row(numbers, x, y, scale, turns=turns)


card("mode_free", "#3f9a78", "#0f3d31", tiles([31, 32, 33], 58, 70, 0.39, (-7, 0, 7)))
card("mode_advance", "#c9713a", "#5a1f14", tiles([0, 8], 70, 70, 0.42, (-10, -2)) + at(210, 80, coin, 1.2))
card(
    "mode_season",
    "#5d86c9",
    "#182f5a",
    at(130, 60, crown, 1.1) + tiles([27, 28, 29, 30], 92, 190, 0.22, (-6, -2, 2, 6)),
)
card("mode_stage", "#8a7a6a", "#2c2420", at(120, 58, chest, 1.25))
card(
    "mode_friends",
    "#d29a45",
    "#6a3a14",
    "".join(at(x, y, solid(kind), 0.29) for kind, x, y in ((29, 165, 18), (30, 84, 90), (28, 246, 90), (27, 165, 162))),
)
card("mode_tournament", "#b5483a", "#3f1010", at(118, 44, crown, 1.3) + tiles([18, 9, 0], 110, 200, 0.24, (-5, 0, 5)))
card("mode_event", "#9a63b5", "#341a4a", at(128, 62, lamp, 1.15) + at(30, 40, lamp, 0.6) + at(290, 40, lamp, 0.6))
card("mode_replay", "#5f8a94", "#1a343a", at(120, 56, scroll, 1.25))
card("mode_quick", "#e0a23c", "#7a3a10", tiles([9], 150, 60, 0.45, (6,)))
