"""Pictures for the news, the announcement and the page about tournaments: their headers, the button for the next page, and a picture for each
part. The headers are 1428 x 280. Their title is on the dark left half."""
from .awards import cup
from .choices import friends, gift, podium, to_do
from .drawing import Single, define
from .emblems import coin, lamp
from .house import house
from .scenes import lantern
from .style import *
from .symbols import key

W, H = 1428, 280
define(
    titleShade=gradient("#140705/.92", (0.42, "#140705/.78"), (0.66, "#140705/.1"), "#140705/0", x2=1, y2=0),
)


def header(name, picture, high=H):
    """A header. If it is lower than usual, the upper edge of the picture is cut off."""
    define(**{f"printed{high}": f'<clipPath><rect x="4" y="2" width="{W - 8}" height="{high - 10}" rx="16"/></clipPath>'})
    Single(
        f"Picture/{name}.png",
        W,
        high,
        box(6, 8, W - 12, high - 14, 16, "#5a3a1c", filter="blur2", opacity=0.6)
        + group(at(0, high - H, picture) + box(0, 0, W, high, 0, "titleShade"), clip_path=f"printed{high}")
        + outline(6, 4, W - 12, high - 14, 15, "gold", 5)
        + outline(14, 12, W - 28, high - 30, 9, "#f3dc9e", 1.4, opacity=0.5),
    )


def standing(name, x, width, height):
    """A model on the table, with its shadow. `x` is its middle."""
    return ellipse(x, 262, width * 0.52, 12, "#000", filter="blur6", opacity=0.7) + model(name, x - width / 2, 266 - height, width, height)


room = at(-2, -338, house("menu"), 0.79)
header("News", room + standing("press.newspaper", 1066, 210, 232) + standing("cards.dragons", 1270, 232, 200))
header("Welcome", room + "".join(at(x, y, lantern, size) for x, y, size in ((830, -116, 0.7), (1194, -104, 0.7))), 232)
header("Contest", room + circle(1080, 130, 240, "pool") + standing("awards.trophy", 1080, 280, 250))


W = 680
Single(
    "Picture/Link.png",
    W,
    92,
    box(6, 10, W - 12, 78, 16, "#5a3a1c", filter="blur2", opacity=0.6) + box(4, 4, W - 8, 80, 16, "accent") + outline(6, 6, W - 12, 76, 14, "gold", 4) + box(12, 11, W - 24, 30, 10, "gloss"),
)

# --- The pictures beside the parts of a page. The drawings are 256 x 256.
for name, drawing in {
    "Cup": at(0, 0, cup, 256 / 480),
    "Gift": gift,
    "List": to_do,
    "Lantern": at(-2, -2, lamp, 2.05),
    "Friends": friends,
    "Podium": podium,
    "Coin": at(0, 0, coin, 2),
    "Key": key,
}.items():
    Single(f"Picture/Page{name}.png", 144, 144, at(0, 0, drawing, 144 / 256))
