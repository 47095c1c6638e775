"""Pictures for the news, the announcement and the page about tournaments: their headers, and the buttons for their links. The headers are
1428 x 280. Their title is on the dark left half."""
from .awards import cup
from .drawing import Single, define
from .house import house, table
from .paper import RULE
from .scenes import lantern
from .style import *
from .tiles import whole_tile

W, H = 1428, 280
define(
    printed=f'<clipPath><rect x="4" y="2" width="{W - 8}" height="{H - 10}" rx="16"/></clipPath>',
    titleShade=gradient("#140705/.92", (0.42, "#140705/.78"), (0.66, "#140705/.1"), "#140705/0", x2=1, y2=0),
)


def header(name, picture):
    Single(
        f"Picture/{name}.png",
        W,
        H,
        box(6, 8, W - 12, H - 14, 16, "#5a3a1c", filter="blur2", opacity=0.6)
        + group(picture + box(0, 0, W, H, 0, "titleShade"), clip_path="printed")
        + outline(6, 4, W - 12, H - 14, 15, "gold", 5)
        + outline(14, 12, W - 28, H - 30, 9, "#f3dc9e", 1.4, opacity=0.5),
    )


tile = lambda kind, x, y, size, turn: at(x, y, box(10, 40, 236, 330, 26, "#000", filter="blur14", opacity=0.6) + whole_tile(kind), size, turn)
room = at(-2, -338, house(116, (170, -198, 50), 600, 0.85) + table(750), 0.79)
header("News", room + tile(31, 1118, 128, 0.36, -9) + tile(32, 1212, 120, 0.36, 1) + tile(33, 1310, 128, 0.36, 10))
header("Welcome", room + "".join(at(x, y, lantern, size) for x, y, size in ((700, -178, 0.8), (1190, -156, 0.84))))
header("Contest", room + circle(1010, 130, 240, "pool") + at(866, -22, cup, 0.62))


def link(name, width, body, rim):
    Single(
        f"Picture/{name}.png",
        width,
        92,
        box(6, 10, width - 12, 78, 16, "#5a3a1c", filter="blur2", opacity=0.6) + box(4, 4, width - 8, 80, 16, body) + outline(6, 6, width - 12, 76, 14, rim, 4) + box(12, 11, width - 24, 30, 10, "gloss"),
    )


link("Link", 280, "lacquerRaised", "gold")
link("LinkHere", 280, "accent", "gold")
link("LinkOn", 1300, "accent", "gold")
