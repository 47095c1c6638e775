"""The pictures behind and beside everything: the evening room, the logo, the modes' cards."""
import random

from .drawing import Atlas, Single, define
from .emblems import chest, coin, crown, lamp, scroll
from .style import *
from .tiles import solid

WIDE, HIGH = 2400, 1080  # the widest screens; narrower ones lose the same on both sides

define(
    wall=gradient("#1a0c09", (.5, "#2f1711"), "#1c0e0a"),
    night=gradient("#0c2233", (.45, "#17424e"), (.75, "#3b6a62"), "#b8834d"),
    moon=halo("#fffbe8", (.8, "#fbeec4"), "#f3dfa6"),
    moonGlow=halo("#fff3c8/.65", (.35, "#ffe9b0/.22"), "#ffe9b0/0"),
    rim=gradient("#7a4a30", (.12, "#5a3322"), (.7, "#3a1f15"), "#1c0d09"),
    pool=halo("#ffdf9e/.5", (.5, "#ffc878/.16"), "#ffc878/0"),
    feltFar=gradient("#0e3a2e", (.25, "#17513f"), "#1f6a52"),
    steam=f'<filter filterUnits="userSpaceOnUse" x="0" y="0" width="{WIDE}" height="{HIGH}"><feGaussianBlur stdDeviation="12"/></filter>',
    grain='''<filter color-interpolation-filters="sRGB" x="0" y="0" width="100%" height="100%"><feTurbulence type="fractalNoise" baseFrequency=".0025 .09" numOctaves="4" seed="5"/>
        <feColorMatrix values="0 0 0 0 .03  0 0 0 0 .01  0 0 0 0 0  2.2 0 0 0 -.9"/></filter>''',
    nap='''<filter x="0" y="0" width="100%" height="100%"><feTurbulence type="fractalNoise" baseFrequency=".8 .5" numOctaves="2" seed="2"/>
        <feColorMatrix values="0 0 0 0 1  0 0 0 0 1  0 0 0 0 1  .8 0 0 0 -.35"/></filter>''',
)


def mountains(seed, y, height, colour):
    """A far ridge, higher towards its middle."""
    chance = random.Random(seed)
    points = [(x, y - height * (.35 + .65 * chance.random())) for x in range(760, 1721, 80)]
    line = "".join(f"Q{x - 40} {(py + y) / 2 - height * .35:.0f} {x} {py:.0f}" for x, py in points)
    return path(f"M700 {y}{line}L1740 {y}V1000H700z", colour)


def bamboo_shadow(x, y, turn, colour="#0a1c1c"):
    chance = random.Random(x)
    leaves = "".join(at(0, -i * 46, path("M0 0Q22 -16 96 -8Q30 14 0 0z", colour), scale=.8 + .5 * chance.random(), turn=side * (28 + 30 * chance.random()) + (180 if side < 0 else 0))
                     for i in range(1, 14) for side in (-1, 1))
    return at(x, y, path("M-4 0L-2 -640H2L4 0z", colour) + leaves, turn=turn)


def lantern(x, y, scale):
    return (path(f"M{x} 0V{y}", "none", f'stroke="#120806" stroke-width="{4 * scale:g}"') + circle(x, y + 70 * scale, 330 * scale, "url(#pool)")
            + at(x - 64 * scale * 1.6, y, lamp, scale * 1.6))


def window():
    return ('<clipPath id="moonGate"><circle cx="1200" cy="440" r="372"/></clipPath>'
            + group('<rect x="800" y="40" width="800" height="800" fill="url(#night)"/>' + circle(1330, 250, 260, "url(#moonGlow)") + circle(1330, 250, 62, "url(#moon)")
                    + mountains(4, 700, 230, "#2c5a5c") + mountains(9, 760, 190, "#1d4448") + mountains(2, 840, 170, "#112c30")
                    + bamboo_shadow(900, 860, 8) + bamboo_shadow(980, 880, 3) + bamboo_shadow(1540, 870, -9), 'clip-path="url(#moonGate)"')
            + circle(1200, 440, 384, "none", 'stroke="url(#rim)" stroke-width="42"') + circle(1200, 440, 362, "none", f'stroke="{GOLD}" stroke-width="2.500" opacity=".8"')
            + circle(1200, 440, 407, "none", f'stroke="{GOLD}" stroke-width="2" opacity=".45"'))


def wall():
    panels = "".join(outline(x, 70, 250, 640, 6, GOLD, 1.5, 'opacity=".22"') + outline(x + 14, 84, 222, 612, 4, GOLD, 1, 'opacity=".12"') for x in (40, 330, 1820, 2110))
    return (f'<rect width="{WIDE}" height="{HIGH}" fill="url(#wall)"/><rect width="{WIDE}" height="{HIGH}" filter="url(#grain)" opacity=".5"/>' + panels)


