"""The tea house in the evening: a moon gate with a lake behind it, paper screens between red pillars, and a table in front. All
pictures of the room are composed of these parts."""
import random
from math import cos, exp, pi, sin

from .drawing import define
from .style import *

WIDE, HIGH = 2560, 1440  # covers the widest and the tallest screens; others show less on both sides
GATE = 410  # the radius of the opening

unstitched = lambda noise: noise.replace(' stitchTiles="stitch"', "")  # long fibres would show a seam
define(
    wall=gradient("#1a0c08", (0.3, "#3a1e13"), (0.62, "#2b150d"), "#160a07"),
    plaster=gradient("#7c4628/.9", (0.2, "#5a3019/.9"), (0.5, "#3a1d10/.9"), (0.8, "#5a3019/.9"), "#7c4628/.9", x2=1, y2=0),
    screen=radial_gradient("#ffe0a0", (0.22, "#f2b765"), (0.55, "#b4713a"), "#5a2f19", cx=0.5, cy=0.42, r=0.72),
    pillar=gradient("#1d0806", (0.16, "#5f1d12"), (0.34, "#c04a2c"), (0.42, "#d8694a"), (0.52, "#a2371f"), (0.8, "#4d150c"), "#170605", x2=1, y2=0),
    night=gradient("#0a1230", (0.26, "#152a58"), (0.48, "#2b5a80"), (0.62, "#6f9aa0"), (0.7, "#e9b784"), (0.76, "#f6cf98"), "#f6cf98"),
    lake=gradient("#f6c58c", (0.05, "#b08f86"), (0.17, "#3f7590"), (0.42, "#174463"), "#0a1f38"),
    moon=radial_gradient("#fffbe6", (0.45, "#ffe9ae"), (0.8, "#ffcf7c"), "#f3ab55", cx=0.42, cy=0.36, r=0.68),
    moonGlow=radial_gradient("#ffdc8f/.7", (0.2, "#ffc878/.4"), (0.5, "#c98ab0/.16"), "#7f7fd8/0"),
    haze=gradient("#f7d9ae/0", (0.5, "#f3d3ae/.5"), "#f7d9ae/0"),
    rim=gradient("#a86a42", (0.08, "#7a4a2f"), (0.5, "#54301f"), (0.9, "#351b11"), "#1c0d09"),
    ring=gradient("#8f4e30", (0.3, "#5f2f1d"), (0.7, "#43200f"), "#6e3a22"),
    reveal=gradient("#05060c", (0.5, "#152536"), (0.85, "#7fa9b5"), "#cfe0d4"),
    lamplight=gradient("#ffd59a/.85", (0.16, "#ffb56a/.25"), (0.34, "#ffb56a/0"), (0.66, "#ffb56a/0"), (0.84, "#ffb56a/.25"), "#ffd59a/.85", x2=1, y2=0),
    pool=radial_gradient("#ffd890/.42", (0.3, "#ffbe6c/.2"), (0.65, "#ffae55/.07"), "#ffae55/0"),
    feltLight=radial_gradient("#f4efb0/.42", (0.3, "#c4e0a0/.28"), (0.65, "#6fc795/.12"), "#6fc795/0"),
    feltFar=gradient("#0a3327", (0.2, "#15543f"), (0.7, "#1f7458"), "#1a664d"),
    grain=unstitched(noise(".0025 .09", "#080300", 2.2, 0.9, octaves=4, seed=5)),
    grainUp=unstitched(noise(".11 .003", "#080300", 2.2, 0.95, octaves=4, seed=8)),
    nap=noise(".8 .5", "#ffffff", 0.8, 0.35, octaves=2, seed=2),
    moonGate=f'<clipPath><circle r="{GATE}"/></clipPath>',
    edges=radial_gradient((0.5, "#050101/0"), (0.8, "#050101/.42"), "#050101/.82", r=0.72),
    blurWater='<filter x="-5%" y="-5%" width="110%" height="110%"><feGaussianBlur stdDeviation="7 1.6"/></filter>',
)


def ridge(seed, base, height, near, mist, steep=1.0):
    """A row of steep hills whose feet vanish in the mist. base: where they stand."""
    rng = random.Random(seed)
    hills = [(x + rng.uniform(-38, 38), rng.uniform(0.35, 1) * height, rng.uniform(52, 96) * steep) for x in range(-480, 500, int(92 * steep))]
    points = []
    for x in range(-470, 471, 6):
        top = max(h * exp(-abs((x - c) / w) ** 2.6) for c, h, w in hills)
        points.append(f"{x} {base - top - 3 * rng.random() - 0.07 * height:.1f}")
    name = f"hills{seed}"
    define(**{name: gradient(near, (0.35, near), mist)})
    return path(f"M-470 {base + 12}L{'L'.join(points)}L470 {base + 12}z", name)


