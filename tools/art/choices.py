"""Pictures on ivory tiles and on buttons, and the emotes that friends send each other. Each is 256 x 256. Those on buttons have to be recognisable
at a quarter of that size."""
from .drawing import Atlas, define
from .paper import sealed_letter
from .people import PLAYERS, friends, portrait
from .style import *

choices = Atlas("choices", width=7 * 264)


def choose(name, body):
    """Adds a picture. Those that only the buttons of the menu show are smaller, so that the atlas loads faster."""
    size = 128 if name in ("missions", "shop", "news", "book", "gear", "leave") else 256
    choices.add(name, size, size, body, box="0 0 256 256")


def ground_shadow(y, width):
    """The shadow below something that stands at this height. `width` is half of the shadow's width."""
    return ellipse(128, y, width, width * 0.12, "#000", filter="blur6", opacity=0.5)


def standing(name, shadow=104, y=236):
    """A model that stands at this height, with its shadow."""
    return ground_shadow(y - 3, shadow) + model(name, 6, 6, 244, y - 6)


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

# --- Buttons of the menu, the settings and the friends' rooms.
define(cardClip='<clipPath><rect x="36" y="76" width="88" height="100" rx="5"/></clipPath>')
account_card = ground_shadow(226, 104) + at(
    128,
    138,
    at(-128, -128, model("devices.account_card", 6, 46, 244, 164) + group(at(12, 68, portrait(PLAYERS[5]), 0.7), clip_path="cardClip")),
    turn=-5,
)
key = standing("devices.key", 70, 244)
# What restores an account: the player's card and the key to it.
restored_account = at(0, -24, account_card) + model("devices.key", 104, 96, 150, 156)

season_stars = "".join(at(x, y, model("goals.goal_star", -r, -r, 2 * r), turn=turn) for x, y, r, turn in ((50, 62, 26, -16), (128, 34, 32, 0), (206, 62, 26, 16)))
for name, body in {
    "ranking": standing("cards.best_hand", 110, 230),
    "tournament": at(15, 18, standing("awards.trophy", 74, 244), 0.88),
    "mode_season": group(season_stars, filter="soft") + ground_shadow(242, 90) + model("awards.crown", 28, 74, 200, 170),
    "news": standing("devices.megaphone", 70, 236),
    "book": standing("papers.rule_book", 84, 244),
    "profile": account_card,
    "gear": standing("signs.settings", 60, 248),
    "leave": standing("places.way_out", 100, 244),
    "finger": group(model("trays.reveal", 6, 0, 228, 224), filter="trayShadow"),
    "controls": standing("signs.sliders", 100, 236),
    "table": standing("places.table", 110, 236),
    "globe": standing("globe.globe", 76, 244),
    "chain": standing("devices.links", 90, 220),
    "two_phones": standing("devices.two_phones", 104, 232),
    "restored_account": restored_account,
    "phone_table": standing("devices.table_phone", 110, 236),
    "gateway": standing("places.gateway", 92, 244),
    "painting": standing("papers.picture_guide", 112, 212),
    "key": key,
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