def table(y, things=""):
    return (f'<rect y="{y}" width="{WIDE}" height="{HIGH - y}" fill="url(#feltFar)"/>' + f'<rect y="{y}" width="{WIDE}" height="{HIGH - y}" filter="url(#nap)" opacity=".12"/>'
            + f'<ellipse cx="1200" cy="{y + 190}" rx="1050" ry="230" fill="url(#pool)" opacity=".75"/>'
            + f'<rect y="{y - 34}" width="{WIDE}" height="44" fill="url(#rim)"/><rect y="{y - 34}" width="{WIDE}" height="44" filter="url(#grain)" opacity=".6"/>'
            + f'<rect y="{y - 34}" width="{WIDE}" height="2.500" fill="#e2b583" opacity=".55"/><rect y="{y + 10}" width="{WIDE}" height="16" fill="#000" opacity=".35" filter="url(#blur6)"/>' + things)


def row(tiles, x, y, scale, step=246, turns=()):
    return "".join(at(x + i * step * scale, y, box(10, 40, 236, 330, 26, "#000", 'filter="url(#blur14)" opacity=".6"') + solid(number), scale, turns[i] if i < len(turns) else 0)
                   for i, number in enumerate(tiles))


def cup(x, y):
    steam = "".join(path(f"M{x + dx} {y - 20}q{-26 * s} -50 0 -100t0 -100", "none", 'stroke="#fff" stroke-width="14" stroke-linecap="round" opacity=".16" filter="url(#steam)"') for dx, s in ((-22, 1), (14, -1), (34, 1)))
    return (f'<ellipse cx="{x}" cy="{y + 96}" rx="130" ry="24" fill="#000" opacity=".5" filter="url(#blur6)"/><ellipse cx="{x}" cy="{y + 84}" rx="112" ry="22" fill="#d8d2c0"/><ellipse cx="{x}" cy="{y + 80}" rx="100" ry="17" fill="#f7f3e6"/>'
            + path(f"M{x - 76} {y}Q{x - 70} {y + 84} {x - 30} {y + 88}H{x + 30}Q{x + 70} {y + 84} {x + 76} {y}z", "url(#porcelain)")
            + path(f"M{x - 66} {y + 34}q22 -18 44 0t44 0t44 0M{x - 58} {y + 50}q20 -14 40 0t40 0t38 0", "none", 'stroke="#2b62b8" stroke-width="4" opacity=".8"')
            + f'<ellipse cx="{x}" cy="{y}" rx="76" ry="17" fill="#fff"/><ellipse cx="{x}" cy="{y + 1}" rx="67" ry="12.500" fill="#a8692c"/>' + steam)


lanterns = lantern(520, 190, 1.35) + lantern(1880, 190, 1.35) + lantern(220, 90, .95) + lantern(2180, 90, .95)
vignette = f'<radialGradient id="dark" r=".75"><stop offset=".45" stop-opacity="0"/><stop offset="1" stop-opacity=".62"/></radialGradient><rect width="{WIDE}" height="{HIGH}" fill="url(#dark)"/>'
on_table = row([31, 32, 33], 400, 872, .48, turns=(-6, -2, 3)) + row([9, 18, 4], 1600, 878, .48, turns=(-3, 2, 7)) + cup(2060, 860)

Single("Picture/Login.jpg", WIDE, HIGH, wall() + window() + lanterns + table(830, on_table) + vignette)
Single("Picture/Menu.jpg", WIDE, HIGH, group(wall() + window() + lanterns + table(930), 'filter="url(#blur6)"') + f'<rect width="{WIDE}" height="{HIGH}" fill="#140907" opacity=".42"/>' + vignette)
Single("Picture/Room.jpg", WIDE, HIGH, group(wall() + window() + lanterns, 'filter="url(#blur14)"') + f'<rect width="{WIDE}" height="{HIGH}" fill="#0c0605" opacity=".55"/>' + vignette)
Single("Picture/Logo.jpg", WIDE, HIGH, wall() + circle(1200, 520, 760, "url(#pool)", 'opacity=".6"') + vignette)


# --- The name.
def emblem(size):
    """Red dragon before a golden disc."""
    return at(0, 0, circle(180, 180, 172, "#000", 'filter="url(#blur6)" opacity=".5"') + circle(180, 180, 168, "url(#gold)") + circle(180, 180, 157, "url(#lacquer)")
              + circle(180, 180, 146, "none", f'stroke="{GOLD}" stroke-width="2"') + at(86, 44, solid(31), .78), size / 360)


