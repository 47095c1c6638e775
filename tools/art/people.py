"""Portraits of players, and the fingers that push a drawn tile up the screen."""
from dataclasses import dataclass

from .drawing import Atlas, define
from .kit import ui
from .style import *

define(
    skinLight=gradient("#fbdcc0", "#edbd98"),
    skinMid=gradient("#f0c49c", "#d9a077"),
    skinDeep=gradient("#c99067", "#a56d47"),
    fingerSkin=gradient("#fbd9bb", (0.5, "#f3c6a2"), "#dba37c", x2=1, y2=0, space=220),
)

# --- Portraits: shoulders, neck, face, hair and sometimes an accessory, on a plain background.
HAIR_BACK = {
    "long": "M46 96Q40 34 96 32Q152 34 146 96Q150 134 158 164H34Q42 134 46 96z",
    "bob": "M48 98Q42 34 96 32Q150 34 144 98Q146 122 140 134H52Q46 122 48 98z",
    "bun": "M78 34a20 18 0 1 1 36 0a20 18 0 1 1 -36 0zM50 96Q46 36 96 34Q146 36 142 96z",
    "short": "M52 92Q48 38 96 36Q144 38 140 92z",
    "none": "M0 0",
}
HAIR_FRONT = {
    "long": "M54 92Q54 46 96 44Q138 46 138 92Q128 66 104 60Q80 76 54 92z",
    "bob": "M54 92Q52 48 96 46Q140 48 138 92Q132 74 118 70H74Q60 74 54 92z",
    "bun": "M54 90Q54 46 96 44Q138 46 138 90Q130 66 96 60Q62 66 54 90z",
    "short": "M52 92Q46 40 98 38Q148 42 140 92Q136 72 122 66Q96 74 74 62Q60 70 52 92z",
    "parted": "M53 92Q48 42 92 38Q146 38 139 92Q136 70 116 62Q90 62 76 56Q62 70 53 92z",
    "none": "M54 84Q54 50 96 48Q138 50 138 84Q128 58 96 56Q64 58 54 84z",
}


def collar(kind, cloth, trim):
    """Shoulders and collar of a robe: crossed, standing, or open over a shirt."""
    body = path("M18 192Q20 152 62 144L96 152L130 144Q172 152 174 192V200H18z", cloth)
    return (
        body
        + {
            "crossed": path("M70 140H122L92 172z", "#f7efe0")
            + path("M62 144L74 136L106 166L92 184z", trim)
            + path("M118 136L131 144L74 206H48z", trim)
            + line("M131 144L74 206M118 136L48 206", "#000", 1.2, opacity=0.25),
            "standing": path("M70 134H122L126 152Q96 162 66 152z", trim)
            + line("M96 156V196", trim, 4)
            + circle(96, 172, 4, trim),
            "open": path("M74 138L96 172L118 138L130 146L104 196H88L62 146z", "#f7efe0")
            + line("M62 146L90 196M130 146L102 196", trim, 4),
        }[kind]
    )


# --- The parts of a face, each in several shapes.
BROWS = {
    "soft": "M70 81Q78 76 87 80M105 80Q114 76 122 81",
    "high": "M69 76Q78 69 87 75M105 75Q114 69 123 76",
    "sly": "M70 80Q78 72 87 77M105 83Q114 80 122 81",
    "firm": "M69 76L87 82M105 82L123 76",
    "kind": "M69 83Q77 75 87 77M105 77Q115 75 123 83",
}
MOUTHS = {
    "smile": line("M86 114Q96 123 106 114", "#lips", 3.4),
    "laugh": path("M83 111Q96 114 109 111Q107 127 96 127Q85 127 83 111z", "#7a2a22") + path("M85.5 112.5Q96 115 106.5 112.5L105.5 116.5Q96 118 86.5 116.5z", "#fff"),
    "smirk": line("M88 118Q98 120 107 112", "#lips", 3.4),
    "calm": line("M88 117Q96 119 104 117", "#lips", 3.4),
    "pursed": ellipse(96, 117, 5.5, 3.8, "#lips"),
}


