"""Pictures for the news, the announcement and the page about tournaments: their headers, the button for the next page, and a picture for each
part. The headers are 1428 x 280. Their title is on the dark left half."""
from .awards import cup
from .choices import friends, gift, key, podium, to_do
from .drawing import Single, define
from .emblems import coin, lamp
from .house import house
from .scenes import lantern
from .style import *

W, H = 1428, 280
define(
    titleShade=gradient("#140705/.92", (0.42, "#140705/.78"), (0.66, "#140705/.1"), "#140705/0", x2=1, y2=0),
)


def header(name, picture, high=H, frame="press.header_frame"):
    """A header. If it is lower than usual, the upper edge of the picture is cut off."""
    define(**{f"printed{high}": f'<clipPath><rect x="4" y="2" width="{W - 8}" height="{high - 10}" rx="16"/></clipPath>'})
    Single(
        f"Picture/{name}.png",
        W,
        high,
        box(6, 8, W - 12, high - 14, 16, "#5a3a1c", filter="blur2", opacity=0.6)
        + group(at(0, high - H, picture) + box(0, 0, W, high, 0, "titleShade"), clip_path=f"printed{high}")
        + model(frame, 0, 0, W, high),
    )


def standing(name, x, width, height):
    """A model on the table, with its shadow. `x` is its middle."""
    return ellipse(x, 246, width * 0.52, 11, "#000", filter="blur6", opacity=0.7) + model(name, x - width / 2, 250 - height, width, height)


room = at(-2, -338, house("menu"), 0.79)
header("News", room + standing("press.newspaper", 1060, 200, 216) + standing("cards.dragons", 1268, 224, 196))
header("Welcome", room + "".join(at(x, y, lantern, size) for x, y, size in ((830, -116, 0.7), (1194, -104, 0.7))), 232, "press.low_header_frame")
header("Contest", room + circle(1080, 130, 240, "pool") + standing("awards.trophy", 1080, 280, 222))


W = 680
Single(
    "Picture/Link.png",
    W,
    92,
    box(8, 12, W - 16, 76, 18, "#000", filter="blur2", opacity=0.6)
    + box(6, 6, W - 12, 76, 18, "#120706")
    + box(11, 11, W - 22, 66, 13, "accent")
    + outline(12, 12, W - 24, 64, 12, "#1a0805", 1.6, opacity=0.7)
    + box(14, 13, W - 28, 32, 11, "gloss", opacity=0.5)
    + model("press.link_frame", 0, 0, W, 92),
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
