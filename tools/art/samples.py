"""Pictures of what players choose in the settings: tile faces, tile backs, tablecloths and fingers."""
from .drawing import Atlas, define
from .style import *

samples = Atlas("samples", width=4 * 464)


define(trayShadow=shadow(5, 12, 8, 0.6))


def sample(name, photograph, width, height):
    """A model that lies in a compartment of a tray."""
    samples.add(name, width, height, group(model(photograph, 12, 4, width - 24, height - 28), filter="trayShadow"))


for folder, photograph in {"type3Tile": "modern", "normalTile": "normal", "type4Tile": "dark", "numberTile": "numbered", "specialTile": "porcelain"}.items():
    sample(folder, f"trays.{photograph}_faces", 276, 355)
for name, colour in {"Green": "green", "Yellow": "yellow"}.items():
    sample(f"back{name}", f"trays.{colour}_backs", 424, 404)
for name, colour in {"Default": "green", "Special": "blue"}.items():
    sample(f"cloth{name}", f"trays.{colour}_table", 456, 400)

FINGERS = {
    "finger": "plain",
    "finger_red": "red_nails",
    "finger_jade": "jade_ring",
    "finger_gold": "ruby_ring",
    "finger_glove": "glove",
    "finger_lacquer": "nail_guard",
    "finger_ink": "painted",
    "finger_cat": "cat",
    "finger_henna": "henna",
}
for name, photograph in FINGERS.items():
    sample(name, f"hands.{photograph}", 176, 302)
    # At the table, each has its own atlas, because a player only uses one of them.
    Atlas(name, width=428).add(name, 420, 780, model(f"hands.{photograph}", 0, 0, 420, 780))

# --- The compartments of the tray, lined with velvet. The chosen one has a gold frame and more light.
define(
    nicheLining=radial_gradient("#3f6fae", (0.5, "#1d3b70"), "#0a1734", cy=0.45, r=0.72),
    nicheLight=radial_gradient("#a4ccff/.6", (0.6, "#5c94e0/.4"), "#3f6fae/.35", cy=0.45, r=0.7),
    nicheShade=gradient("#000818/.7", "#000818/0"),
)
samples.add(
    "niche",
    200,
    200,
    box(2, 4, 196, 196, 24, "#fff", opacity=0.8) + box(2, 1, 196, 196, 24, "#8a6a34") + box(5, 4, 190, 190, 21, "nicheLining") + box(5, 4, 190, 30, 21, "nicheShade"),
    40,
)
samples.add(
    "niche_chosen",
    200,
    200,
    box(6, 5, 188, 188, 20, "nicheLight") + outline(5, 4, 190, 190, 21, "#7a4a10", 12) + outline(5, 4, 190, 190, 21, "gold", 9) + outline(1.5, 0.5, 197, 197, 24, "#fff3c4", 1.5),
    40,
)