def eyes(kind):
    if kind == "happy":
        return line("M72 94Q79 86 86 94M106 94Q113 86 120 94", "#2a1b17", 3.6)
    lids = "" if kind == "open" else line("M72 89.5Q79 86.5 87 90M105 90Q113 86.5 120 89.5", "#2a1b17", 3)
    return lids + "".join(ellipse(x, 93, 4.4, 5.6 if kind == "open" else 4, "#2a1b17") + circle(x + 1.5, 91.2, 1.5, "#fff") for x in (79, 113))


@dataclass
class Person:
    back: str  # colour of the background
    skin: str
    hair: str
    hair_colour: str
    neck: str
    cloth: str
    trim: str
    look: str  # brows, mouth and eyes
    tilt: float = 0
    more: str = ""  # an accessory
    brow: str = ""
    lips: str = "#b9543f"


def portrait(p: Person):
    brows, mouth, gaze = p.look.split()
    head = (
        circle(55, 95, 8, p.skin)
        + circle(137, 95, 8, p.skin)
        + path("M56 86Q56 50 96 50Q136 50 136 86Q136 112 118 126Q106 134 96 134Q86 134 74 126Q56 112 56 86z", p.skin)
        + eyes(gaze)
        + line(BROWS[brows], p.brow or p.hair_colour, 3.6)
        + line("M96 96Q93 104 98 105", "#9a5b3e", 2.4, opacity=0.7)
        + MOUTHS[mouth].replace("#lips", p.lips)
        + circle(71, 106, 7.5, "#e5805f", opacity=0.28)
        + circle(121, 106, 7.5, "#e5805f", opacity=0.28)
        + path(HAIR_FRONT[p.hair], p.hair_colour)
        + p.more
    )
    lean = f"rotate({p.tilt:g} 96 136)"
    return (
        box(-4, -4, 200, 200, 0, p.back)
        + circle(96, 84, 84, "#fff", opacity=0.12)
        + group(path(HAIR_BACK.get(p.hair, HAIR_BACK["none"]), p.hair_colour), transform=lean)
        + path("M82 116H110V140Q96 162 82 140z", p.skin)
        + path("M82 124Q96 138 110 124V132Q96 146 82 132z", "#7a3f28", opacity=0.28)
        + collar(p.neck, p.cloth, p.trim)
        + group(head, transform=lean)
    )


glasses = "".join(
    circle(x, 93, 13, "#fff", fill_opacity=0.14, stroke="#3a2a22", stroke_width=3) for x in (79, 113)
) + line("M92 92H100", "#3a2a22", 3)
pin = line("M112 40L146 26", GOLD, 4.5) + circle(147, 25, 7, "#d2452b")
flower = "".join(
    circle(134 + 7 * x, 62 + 7 * y, 6.5, "#f3b3a6")
    for x, y in ((0, -1), (0.95, -0.3), (0.6, 0.8), (-0.6, 0.8), (-0.95, -0.3))
) + circle(134, 62, 4, GOLD)
beard = path("M64 108Q70 150 96 152Q122 150 128 108Q118 122 108 112Q96 106 84 112Q74 122 64 108z", "#e9e4dc") + line("M89 120Q96 124 103 120", "#b9543f", 3)
moustache = path("M96 109Q84 104 76 113Q88 114 96 112Q104 114 116 113Q108 104 96 109z", "#3a2c26")
cap = (
    path("M50 78Q52 34 96 32Q140 34 142 78Q96 62 50 78z", "#27313f")
    + line("M50 78Q96 62 142 78", GOLD, 4)
    + circle(96, 33, 6, "#d2452b")
)
earrings = circle(54, 110, 4.5, GOLD) + circle(138, 110, 4.5, GOLD)

