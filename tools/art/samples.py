"""Pictures of what players choose in the settings: tile faces, tile backs, tablecloths and fingers."""
from .drawing import Atlas, define
from .style import *

samples = Atlas("samples", width=4 * 464)


define(trayShadow=shadow(5, 12, 8, 0.6))


def sample(name, photograph, width, height):
    """A model that lies in a compartment of a tray."""
    samples.add(name, width, height, group(model(photograph, 12, 4, width - 24, height - 28), filter="trayShadow"))


for folder, photograph in {"type3Tile": "modern", "normalTile": "normal", "type4Tile": "dark", "numberTile": "numbered", "specialTile": "porcelain"}.items():
    sample(folder, f"trays.{photograph}_faces", 262, 322)
for name, colour in {"Green": "green", "Yellow": "yellow"}.items():
    sample(f"back{name}", f"trays.{colour}_backs", 456, 354)
for name, colour in {"Default": "green", "Special": "blue"}.items():
    sample(f"cloth{name}", f"trays.{colour}_table", 444, 364)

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

# --- The compartments of the tray.
define(
    nicheLight=radial_gradient("#ffc08a/.26", (0.6, "#ffc08a/0"), "#180004/.2", cy=0.45, r=0.75),
    nicheShade=gradient("#180004/.6", "#180004/0"),
)
for name in ("niche", "chosen_niche"):
    inside = box(12, 12, 176, 176, 16, "nicheLight") + box(12, 12, 176, 24, 16, "nicheShade")
    samples.add(name, 200, 200, model(f"trays.{name}", 0, 0, 200) + inside, 40)
