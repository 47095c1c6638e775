"""Pictures on ivory tiles: symbols of modes and variants, and the emotes that friends send each other. Each is 256 x 256."""
from .drawing import Atlas
from .paper import sealed_letter
from .people import friends
from .style import *

choices = Atlas("choices", width=7 * 264)


def choose(name, body):
    """Adds a picture. Those that only the buttons of the menu show are smaller, so that the atlas loads faster."""
    size = 128 if name in ("missions", "shop", "news", "book", "gear", "leave") else 256
    choices.add(name, size, size, body, box="0 0 256 256")


def standing(name, shadow=104, y=236):
    """A model that stands at this height, with its shadow."""
    return ellipse(128, y - 3, shadow, shadow * 0.12, "#000", filter="blur6", opacity=0.5) + model(name, 6, 6, 244, y - 6)


# --- The main menu and the game modes.
for name, body in {
    "replay": standing("cards.replay", y=206),
    "friends": friends,
    "event": standing("lamps.tip", 56, 250),
    "mode_free": standing("cards.dragons", 56, 232),
    "mode_advance": standing("cards.for_coins"),
}.items():
    choose(name, body)
for name, game in {
    "play": "play",
    "mj_type01": "korvane",
    "mj_type02": "canton",
    "mj_type03": "taiwan",
    "mj_type04": "sixteen",
    "mj_type05": "zung_jung",
}.items():
    choose(name, group(model(f"calligraphy.{game}", 10, 8, 236), filter="soft"))
choose("locked", model("signs.padlock", 6, 6, 244))

# --- Goods and missions.
gift = standing("goods.gift", 96, 240)
to_do = model("papers.missions", 6, 6, 244)
podium = model("ranks.podium", 6, 6, 244)
for name, body in {
    "hand1": standing("money.hint_scroll", 90, 244),
    "hand2": standing("cards.two_scrolls", 100, 236),
    "gift": gift,
    "mail": sealed_letter,
    "missions": to_do,
    "rankings": podium,
    "shop": standing("goods.bag"),
    "treasure": standing("goods.chest"),
    "experience": standing("goals.level_star", 60, 244),
}.items():
    choose(name, body)


# --- Emotes: tiles with faces. These names are fixed: friend rooms use them. In other atlases, they are the names of ordinary sprites.
emotes = Atlas("emotes", width=4 * 264)
for name, emote in {
    "mj_type_unknown": "hello",
    "coin": "laughing",
    "Gold": "joke",
    "TipsA": "crying",
    "TipsB": "angry",
    "mj_vip": "amazed",
    "treasure": "slow",
    "main_scene_redsign": "well_played",
}.items():
    emotes.add(name, 256, 256, standing(f"emotes.{emote}", 78, 250))
