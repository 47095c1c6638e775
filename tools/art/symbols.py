"""Pictures for the buttons of the menu, the settings and the friends' rooms. Each is 256 x 256 and has to be recognisable at a quarter of that
size."""
from .choices import choose
from .drawing import define
from .people import PLAYERS, portrait
from .style import *


def standing(x, y, w):
    """The shadow below something that stands at y."""
    return ellipse(x, y, w, w * 0.12, "#3a1c08", opacity=0.4, filter="blur6")


def object_picture(name, foot=244, shadow=100):
    """A 3D model that stands at y = `foot`, with a shadow of this half width."""
    return standing(128, foot - 4, shadow) + model(name, 6, 6, 244, foot - 6)


define(cardClip='<clipPath><rect x="36" y="76" width="88" height="100" rx="5"/></clipPath>')
account_card = standing(128, 226, 104) + at(
    128,
    138,
    at(-128, -128, model("devices.account_card", 6, 46, 244, 164) + group(at(12, 68, portrait(PLAYERS[5]), 0.7), clip_path="cardClip")),
    turn=-5,
)
key = object_picture("devices.key", shadow=70)
# What restores an account: the player's card and the key to it.
restored_account = at(0, -24, account_card) + model("devices.key", 104, 96, 150, 156)

season_stars = "".join(at(x, y, model("goals.goal_star", -r, -r, 2 * r), turn=turn) for x, y, r, turn in ((50, 62, 26, -16), (128, 34, 32, 0), (206, 62, 26, 16)))
for name, body in {
    "ranking": object_picture("cards.best_hand", 230, 110),
    "tournament": at(15, 18, object_picture("awards.trophy", shadow=74), 0.88),
    "mode_season": group(season_stars, filter="soft") + standing(128, 242, 90) + model("awards.crown", 28, 74, 200, 170),
    "news": object_picture("devices.megaphone", 236, 70),
    "book": object_picture("papers.rule_book", shadow=84),
    "profile": account_card,
    "gear": object_picture("signs.settings", 248, 60),
    "leave": object_picture("places.way_out"),
    "finger": group(model("trays.reveal", 6, 0, 228, 224), filter="trayShadow"),
    "controls": object_picture("signs.sliders", 236),
    "table": object_picture("places.table", 236, 110),
    "globe": object_picture("globe.globe", shadow=76),
    "chain": object_picture("devices.links", 220, 90),
    "two_phones": object_picture("devices.two_phones", 232, 104),
    "restored_account": restored_account,
    "phone_table": object_picture("devices.table_phone", 236, 110),
    "gateway": object_picture("places.gateway", 244, 92),
    "painting": object_picture("papers.picture_guide", 212, 112),
    "key": key,
}.items():
    choose(name, body)