def pagoda(x, y, size, colour="#0b2233"):
    """A tower on the shore, with light in its windows."""
    body = ""
    for i in range(4):
        w, top = 30 - 5 * i, -22 - 27 * i
        body += path(f"M{-w - 13} {top + 3}Q{-w} {top} {-w + 5} {top - 10}H{w - 5}Q{w} {top} {w + 13} {top + 3}Q{w} {top + 7} 0 {top + 6}Q{-w} {top + 7} {-w - 13} {top + 3}z", colour)
        body += box(-w + 6, top + 4, 2 * w - 12, 19, 0, colour) + "".join(box(wx - 2.6, top + 9, 5.2, 9, 1, "#ffd27a") for wx in (-w * 0.42, 0, w * 0.42))
    return at(x, y, circle(0, -50, 70, "pool", opacity=0.5) + body + path("M-2 -112L0 -142L2 -112z", colour) + path("M-86 6Q-50 -6 0 -4T92 6z", colour), size)


def blossom_branch(seed, length, turn):
    """A branch that grows from 0, 0 in the direction `turn`, with twigs and blossoms."""
    rng = random.Random(seed)
    wood, flowers = [], []

    def grow(x, y, angle, steps, thick):
        for step in range(steps):
            angle += rng.uniform(-0.34, 0.3)
            ex, ey = x + length * sin(angle), y - length * cos(angle)
            wood.append((thick, f"M{x:.0f} {y:.0f}L{ex:.0f} {ey:.0f}"))
            x, y, thick = ex, ey, thick * 0.84
            if steps > 2 and step:
                grow(x, y, angle + rng.choice((-1, 1)) * rng.uniform(0.6, 1), 2, thick * 0.6)
            if thick < 7:
                flowers.extend((x + rng.uniform(-9, 9), y + rng.uniform(-9, 9)) for _ in range(rng.choice((1, 1, 2))))

    grow(0, 0, turn * pi / 180, 7, 13)
    branches = "".join(line(d, "#160b0c", thick + 2.5) for thick, d in wood) + "".join(at(-0.6, -1.2, line(d, "#7a4a3a", thick * 0.55)) for thick, d in wood)

    def flower(x, y):
        size, pink = rng.uniform(5.5, 8.5), rng.choice(("#f7b9bd", "#fbd3cf", "#ee9aa6", "#ffe6df"))
        spin = rng.uniform(0, 72)
        petals = "".join(circle(x + size * sin((a + spin) * pi / 180), y - size * cos((a + spin) * pi / 180), size * 0.72, pink) for a in range(0, 360, 72))
        return petals + circle(x, y, size * 0.36, "#d9596c")

    return branches + "".join(flower(round(x, 1), round(y, 1)) for x, y in flowers)


def landscape(moon, land, tall):
    """The view through the gate, with the lake's far shore `land` above its usual place. moon: x, y and radius; tall: the height of the
    hills."""
    rng = random.Random(2647)
    shore = 96 - land
    mx, my, mr = moon
    craters = (-0.3, -0.2, 0.26), (0.25, 0.3, 0.2), (0.34, -0.3, 0.12), (-0.2, 0.42, 0.14)
    stars = "".join(
        circle(rng.randrange(-430, 430), rng.randrange(-430, -60), 0.7 + 1.5 * rng.random() ** 2, "#fff", opacity=0.25 + 0.7 * rng.random())
        for _ in range(130)
    )
    hills = (
        ridge(4, shore, 250 * tall, "#7b9fb0", "#e8c7a2")
        + box(-470, shore - 120, 940, 120, 0, "haze", opacity=0.7)
        + ridge(11, shore, 200 * tall, "#4a7a92", "#c9b39d", 1.1)
        + box(-470, shore - 80, 940, 90, 0, "haze", opacity=0.6)
        + ridge(23, shore, 118 * tall, "#26536c", "#7f9496", 1.3)
    )
    tower = pagoda(300 if tall > 0.8 else 352, shore + 2, 0.72 if tall > 0.8 else 0.5)
    glitter = ""
    for i in range(74):
        t = i / 74
        w = 8 + 60 * t * rng.random() + 10 * rng.random()
        glitter += ellipse(mx + rng.uniform(-1, 1) * (12 + 58 * t), shore + 10 + 330 * t, w, 1 + 2.2 * t, "#fff0c4", opacity=0.75 - 0.45 * t)
    ripples = "".join(
        ellipse(rng.uniform(-440, 440), shore + 16 + 330 * rng.random(), 20 + 60 * rng.random(), 1.1, "#e9f3ee", opacity=0.05 + 0.16 * rng.random()) for _ in range(90)
    )
    sky = at(0, -land, box(-470, -470 + land, 940, 960, 0, "night"))
    return (
        sky
        + stars
        + circle(mx, my, mr * 3.4 + 120, "moonGlow")
        + circle(mx, my, mr, "moon")
        + "".join(circle(mx + mr * x, my + mr * y, mr * r, "#d98f45", opacity=0.2) for x, y, r in craters)
        + hills
        + tower
        + box(-470, shore, 940, 480, 0, "lake")
        + group(at(0, 2 * shore, hills + tower, flip=(1, -1)), filter="blurWater", opacity=0.34)
        + ripples
        + group(glitter, filter="blur2")
        + box(-470, shore - 8, 940, 26, 0, "haze", opacity=0.8)
    )