MEN = [
    Person("#2f6b57", "skinLight", "short", "#2a211e", "standing", "#24364e", "#d9b061", "soft smile open"),
    Person("#6b4a2f", "skinMid", "parted", "#3b2a20", "open", "#5a2f28", "#d9b061", "high pursed open", 4, glasses),
    Person("#3d5573", "skinMid", "none", "#d9d2c8", "crossed", "#3f4a4c", "#c9b48a", "kind calm happy", -3, beard, "#efe9df"),
    Person("#7a3b30", "skinDeep", "short", "#1c1715", "crossed", "#1f4f45", "#d9b061", "firm smirk half", 0, moustache),
    Person("#54607a", "skinLight", "parted", "#6a4a30", "open", "#2e4a3c", "#b98a3e", "high laugh happy", -6),
    Person("#8a6a34", "skinMid", "short", "#2b2624", "standing", "#6d2a22", "#e3be72", "sly smirk open", 5, cap),
]
WOMEN = [
    Person("#7d3f48", "skinLight", "bun", "#231c1b", "standing", "#8f2a2a", "#e3be72", "soft smile half", -4, pin, lips="#c23a30"),
    Person("#2d6a6a", "skinMid", "long", "#3a2620", "crossed", "#d9cfb8", "#b5452f", "sly smirk half", 5, earrings, lips="#c23a30"),
    Person("#5a4a78", "skinLight", "bob", "#2a2230", "open", "#3f5f8a", "#d9b061", "kind pursed open", 0, glasses),
    Person("#8a5a34", "skinDeep", "bun", "#1b1514", "crossed", "#c98a2b", "#6d2a22", "high laugh open", 4, earrings),
    Person("#3f6b3f", "skinLight", "long", "#7a4a2a", "standing", "#2f6d5b", "#f0dcae", "soft laugh happy", -6, flower),
    Person("#4a5568", "skinMid", "bob", "#cfc8be", "crossed", "#54406b", "#d9b061", "kind smirk half", 3, earrings, "#a79f95"),
]
define(faceRound='<clipPath><circle cx="80" cy="80" r="69"/></clipPath>')
people = Atlas("people", width=6 * 200, singles="Body/")
faces = Atlas("faces", width=6 * 168)  # the same portraits in round gold frames
for first, group_name, group_of in ((0, "man", MEN), (len(MEN), "woman", WOMEN)):
    for i, person in enumerate(group_of):
        name, drawing = f"Body_{first + i:03}", portrait(person)
        people.add(name, 192, 192, drawing)
        people.alias(f"{group_name}{i}", name)
        faces.add(
            name,
            160,
            160,
            circle(80, 83, 74, "#000", filter="blur2", opacity=0.5)
            + group(at(-2, 2, drawing, 0.855), clip_path="faceRound")
            + circle_outline(80, 80, 68, "#170b0a", 4, opacity=0.45)
            + circle_outline(80, 80, 72, "gold", 8)
            + circle_outline(80, 80, 76, "#5f3d14", 1.2),
        )
        faces.alias(f"{group_name}{i}", name)
ui.add(
    "portrait_frame",
    224,
    224,
    outline(14, 14, 196, 196, 22, "#120706", 12)
    + outline(14, 14, 196, 196, 22, "gold", 8)
    + outline(19, 19, 186, 186, 18, "#fff3cf", 1.5, opacity=0.7),
    48,
)

# --- The finger, 240 x 460: a hand seen from behind, with the index finger on the left, three folded fingers, and a sleeve below.
FINGER = "M46 150Q40 110 44 68Q48 16 78 14Q108 16 112 68Q116 110 112 152Q112 200 122 262L40 282Q42 200 46 150z"
FIST = (
    "M40 262Q34 300 42 336Q48 372 60 408H194Q206 372 214 336Q222 300 212 276Q202 256 188 266Q184 242 164 240Q146 240 140 256"
    "Q132 232 112 236Q70 240 40 262z"
)
THUMB = "M58 398Q22 362 14 322Q10 292 28 292Q42 294 50 322L78 372z"
define(
    fingerClip=f'<clipPath><path d="{FINGER}"/></clipPath>',
    fistClip=f'<clipPath><path d="{FIST}"/></clipPath>',
    blurSkin='<filter filterUnits="userSpaceOnUse" x="0" y="0" width="240" height="460"><feGaussianBlur stdDeviation="7"/></filter>',
    sleeveSilk=gradient("#7c2417", (0.2, "#b33a26"), (0.45, "#8f2b1b"), (0.7, "#a83522"), "#5c170e", x2=1, y2=0),
)


