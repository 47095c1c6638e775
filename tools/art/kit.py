"""Sprites of the user interface: panels, buttons, lists and bars. They are dark lacquer with a thin gold line. Choices are ivory,
and the button that the player will probably press next has a bright accent colour."""
from .drawing import Atlas
from .style import *

ui = Atlas("ui")
add = ui.add


def frame_line(x, y, w, h, notch, stroke, width):
    """A rectangle with concave corners."""
    n = notch
    return line(
        f"M{x + n} {y}H{x + w - n}a{n} {n} 0 0 0 {n} {n}V{y + h - n}a{n} {n} 0 0 0 {-n} {n}"
        f"H{x + n}a{n} {n} 0 0 0 {-n} {-n}V{y + n}a{n} {n} 0 0 0 {n} {-n}z",
        stroke,
        width,
    )


# --- Panels: `panel` is the background of a window, `card` a raised area on it, `well` a sunken one, and `popup` floats above all.
def lacquer(w, h, r):
    """Lacquer with a raised gold rim and a thin gold line."""
    return (
        box(0, 0, w, h, r, "lacquer")
        + outline(3, 3, w - 6, h - 6, r - 3, "gold", 5)
        + outline(0.8, 0.8, w - 1.6, h - 1.6, r, "#1c0d06", 1.6)
        + outline(7, 7, w - 14, h - 14, r - 7, "#0f0605", 2.5, opacity=0.8)
        + frame_line(14, 14, w - 28, h - 28, 10, "goldLine", 1.6)
    )


add("panel", 160, 160, lacquer(160, 160, 20), 48)
add("popup", 200, 200, box(20, 26, 160, 160, 18, "#000", filter="blur6", opacity=0.6) + at(20, 16, lacquer(160, 160, 20)), 68)
add(
    "card",
    96,
    96,
    box(1, 1, 94, 94, 14, "lacquerRaised")
    + outline(3, 3, 90, 90, 12, "gold", 3.5)
    + outline(1, 1, 94, 94, 14, "#120807", 1.6)
    + outline(6, 6, 84, 84, 9, "#120807", 2, opacity=0.6),
    28,
)
add("card_focus", 96, 96, box(1, 1, 94, 94, 14, "lacquerBright") + outline(2.5, 2.5, 91, 91, 12.5, "gold", 4), 28)
add(
    "well",
    64,
    64,
    box(0, 0, 64, 64, 12, "lacquerWell")
    + outline(0.75, 0.75, 62.5, 62.5, 11.5, "#0b0504", 1.5)
    + line("M10 63.2H54", "#8a5a42", 1.2, opacity=0.6),
    20,
)
add("fill", 16, 16, box(-4, -4, 24, 24, 0, "#fff"), 4)
add("shadow", 96, 96, box(24, 24, 48, 48, 14, "#000", filter="blur6", opacity=0.8), 44)
add("line", 64, 6, box(-4, 2, 72, 2, 0, "#c99d55", opacity=0.75), 4)

# --- Buttons are 96 units high, with 8 more on each side for their shadow or glow. They are cushions of lacquer in a gold setting.
def button(body, rim, pressed=False, glow=None, r=20):
    down = 2 if pressed else 0
    around = (
        outline(6, 6, 164, 100, r + 2, glow, 6, filter="blur2", opacity=0.9)
        if glow
        else box(9, 14, 158, 94, r, "#000", filter="blur2", opacity=(0.3 if pressed else 0.6))
    )
    light = "" if pressed else box(16, 15, 144, 44, 13, "gloss", opacity=0.5) + line(f"M{12 + r} 16.5H{164 - r}", "#fff", 1.8, opacity=0.4)
    return (
        around
        + box(8, 8 + down, 160, 96 - down, r, "#120706")
        + box(13, 13 + down, 150, 86 - down, r - 4, body)
        + outline(14.5, 14.5 + down, 147, 83 - down, r - 5.5, "#1a0805", 1.6, opacity=0.7)
        + light
        + (model("fittings.setting", 0, 0, 176, 112) if rim == "gold" else outline(11, 11 + down, 154, 90 - down, r - 3, rim, 5))
    )


for name, (normal, bright, down) in {
    "button": ("lacquerRaised", "lacquerBright", "lacquerDown"),
    "accent": ("accent", "accentBright", "accentDown"),
}.items():
    for state, body in {
        "": button(normal, "gold"),
        "_focus": button(bright, "#fff0bd", glow="#ffd777"),
        "_pressed": button(down, "#b58a45", pressed=True),
        "_off": button("grey", "#7d7368"),
    }.items():
        add(name + state, 176, 112, body, (40, 40, 44, 44))


# A choice is a small tile with dark text: ivory or, if it is selected, gold.
def choice(body, rim, width=1.6, w=128, h=88):
    return (
        box(5, 7, w - 10, h - 10, 14, "#000", filter="blur2", opacity=0.45)
        + box(4, 4, w - 8, h - 10, 14, body)
        + outline(4.2 + width / 2, 4.2 + width / 2, w - 8.4 - width, h - 10.4 - width, 13, rim, width)
    )