def fret(radius, count, size):
    """A meander around the gate."""
    step = f"M{-size} {size * .6}V{-size * .6}H{size * .62}V{size * .3}H{-size * .25}V{-size * .08}"
    return "".join(at(0, 0, at(0, -radius, line(step, "#e9bf74", 2.6)), turn=360 * i / count) for i in range(count))


def gate(land, moon, tall):
    """The round gate with its view of the lake, centred on 0, 0."""
    branches = at(-404, -150, blossom_branch(5, 36, 52)) + at(410, -120, blossom_branch(12, 30, -42))
    return (
        group(landscape(moon, land, tall) + branches + circle_outline(0, 0, GATE - 4, "#04060f", 34, opacity=0.5, filter="blur14"), clip_path="moonGate")
        + circle_outline(0, 0, GATE + 28, "#000", 84, opacity=0.6, filter="blur14")
        + circle_outline(0, 0, GATE - 4, "reveal", 16)
        + circle_outline(0, 0, GATE + 28, "ring", 50)
        + circle_outline(0, 0, GATE + 28, "#1d0c06", 30, opacity=0.55)
        + fret(GATE + 28, 96, 11)
        + "".join(circle_outline(0, 0, r, tone, w) for r, tone, w in ((GATE + 4, "#1a0a05", 3), (GATE + 8, "gold", 5), (GATE + 48, "gold", 4), (GATE + 53, "#1a0a05", 4)))
        + circle_outline(0, 0, GATE + 28, "lamplight", 50, opacity=0.5)
    )


def lattice(x, y, w, h, seed):
    """A paper screen with light and the shadow of bamboo behind it."""
    rng = random.Random(seed)
    leaves = ""
    for stem in range(2):
        sx = x + w * (0.28 + 0.42 * stem) + rng.uniform(-12, 12)
        leaves += line(f"M{sx} {y + h}Q{sx + 14} {y + h * .5} {sx - 10} {y}", "#4b2410", 7)
        for _ in range(13):
            leaves += at(sx + rng.uniform(-6, 6), y + h * rng.uniform(0.05, 0.85), path("M0 0Q26 -15 100 0Q26 13 0 0z", "#4b2410"), rng.uniform(0.6, 1.05), rng.choice((22, 40, 62, 118, 140, 158)) + rng.uniform(-9, 9))
    define(**{f"pane{seed}": f'<clipPath><rect x="{x}" y="{y}" width="{w}" height="{h}"/></clipPath>'})
    bars, light = "", ""
    columns, rows = 4, round(h / 76)
    for i in range(1, columns):
        bars += f"M{x + i * w / columns:.0f} {y}v{h}"
    for i in range(1, rows):
        bars += f"M{x} {y + i * h / rows:.0f}h{w}"
    cw, ch = w / columns, h / rows
    for i in range(columns):
        for j in range(rows):
            if (i + j) % 2 == 0:
                bars += f"M{x + (i + .3) * cw:.0f} {y + (j + .3) * ch:.0f}h{cw * .4:.0f}v{ch * .4:.0f}h{-cw * .4:.0f}z"
                bars += f"M{x + (i + .3) * cw:.0f} {y + (j + .5) * ch:.0f}h{-cw * .3:.0f}M{x + (i + .7) * cw:.0f} {y + (j + .5) * ch:.0f}h{cw * .3:.0f}"
    return (
        box(x, y, w, h, 0, "screen")
        + group(group(leaves, filter="blur6", opacity=0.42), clip_path=f"pane{seed}")
        + at(1.5, 2, line(bars, "#ffdc9c", 5, opacity=0.3))
        + line(bars, "#2b130a", 5)
        + outline(x - 9, y - 9, w + 18, h + 18, 3, "#4a2415", 20)
        + outline(x - 19, y - 19, w + 38, h + 38, 4, "#120705", 3)
        + outline(x - 17, y - 17, w + 34, h + 34, 3, "#c98a5a", 1.6, opacity=0.5)
        + outline(x, y, w, h, 0, "#120705", 3)
        + outline(x, y, w, h, 0, "#000", 26, opacity=0.35, filter="blur14")
    )