def hand(skin="fingerSkin", edge_colour="#a9683f", nail="#fde8dc", more="", crease=True, sleeve="sleeveSilk"):
    def rounded(shape, clip):
        """A part of the hand with light from the left and its own shadow on the right."""
        shade = path(shape, "none", stroke=edge_colour, stroke_width=24, opacity=0.55, filter="blurSkin", transform="translate(6 0)")
        return path(shape, skin) + group(shade, clip_path=clip) + path(shape, "none", stroke=edge_colour, stroke_width=2, stroke_linejoin="round")

    edge = dict(stroke=edge_colour, stroke_width=2.2, stroke_linecap="round")
    knuckles = "".join(ellipse(x, y, 12, 9, "#fff", opacity=0.28, filter="blurSkin") for x, y in ((82, 270), (124, 262), (162, 268), (196, 288)))
    folds = path("M140 258Q150 292 144 326M188 268Q194 296 186 326", "none", **edge, opacity=0.7)
    joints = path("M62 154Q78 163 96 154M64 162Q78 169 94 162M60 92Q78 99 98 92", "none", **edge, opacity=0.45) if crease else ""
    return (
        group(path(THUMB, skin, **edge) + rounded(FIST, "fistClip"), filter="soft")
        + knuckles
        + folds
        + group(rounded(FINGER, "fingerClip"), filter="soft")
        + path("M44 250H120V330Q82 350 42 322z", skin, filter="blurSkin")
        + joints
        + (
            path("M58 62Q57 28 78 27Q99 28 98 62Q98 76 78 76Q58 76 58 62z", nail, stroke=edge_colour, stroke_width=1.6)
            + path("M62 62Q62 70 78 71Q94 70 94 62Q78 69 62 62z", "#fff", opacity=0.35)
            + line("M66 46Q69 35 78 34", "#fff", 4, opacity=0.85)
            if nail
            else ""
        )
        + line("M60 84V226", "#fff", 9, opacity=0.3, filter="blurLine")
        + at(-22, 0, more)
        + path("M30 396Q126 370 218 396L232 464H16z", sleeve, stroke="#1a0c08", stroke_width=2)
        + line("M29 408Q126 382 219 408", "#f0cf86", 6)
        + line("M26 424Q126 398 222 424", GOLD, 2.5)
    )


band = lambda fill, y=196, h=20: path(
    f"M60 {y}Q100 {y + 14} 140 {y}V{y + h}Q100 {y + h + 14} 60 {y + h}z", fill, stroke="#4a2a12", stroke_width=2
)
FINGERS = {
    "finger": hand(),
    "finger_red": hand(nail="#c92f22"),
    "finger_jade": hand(more=band("jade")),
    "finger_gold": hand(more=band("gold") + circle(100, 216, 17, "accent", stroke="#fbe9b8", stroke_width=4)),
    "finger_glove": hand("#f1e7d0", "#a59a84", None, line("M100 90V230M84 100V226M116 100V226", "#c9bda2", 3), False),
    "finger_lacquer": hand(
        "#5a3326",
        "#1a0c08",
        None,
        path("M66 66Q66 14 100 14Q134 14 134 66L135 92Q100 106 65 92z", "gold", stroke="#5f3d14", stroke_width=2.5),
        False,
    ),
    "finger_ink": hand(
        more=path(
            "M66 66Q66 14 100 14Q134 14 134 66Q132 90 122 84Q114 116 104 92Q92 84 84 104Q74 92 66 66z",
            "#231d1b",
            opacity=0.88,
        )
    ),
    "finger_cat": hand(
        "#aeb4bd",
        "#6b7482",
        None,
        path("M100 24Q122 28 118 56Q112 76 100 76Q88 76 82 56Q78 28 100 24z", "#f0a2a0")
        + path("M68 116L84 124L68 134M132 116L116 124L132 134M67 166L86 174L66 184M133 166L114 174L134 184", "#5b6472"),
        False,
    ),
    "finger_henna": hand(
        more=line(
            "M100 100V230M100 110Q76 120 82 140Q100 146 100 128Q100 146 118 140Q124 120 100 110M100 170Q76 180 82 200Q100 206 100 188Q100 206 118 200Q124 180 100 170",
            "#8f3a1c",
            4,
        )
    ),
}
for name, body in FINGERS.items():  # each has its own atlas, because a player only uses one of them
    Atlas(name, width=248).add(name, 240, 460, body)