unselected = choice("ivory", "#b99a63"), choice("#fffaf0", "#e2653f", 5)
selected = (
    choice("chosen", "#8a5f24", 3) + line("M22 10H106", "#fff", 2, opacity=0.8),
    choice("chosen", "#e2653f", 5),
)
for name, (normal, focus) in {"white": unselected, "choice_selected": selected}.items():
    add(name, 128, 88, normal, (32, 32, 32, 36))
    add(name + "_focus", 128, 88, focus, (32, 32, 32, 36))


def round_button(body, rim, glow=None, light=0.55):
    around = (
        circle_outline(56, 56, 47, glow, 7, filter="blur2") if glow else circle(56, 61, 46, "#000", filter="blur2", opacity=0.6)
    )
    return (
        around
        + circle(56, 56, 48, "#120706")
        + circle(56, 56, 43, body)
        + circle_outline(56, 56, 41, "#1a0805", 1.6, opacity=0.7)
        + ellipse(56, 36, 30, 18, "gloss", opacity=light)
        + (model("fittings.round_setting", 0, 0, 112) if rim == "gold" else circle_outline(56, 56, 44.5, rim, 5))
    )


add("round", 112, 112, round_button("lacquerRaised", "gold"))
add("round_focus", 112, 112, round_button("lacquerBright", "#fff0bd", "#ffd777"))
add("round_pressed", 112, 112, round_button("lacquerDown", "#b58a45", light=0))
add("round_off", 112, 112, round_button("grey", "#7d7368"))

# --- Rows.
add("row", 96, 96, box(0, 1, 96, 94, 10, "#5a3326", opacity=0.55) + line("M8 94.2H88", "#c99d55", 1.2, opacity=0.4), 16)
add("row_focus", 96, 96, box(0, 1, 96, 94, 10, "#7a4632", opacity=0.85) + outline(1.5, 2.5, 93, 91, 9, "gold", 3), 16)

# --- Check boxes, sliders, bars and text inputs.
add("tick_box", 64, 64, box(4, 4, 56, 56, 12, "lacquerWell") + outline(5, 5, 54, 54, 11, "goldLine", 2.2))
add("tick_box_focus", 64, 64, box(4, 4, 56, 56, 12, "lacquerBright") + outline(5, 5, 54, 54, 11, "#ffe9ae", 4))
add("tick", 64, 64, line("M16 33L28 45L50 18", "#ff9a63", 9, filter="lift"))
add("radio_box", 64, 64, circle(32, 32, 28, "lacquerWell") + circle_outline(32, 32, 27, "goldLine", 2.2))
add("radio_box_focus", 64, 64, circle(32, 32, 28, "lacquerBright") + circle_outline(32, 32, 27, "#ffe9ae", 4))
add("radio", 64, 64, circle(32, 32, 15, "accent", filter="lift"))
add(
    "slider_track",
    64,
    32,
    box(0, 6, 64, 20, 10, "lacquerWell") + outline(1, 7, 62, 18, 9, "#8a6a3c", 1.5),
    (14, 14, 12, 12),
)
add("slider_fill", 64, 32, box(3, 9, 58, 14, 7, "gold"), (14, 14, 12, 12))
add(
    "slider_thumb",
    72,
    72,
    circle(36, 39, 28, "#000", filter="blur2", opacity=0.5)
    + circle(36, 36, 29, "ivory")
    + circle_outline(36, 36, 28, "#a9823f", 2.5)
    + circle(36, 36, 11, "accent"),
)
add("scroll_track", 16, 64, box(2, 0, 12, 64, 6, "#0f0706", opacity=0.3), (0, 0, 8, 8))
add("scroll_bar", 16, 64, box(0, 0, 16, 64, 8, "#8a5a1a") + box(1.5, 1.5, 13, 61, 6.5, "#e9b548") + line("M5.5 7V57", "#fff0b4", 2.6), (0, 0, 10, 10))
for name, fill in {"bar_green": "jade", "bar_red": "accent", "bar_gold": "gold"}.items():
    add(name, 64, 32, box(0, 0, 64, 32, 12, fill) + box(4, 3, 56, 10, 5, "#fff", opacity=0.25), (14, 14, 14, 14))
add("bar_track", 64, 32, box(0, 0, 64, 32, 12, "lacquerWell") + outline(0.75, 0.75, 62.5, 30.5, 11.5, "#8a6a3c", 1.5), (14, 14, 14, 14))
add(
    "input",
    96,
    96,
    box(1, 1, 94, 94, 14, "#f3e8cf")
    + box(1, 1, 94, 8, 6, "#8b6b46", opacity=0.25)
    + outline(2, 2, 92, 92, 13, "#9d7a43", 2.2),
    24,
)
add("input_focus", 96, 96, box(1, 1, 94, 94, 14, "#fffaf0") + outline(2.5, 2.5, 91, 91, 12.5, "#e2653f", 4), 24)

# --- Marks.
add(
    "badge",
    56,
    56,
    circle(28, 30, 23, "#000", filter="blur2", opacity=0.4)
    + circle(28, 28, 23, "accent")
    + circle_outline(28, 28, 22, "#ffe2bd", 2.5),
    (27, 27, 27, 27),
)
add(
    "main_scene_redsign",
    48,
    48,
    circle(24, 25, 17, "#000", filter="blur2", opacity=0.4)
    + circle(24, 24, 16, "accent")
    + circle_outline(24, 24, 15.5, "#ffe2bd", 2.5)
    + box(22, 14, 4.5, 12, 2.2, "#fff")
    + circle(24.2, 31, 2.7, "#fff"),
)