def wainscot(x, w, y=770, h=660):
    """The carved boards below a screen."""
    return (
        box(x - 18, y, w + 36, h, 4, "ring")
        + box(x - 18, y, w + 36, h, 4, "#000", filter="grain", opacity=0.5)
        + outline(x + 8, y + 26, w - 16, 190, 6, "#140806", 5, opacity=0.8)
        + outline(x + 10, y + 29, w - 16, 190, 6, "#d99a66", 1.6, opacity=0.4)
        + at(x + w / 2, y + 121, line("M0 -44L78 0L0 44L-78 0zM0 -24L42 0L0 24L-42 0z", GOLD, 4, opacity=0.4))
    )


LANTERNS = [(510, 470, 470), (2050, 470, 470), (150, 430, 320), (2410, 430, 320)]  # x, y and radius of the light around each lantern


def pillar(x):
    return (
        box(x - 44, 0, 88, HIGH, 0, "#000", opacity=0.55, filter="blur14")
        + box(x - 30, 0, 60, HIGH, 0, "pillar")
        + box(x - 30, 0, 60, HIGH, 0, "#000", filter="grainUp", opacity=0.35)
        + box(x - 36, 214, 72, 34, 3, "gold", opacity=0.75)
        + box(x - 36, 222, 72, 18, 0, "#7d1c12", opacity=0.85)
    )


def beam():
    """The painted beam below the ceiling, and the brackets on which it rests."""
    fretwork = "".join(line(f"M{x} 182V146H{x + 44}V174H{x + 18}V160", GOLD, 4, opacity=0.6) for x in range(8, WIDE, 64))
    return (
        box(0, 214, WIDE, 60, 0, "#000", opacity=0.6, filter="blur14")
        + box(0, 0, WIDE, 214, 0, "rim")
        + box(0, 0, WIDE, 214, 0, "#000", filter="grain", opacity=0.5)
        + box(0, 128, WIDE, 74, 0, "#5d1c12", opacity=0.9)
        + fretwork
        + "".join(box(0, y, WIDE, h, 0, "gold", opacity=o) for y, h, o in ((124, 4, 0.8), (202, 4, 0.8), (212, 2, 0.4)))
    )


def house(land=56, moon=(0, -270, 112), centre=660, tall=0.6):
    """The room behind the table."""
    panels = ((360, 300), (40, 200), (1900, 300), (2320, 200))
    return (
        box(0, 0, WIDE, HIGH, 0, "wall")
        + box(756, 200, 1048, 1240, 0, "plaster")
        + box(0, 0, WIDE, HIGH, 0, "#000", filter="grain", opacity=0.42)
        + "".join(lattice(x, 292, w, 446, i) + wainscot(x, w) for i, (x, w) in enumerate(panels))
        + beam()
        + "".join(map(pillar, (300, 756, 1804, 2260)))
        + at(1280, centre, gate(land, moon, tall))
        + "".join(circle(x, y, r, "pool") for x, y, r in LANTERNS)
    )


def table(y, things=""):
    """The table from its far edge at y to the bottom of the picture, with the light of the moon and the lanterns on it."""
    gleam = "".join(ellipse(x, y - 14, 230, 20, "#ffc27a", opacity=0.3, filter="blur14") for x in (510, 2050)) + ellipse(1280, y - 16, 420, 13, "#b9d3e6", opacity=0.28, filter="blur14")
    return (
        box(0, y - 74, WIDE, 60, 0, "#000", opacity=0.6, filter="blur14")
        + box(0, y, WIDE, HIGH - y, 0, "feltFar")
        + box(0, y, WIDE, HIGH - y, 0, "#000", filter="nap", opacity=0.12)
        + ellipse(1280, y + 250, 1250, 350, "feltLight")
        + "".join(ellipse(x, y + 110, 420, 100, "pool", opacity=0.28) for x in (510, 2050))
        + box(0, y - 42, WIDE, 54, 0, "rim")
        + box(0, y - 42, WIDE, 54, 0, "#000", filter="grain", opacity=0.55)
        + gleam
        + box(0, y - 42, WIDE, 3, 0, "#ffdcae", opacity=0.75)
        + box(0, y - 8, WIDE, 3, 0, "gold", opacity=0.55)
        + box(0, y + 12, WIDE, 22, 0, "#000", opacity=0.5, filter="blur6")
        + things
    )


vignette = box(0, 0, WIDE, HIGH, 0, "edges")
