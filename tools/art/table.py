"""What lies on the table beside the faces: tile backs, the plates for winds and rounds, the cloth, claim labels."""
import random

from .drawing import Atlas, Single, define
from .style import *

# --- Backs: the colour of the tile's body with a pattern one only sees when looking closely.
for name, (light, body, dark) in {"Green": ("#3aa47b", "#1f8460", "#12644a"), "Yellow": ("#f3c65b", "#dda235", "#b57c1e")}.items():
    define(**{"back" + name: gradient(light, (.5, body), dark)})
    lattice = "".join(path(f"M{x - 20} {y}L{x} {y - 20}L{x + 20} {y}L{x} {y + 20}z", "none", f'stroke="{light}" stroke-width="1.600" opacity=".4"')
                      + circle(x, y, 2.5, light, 'opacity=".45"') for row, y in enumerate(range(0, 341, 20)) for x in range(row % 2 * 20, 261, 40))
    Single(f"BackFace/{name}.png", 240, 320, f'<rect width="240" height="320" fill="url(#back{name})"/>' + lattice
           + outline(14, 14, 212, 292, 14, light, 3, 'opacity=".6"'))


# --- Plates: lacquer with carved, gilded characters.
def plate(w, h, words):
    return (box(1, 1, w - 2, h - 2, 16, "url(#lacquer)") + outline(3, 3, w - 6, h - 6, 14, "url(#gold)", 5)
            + outline(11, 11, w - 22, h - 22, 9, "url(#goldLine)", 1.6) + words)


def gilded(word, x, y, size, font=BRUSH, more=""):
    return group(text(word, x, y, size, "url(#gold)", font, 0, more), 'filter="url(#soft)"')


WINDS, ENGLISH = "東南西北", ["East", "South", "West", "North"]
for i in range(4):
    Single(f"Wind{i}.png", 256, 256, plate(256, 256, gilded(WINDS[i], 128, 206, 218)))
    Single(f"ENG_Wind{i}.png", 256, 256, plate(256, 256, gilded(ENGLISH[i][0], 128, 196, 190, SERIF)))
for i in range(16):
    Single(f"TableRound{i}.png", 512, 256, plate(512, 256, gilded(f"{WINDS[i // 4]}{'一二三四'[i % 4]}局", 256, 180, 168)))
    Single(f"TableRound_E{i}.png", 512, 256, plate(512, 256, gilded(f"{ENGLISH[i // 4]} {i % 4 + 1}", 256, 168, 124, SERIF)))


# --- The cloth covers the whole table: felt with a lighter middle, a printed line and a quiet sign.
def felt(light, body, dark, seed):
    fibres = (f'<filter id="fibres{seed}" x="0" y="0" width="100%" height="100%"><feTurbulence type="fractalNoise" baseFrequency=".9 .35" numOctaves="3" seed="{seed}"/>'
              '<feColorMatrix values="0 0 0 0 1  0 0 0 0 1  0 0 0 0 1  .9 .9 0 0 -.78"/></filter>'
              f'<filter id="clouds{seed}" x="0" y="0" width="100%" height="100%"><feTurbulence type="fractalNoise" baseFrequency=".006" numOctaves="3" seed="{seed + 7}"/>'
              '<feColorMatrix values="0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  1.6 0 0 0 -.62"/></filter>')
    return (fibres + f'<radialGradient id="felt{seed}" r=".72"><stop stop-color="{light}"/><stop offset=".55" stop-color="{body}"/><stop offset="1" stop-color="{dark}"/></radialGradient>'
            + f'<rect width="2048" height="2048" fill="url(#felt{seed})"/><rect width="2048" height="2048" filter="url(#clouds{seed})" opacity=".08"/>'
            + f'<rect width="2048" height="2048" filter="url(#fibres{seed})" opacity=".16"/>')


def printed(line):
    corner = "M0 150V40Q0 0 40 0H150M24 150V62Q62 62 62 24H150M0 84Q84 84 84 0"
    return group("".join(f'<g transform="translate({x} {y}) scale({sx} {sy})">{path(corner)}</g>' for x, sx in ((330, 1), (1718, -1)) for y, sy in ((330, 1), (1718, -1)))
                 + path("M480 330H1568M480 1718H1568M330 480V1568M1718 480V1568"), f'fill="none" stroke="{line}" stroke-width="5" stroke-linecap="round" opacity=".5"')


Single("Table/Default.jpg", 2048, 2048, felt("#2b7a5f", "#1a5a46", "#0c3329", 3) + printed("#c9b06a"))
Single("Table/Special.jpg", 2048, 2048, felt("#35557f", "#213a5e", "#101f38", 11) + printed("#c9b06a"))


