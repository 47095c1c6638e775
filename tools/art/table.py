"""What lies on the table beside the faces: tile backs, the plates for winds and rounds, the cloth, claim labels."""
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


# --- Claim labels: a stroke of the brush behind a gilded word, in each language under the same names.
def label(word, size, splash, font):
    wide = 420
    stroke = path("M30 150Q60 66 190 62Q330 50 392 104Q420 150 372 196Q300 244 170 232Q56 226 30 150z", splash, 'opacity=".92"') + \
        path("M20 118Q70 60 150 56M270 240Q360 232 404 178M52 214Q90 236 130 240", "none", f'stroke="{splash}" stroke-width="9" stroke-linecap="round" opacity=".75"')
    return (group(stroke, 'filter="url(#blur2)"') + stroke
            + text(word, wide / 2, 150 + size * .36, size, "#220c06", font, size * .13, 'opacity=".9"') + text(word, wide / 2, 150 + size * .36, size, "url(#gold)", font, 0)
            + text(word, wide / 2, 150 + size * .36, size, "none", font, 0, 'stroke="#fff3cf" stroke-width="1.200"'))


CALLS = {"ActionChi": "#1d6b50", "ActionPon": "#23579a", "ActionKan": "#6a3f8e", "ActionReach": "#c77a1c", "ActionRon": "#b52a1c", "ActionTsumo": "#b52a1c", "DrawGame": "#4c4440"}
for atlas, font, words in [("calls", BRUSH, "吃 碰 槓 聽 胡 自摸 流局"), ("calls_cn", BRUSH, "吃 碰 杠 听 胡 自摸 流局"),
                           ("calls_en", SERIF, "Chow Pung Kong Ready Win Self-draw Draw"), ("calls_ja", BRUSH, "チー ポン カン リーチ ロン ツモ 流局")]:
    labels = Atlas(atlas, width=1024 + 272)
    for (name, splash), word in zip(CALLS.items(), words.split()):
        labels.add(name, 420, 300, label(word, {1: 210, 2: 168, 3: 130}.get(len(word)) if font == BRUSH else min(130, 700 / len(word)), splash, font))
