"""Pictures on ivory tiles and on the shop's shelf: symbols of modes and variants, goods, and the emotes that friends send each
other. Each is 256 x 256."""
from .drawing import Atlas, define
from .kit import add
from .paper import sealed_letter
from .people import friends
from .style import *
from .tiles import STYLES, glyph

define(
    boxRed=gradient("#e15f3a", "#a32c19"),
)

choices = Atlas("choices", width=7 * 264)


def choose(name, body):
    """Adds a picture. Those that only the buttons of the menu show are smaller, so that the atlas loads faster."""
    size = 128 if name in ("missions", "shop", "news", "book", "gear", "leave") else 256
    choices.add(name, size, size, body, box="0 0 256 256")



def carved(word, colour, size=226):
    """Characters that look engraved in a tile. Two characters are placed one above the other."""
    step = 128 if len(word) > 1 else 0
    size = 122 if step else size
    return group("".join(glyph(letter, 128, 128 + (i - 0.5) * step if step else 128, size, colour, STYLES[0]) for i, letter in enumerate(word)), filter="carved")


def standing(name, shadow=104, y=236):
    """A model that stands at this height, with its shadow."""
    return ellipse(128, y - 3, shadow, shadow * 0.12, "#000", filter="blur6", opacity=0.5) + model(name, 6, 6, 244, y - 6)


# --- The main menu and the game modes.
for name, body in {
    "play": carved("中", RED),
    "replay": standing("cards.replay", y=206),
    "friends": friends,
    "event": standing("money.tip", 56, 250),
    "mode_free": standing("cards.dragons", y=206),
    "mode_advance": standing("cards.for_coins"),
}.items():
    choose(name, body)
for name, word, ink in (
    ("mj_type01", "發", GREEN),
    ("mj_type02", "粵", INK),
    ("mj_type03", "臺", BLUE),
    ("mj_type04", "十六", INK),
    ("mj_type05", "中庸", RED),
    ("mj_type06", "和", RED),
):
    choose(name, carved(word, ink, 186 if word == "粵" else 226))  # this character comes from another font, in which it is larger
choose("locked", model("signs.padlock", 6, 6, 244))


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


# --- Emotes: a tile with a face.
def emote(eyes, mouth, more="", turn=0):
    body = (
        box(52, 52, 156, 190, 28, "#000", filter="blur6", opacity=0.45)
        + box(50, 40, 156, 196, 28, "#1f8460")
        + box(50, 30, 156, 192, 28, "#d9c79c")
        + box(50, 22, 156, 188, 28, "ivory")
        + outline(51.5, 23.5, 153, 185, 26.5, "#fff", 3, opacity=0.8)
        + circle(78, 140, 13, "#e5805f", opacity=0.4)
        + circle(178, 140, 13, "#e5805f", opacity=0.4)
    )
    return group(body + eyes + mouth + more, transform=f"rotate({turn} 128 128)")


strokes = lambda d, width=9, colour=INK: line(d, colour, width)
dots = "".join(ellipse(x, 106, 10, 13, INK) + circle(x + 4, 101, 4, "#fff") for x in (96, 160))
arcs = strokes("M82 110Q96 90 110 110M146 110Q160 90 174 110")
open_mouth = path("M92 140Q128 150 164 140Q160 186 128 186T92 140z", "#7a2a22") + path("M106 172Q128 158 150 172Q142 184 128 184T106 172z", "#e5705a")
tears = "".join(path(f"M{x} 124Q{x + 14} 154 {x} 162Q{x - 14} 154 {x} 124z", "#5db4e6") for x in (84, 172))
EMOTES = [
    emote(dots, strokes("M102 146Q128 172 154 146")),  # hello
    emote(arcs, open_mouth, turn=-6),  # laughing
    emote(strokes("M80 98L110 110L80 122M176 98L146 110L176 122", 8), open_mouth, turn=7),  # what a joke
    emote(strokes("M82 104Q96 118 110 104M146 104Q160 118 174 104"), strokes("M104 166Q128 146 152 166"), tears),  # crying
    emote(dots, strokes("M106 164Q128 150 150 164"), strokes("M76 76L108 90M180 76L148 90") + path("M178 34L196 30L192 48L210 52L194 62L198 80L182 68L168 76L172 60L160 48L174 48z", "accent"), 4),  # angry
    emote("".join(circle(x, 102, 17, "#fff", stroke=INK, stroke_width=6) + circle(x, 102, 6, INK) for x in (96, 160)), ellipse(128, 162, 15, 19, "#7a2a22"), strokes("M80 72Q94 62 108 70M148 70Q162 62 176 72", 7)),  # amazed
    emote(strokes("M82 108H110M146 108H174"), ellipse(132, 156, 9, 7, "#7a2a22"), text("z", 182, 72, 62, BLUE, SERIF, 1, font_weight="bold") + text("z", 214, 40, 42, BLUE, SERIF, 1, font_weight="bold"), -5),  # slow
    emote("".join(at(x, 104, path("M0 20C-26 2 -22 -18 -8 -18Q0 -18 0 -8Q0 -18 8 -18C22 -18 26 2 0 20z", RED)) for x in (96, 160)), strokes("M102 148Q128 174 154 148"), turn=-4),  # well played
]
# These names are fixed: friend rooms use them for emotes. In other atlases, they are the names of ordinary sprites.
emotes = Atlas("emotes", width=4 * 264)
for name, body in zip(("mj_type_unknown", "coin", "Gold", "TipsA", "TipsB", "mj_vip", "treasure", "main_scene_redsign"), EMOTES):
    emotes.add(name, 256, 256, body)