# --- Wood for the table's rim: it can be repeated in both directions.
Single("Table/Wood.jpg", 1024, 512, f'''<rect width="1024" height="512" fill="#5b3120"/>
    <filter id="years" color-interpolation-filters="sRGB" x="0" y="0" width="100%" height="100%"><feTurbulence type="fractalNoise" baseFrequency=".002 .018" numOctaves="6" seed="8" stitchTiles="stitch"/>
        <feColorMatrix values="0 0 0 0 .10  0 0 0 0 .04  0 0 0 0 .02  3.6 0 0 0 -1.25"/></filter>
    <filter id="pores" color-interpolation-filters="sRGB" x="0" y="0" width="100%" height="100%"><feTurbulence type="fractalNoise" baseFrequency=".02 .6" numOctaves="2" seed="4" stitchTiles="stitch"/>
        <feColorMatrix values="0 0 0 0 .95  0 0 0 0 .6  0 0 0 0 .35  1.8 0 0 0 -.95"/></filter>
    <g id="half"><rect width="512" height="512" filter="url(#years)" opacity=".5"/><rect width="512" height="512" filter="url(#pores)" opacity=".22"/></g>
    <use href="#half" transform="translate(1024) scale(-1 1)"/>''')


# --- Claim labels: a sweep of the brush behind a gilded word. Buttons to claim with: the same word on a bead. Each
# language has an atlas of its own, all with the same names.
def sweep(w, h, colour, seed=3):
    """Bristles that touch and leave the paper one after the other."""
    chance = random.Random(seed)
    bristles = []
    for i in range(44):
        t = i / 43 * 2 - 1
        reach = (1 - abs(t) ** 3) * .5 + .46
        start, end = w * (.5 - reach / 2 - chance.random() * .06), w * (.5 + reach / 2 + chance.random() ** 2 * .1 - .05)
        y = h / 2 + t * h * .46
        bristles.append(path(f"M{start:.0f} {y + 10:.0f}Q{w * .4:.0f} {y - 14 + chance.random() * 5:.0f} {end:.0f} {y - 4 + chance.random() * 6:.0f}", "none",
                             f'stroke-width="{h / 44 * (1.3 + chance.random()):.1f}" opacity="{.8 + .2 * chance.random():.2f}"'))
    return group("".join(bristles), f'stroke="{colour}" stroke-linecap="round"')


def heavy(words, x, y, width, most, font):
    """Gold with a dark edge that keeps it readable over anything, in the middle of x, y and no wider than it may be.
    Characters fill a square each, letters about half of one; "_" starts a second line."""
    lines = words.split("_")
    size = min(most / len(lines) ** .5, width / max(map(len, lines)) / (.82 if font == BRUSH else .58))
    done = ""
    for i, line in enumerate(lines):
        base = y + size * (.36 + (i - (len(lines) - 1) / 2) * .9)
        spacing = 'letter-spacing="%.0f"' % (-size * .14 if font == BRUSH else 0)
        done += (text(line, x, base, size, "#1c0a05", font, size * .12, spacing) + text(line, x, base, size, "url(#gold)", font, size * .012, spacing)
                 + text(line, x, base, size, "none", font, 0, 'stroke="#fff3cf" stroke-width="1.200" ' + spacing))
    return done


CALLS = {"Chi": "#1c7a58", "Pon": "#2560ad", "Kan": "#7442a0", "Reach": "#c87816", "Ron": "#bd2b1b", "Tsumo": "#bd2b1b", "Pass": "#5a4f49"}
for language, font, words in [("", BRUSH, "吃 碰 槓 聽 胡 自摸 過 流局"), ("_cn", BRUSH, "吃 碰 杠 听 胡 自摸 过 流局"),
                              ("_en", SERIF, "Chow Pung Kong Ready Win Self_draw Pass Draw"), ("_ja", BRUSH, "チー ポン カン リーチ ロン ツモ パス 流局")]:
    calls = Atlas("calls" + language, width=4 * 408)
    *claims, drawn = words.split()
    for (name, colour), word in zip(CALLS.items(), claims):
        if name != "Pass":
            calls.add("Action" + name, 400, 260, sweep(400, 220, colour) + heavy(word, 200, 114, 320, 190 if font == BRUSH else 140, font))
        define(**{f"bead{name}": halo(f"{colour}", (.62, colour), "#1a0c08", cy=.4, r=.62)})
        for state, ring, glow in (("", GOLD, 0), ("_focus", "#fff0bd", 1)):
            calls.add(f"Button{name}{state}", 168, 168, circle(84, 84, 76, "#ffd777" if glow else "#000", f'filter="url(#blur2)" opacity="{.9 if glow else .45}"') + circle(84, 84, 72, f"url(#bead{name})")
                      + circle(84, 84, 70, "none", f'stroke="{ring}" stroke-width="5"') + circle(84, 84, 63, "none", 'stroke="#fff" stroke-width="1.500" opacity=".3"')
                      + path("M36 52Q84 10 132 52Q84 36 36 52z", "#fff", 'opacity=".16"') + heavy(word, 84, 84, 112, 92 if font == BRUSH else 54, font))
    calls.add("DrawGame", 800, 300, sweep(800, 260, "#3a302c", 8) + heavy(drawn, 400, 128, 560, 200, font))
