"""The tea house in the evening: a moon gate with a lake behind it, paper screens between red pillars, and a table in front. All
pictures of the room are composed of these parts."""
from .drawing import define
from .style import *

WIDE, HIGH = 2560, 1440  # covers usual screens; the template tea_house extends it for wider and taller ones

define(
    pool=radial_gradient("#ffd890/.42", (0.3, "#ffbe6c/.2"), (0.65, "#ffae55/.07"), "#ffae55/0"),
    feltLight=radial_gradient("#fff0a0/.2", (0.3, "#b0e8a0/.12"), (0.65, "#6fd795/.05"), "#6fc795/0"),
    feltFar=gradient("#0a3327", (0.2, "#15543f"), (0.7, "#1f7458"), "#1a664d"),
    grain=noise(".0025 .09", "#080300", 2.2, 0.9, octaves=4, seed=5).replace(' stitchTiles="stitch"', ""),  # long fibres would show a seam
    eaves=gradient("#0a0402/.85", "#0a0402/.3"),
    edges=radial_gradient((0.5, "#050101/0"), (0.8, "#050101/.36"), "#050101/.8", r=0.72),
)
vignette = box(0, 0, WIDE, HIGH, 0, "edges")


def house(scene):
    """The room from the table of the login, or of the menu, where the camera looks further down and the moon is smaller."""
    up = {"login": 0, "menu": 134}[scene]
    lanterns = (490, 450, 470), (2070, 450, 470), (150, 420, 320), (2410, 420, 320)
    return (
        model(f"lake.{scene}", 800, 180 - up, 960)
        + model("house.room", 0, -up, WIDE, 1574)
        + box(0, -up, WIDE, 128, 0, "eaves")
        + "".join(circle(x, y, r, "pool", opacity=0.8) + circle(x, 128, 9, "gold") for x, y, r in lanterns)  # their light, and the knobs from which they hang
        + ellipse(1280, 1134 - up, 1250, 350, "feltLight")
    )
