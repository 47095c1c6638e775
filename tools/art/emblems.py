"""Symbols and effects: money, rewards, medals, marks at the table, the focus pointer and sparks."""
from math import cos, pi, sin

from .drawing import define
from .kit import add, ui
from .style import *

define(
    silver=gradient("#ffffff", (0.35, "#c9ced6"), (0.55, "#98a0ad"), (0.8, "#d5dae2"), "#7b8492"),
    bronze=gradient("#f6cfa4", (0.35, "#c98a52"), (0.55, "#9a5f31"), (0.8, "#cf9560"), "#7a4722"),
    iron=gradient("#7d6a60", (0.4, "#54443d"), "#3a2d28"),
    glow=radial_gradient("#fff", (0.25, "#fff/.55"), (0.6, "#fff/.12"), "#fff/0"),
    beamMask='<mask><circle cx="128" cy="128" r="128" fill="url(#glow)"/></mask>',
)


def star(x, y, r, R, n, fill):
    """A star with n points, from the inner radius r to the outer radius R."""
    points = [
        (x + (R if i % 2 == 0 else r) * sin(pi * i / n), y - (R if i % 2 == 0 else r) * cos(pi * i / n))
        for i in range(2 * n)
    ]
    return path("M" + "L".join(f"{px:.2f} {py:.2f}" for px, py in points) + "z", fill)


# --- Money and rewards.
symbol = lambda name, foot=123: group(model(name, 3, 3, 122, foot - 3), filter="soft")
coin, lamp, scroll = map(symbol, ("money.coin_symbol", "lamps.tip", "money.hint_scroll"))
for name, body in {
    "coin": coin,
    "Gold": symbol("money.ingot", 100),
    "TipsA": lamp,
    "TipsB": scroll,
    "treasure": symbol("goods.chest"),
    "mj_vip": symbol("awards.bare_crown"),
    "Exp": symbol("goals.level_star"),
    "mj_type01": symbol("calligraphy.korvane"),
}.items():
    add(name, 128, 128, body)
for name, other in {
    "Coin": "coin",
    "Advice01": "TipsA",
    "Advice02": "TipsB",
    "tipsA": "TipsA",
    "tipsB": "TipsB",
}.items():
    ui.alias(name, other)


# --- Medals for the place in a ranking, with space for a number. rank4 is for all places after the third, and for players without a
# place. rank_long has space for four digits.
for name, width in {"rank1": 96, "rank2": 96, "rank3": 96, "rank4": 96, "rank_long": 140}.items():
    add(name, width, 96, group(model(f"ranks.{name}", 7, 5, width - 14, 83), filter="soft"))

# --- The body of a flat tile. Its face, 120 x 160, is placed on it at 6, 5.
for name, back in ("tile", "#17724f"), ("tile_yellow", "#c08a22"):
    add(
        name,
        132,
        188,
        box(5, 14, 122, 172, 14, "#000", filter="blur2", opacity=0.6)
        + box(2, 18, 128, 168, 14, back)
        + box(2, 12, 128, 165, 14, "#cdb484")
        + box(2, 2, 128, 166, 14, "#fffdf6")
        + outline(3.5, 3.5, 125, 163, 12.5, "#b89a66", 3),  # otherwise, the tile could not be told from the paper below it
    )

# --- Marks at the table: a discard that makes the hand ready, and a player who cannot win at the moment.
add(
    "tenpai_arrow",
    56,
    56,
    path(
        "M28 50L8 22H19V6H37V22H48z", "gold", stroke="#2a1208", stroke_width=3, stroke_linejoin="round", filter="lift"
    ),
)
add(
    "tenpai_mark",
    32,
    32,
    circle(16, 16, 12, "#fff", stroke="#1c0a05", stroke_width=3) + circle(16, 16, 5, "#000", opacity=0.25),
)
add(
    "watering",
    72,
    72,
    path("M36 6Q62 40 58 50A23 22 0 0 1 14 50Q10 40 36 6z", "#3d9bd0", stroke="#e9f6ff", stroke_width=3, filter="lift")
    + line("M24 46Q24 58 36 60", "#fff", 5, opacity=0.8),
)

# --- The collection's frames and rarities.
for i, metal in enumerate(["iron", "bronze", "silver", "gold", "jade"]):
    frame = outline(6, 6, 148, 188, 14, metal, 9) + outline(11.5, 11.5, 137, 177, 9, "#fff", 1.2, opacity=0.4)
    add(f"frame_{i}", 80, 100, frame, 14, "0 0 160 200")
    add(
        f"frame_{i}_sp",
        80,
        100,
        frame + "".join(star(x, y, 6, 15, 5, "#fff3cf") for x in (18, 142) for y in (18, 182)),
        18,
        "0 0 160 200",
    )
for stars in range(1, 5):
    add(
        f"icon_rare_0{stars}",
        132,
        40,
        group(
            "".join(star(66 + (i - (stars - 1) / 2) * 32, 20, 7, 16, 5, "gold") for i in range(stars)), filter="lift"
        ),
    )

# --- The focus pointer. Its tip is at one sixth of its width and height.
add("cursor", 96, 96, group(model("glyphs.pointer", 0, 0, 96), filter="soft"))

# --- Light and sparks. They are white, so that a sprite's colour can tint them.
add("glow", 128, 128, circle(64, 64, 64, "glow"))
add(
    "spark",
    64,
    64,
    circle(32, 32, 30, "glow", opacity=0.6) + path("M32 2Q34 30 62 32Q34 34 32 62Q30 34 2 32Q30 30 32 2z", "#fff"),
)
add("star_spark", 64, 64, star(32, 32, 12, 30, 5, "#fff"))
add("gold_star", 64, 64, model("goals.goal_star", 1, 1, 62))  # has its own colour
add("ring", 128, 128, circle_outline(64, 64, 54, "#fff", 10, filter="blur2", opacity=0.8) + circle_outline(64, 64, 54, "#fff", 3))
add(
    "beams",
    256,
    256,
    group("".join(at(128, 128, path("M0 0L-9 -128H9z", "#fff"), turn=a) for a in range(0, 360, 24)), mask="beamMask"),
)
add("petal", 48, 48, path("M24 4Q42 20 24 44Q6 20 24 4z", "#ffb7a8") + line("M24 10Q27 26 24 40", "#e77f78", 1.5))
add("confetti", 32, 32, box(6, 8, 20, 16, 2, "#fff"))

# --- The loading animation, which rotates this sprite.
add(
    "loading",
    128,
    128,
    "".join(
        at(64, 64, box(-6, -58, 12, 22, 5, "gold", opacity=0.12 + 0.88 * (i / 11) ** 1.6), turn=i * 30)
        for i in range(12)
    ),
)