Single("Picture/Name.png", 1040, 500, at(365, 0, emblem(310)) + group(text("KORVANE", 528, 412, 104, "url(#gold)", SERIF, 0, 'font-weight="bold" letter-spacing="16"'), 'filter="url(#soft)"')
       + text("MAHJONG", 531, 474, 38, "#f0dcae", SERIF, 0, 'letter-spacing="22"') + path("M130 461H330M710 461H910", "none", f'stroke="{GOLD}" stroke-width="2"'))
Single("Picture/Icon.png", 512, 512, f'<rect width="512" height="512" rx="96" fill="url(#feltFar)"/>' + circle(256, 256, 250, "url(#pool)") + at(132, 76, box(14, 50, 236, 330, 26, "#000", 'filter="url(#blur14)" opacity=".6"') + solid(31), 1.03))

# --- The remote control, for the page that explains it: arrows, the key in their middle, and the one that goes back.
Single("Picture/Remote.png", 360, 800, box(26, 34, 308, 752, 64, "#000", 'filter="url(#blur14)" opacity=".6"') + box(20, 16, 320, 752, 64, "url(#lacquerRaised)")
       + outline(23, 19, 314, 746, 61, "url(#gold)", 5) + circle(180, 236, 126, "url(#lacquerWell)") + circle(180, 236, 125, "none", f'stroke="{GOLD}" stroke-width="2.500"')
       + "".join(at(180, 236, path("M0 -106L20 -78H-20z", "#fbe9b8"), turn=a) for a in (0, 90, 180, 270))
       + circle(180, 236, 58, "url(#accent)") + circle(180, 236, 56, "none", 'stroke="#ffe2bd" stroke-width="3"') + text("OK", 180, 252, 44, "#fff", SANS, 1)
       + circle(100, 436, 38, "url(#lacquerWell)") + path("M112 420L92 436L112 452M94 436H120", "none", 'stroke="#fbe9b8" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"')
       + circle(260, 436, 38, "url(#lacquerWell)") + path("M244 424H276M244 436H276M244 448H276", "none", 'stroke="#fbe9b8" stroke-width="5" stroke-linecap="round" opacity=".45"')
       + "".join(circle(x, y, 24, "url(#lacquerWell)", 'opacity=".8"') for y in (540, 606, 672) for x in (100, 180, 260)))

# --- Cards of the modes, 400 x 300.
modes = Atlas("modes", width=5 * 408)


def card(name, light, dark, things):
    beams = "".join(at(200, 330, path("M0 0L-26 -460H26z", "#fff", 'opacity=".05"'), turn=a) for a in range(-80, 81, 20))
    define(**{"card_" + name: halo(light, dark, cy=.6, r=.75)})
    modes.add(name, 400, 300, f'<rect x="-4" y="-4" width="408" height="308" fill="url(#card_{name})"/>' + beams + things
              + path("M0 262Q100 240 200 262T400 262V304H0z", "#000", 'opacity=".22"'))


def tiles(numbers, x, y, scale, turns):
    return row(numbers, x, y, scale, turns=turns)


card("mode_free", "#3f9a78", "#0f3d31", tiles([31, 32, 33], 58, 70, .39, (-7, 0, 7)))
card("mode_advance", "#c9713a", "#5a1f14", tiles([0, 8], 70, 70, .42, (-10, -2)) + at(210, 80, coin, 1.2))
card("mode_season", "#5d86c9", "#182f5a", at(130, 60, crown, 1.1) + tiles([27, 28, 29, 30], 92, 190, .22, (-6, -2, 2, 6)))
card("mode_stage", "#8a7a6a", "#2c2420", at(120, 58, chest, 1.25))
card("mode_friends", "#d29a45", "#6a3a14", "".join(at(x, y, solid(kind), .29) for kind, x, y in ((29, 165, 18), (30, 84, 90), (28, 246, 90), (27, 165, 162))))
card("mode_tournament", "#b5483a", "#3f1010", at(118, 44, crown, 1.3) + tiles([18, 9, 0], 110, 200, .24, (-5, 0, 5)))
card("mode_event", "#9a63b5", "#341a4a", at(128, 62, lamp, 1.15) + at(30, 40, lamp, .6) + at(290, 40, lamp, .6))
card("mode_replay", "#5f8a94", "#1a343a", at(120, 56, scroll, 1.25))
card("mode_quick", "#e0a23c", "#7a3a10", tiles([9], 150, 60, .45, (6,)))
