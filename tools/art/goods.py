"""The goods on the shop's shelf, the pictures of missions, and the stamp on letters."""
from .choices import choices, choose, standing
from .drawing import Atlas, define
from .emblems import star
from .kit import add
from .style import *

define(platePaper=gradient("#e9d3a0", (0.2, "#fff6df"), "#f0dfba"), boxRed=gradient("#e15f3a", "#a32c19"))

shelf = Atlas("goods", width=5 * 392)
for name, picture in {
    "coins1": "goods.handful",
    "coins2": "goods.bag",
    "coins3": "goods.chest",
    "gold1": "goods.gold_one",
    "gold2": "goods.gold_three",
    "gold3": "goods.gold_many",
    "hints1": "lamps.few",
    "hints2": "lamps.pile",
    "hints3": "lamps.cupboard",
    "gift": "goods.gift",
}.items():
    shelf.add(name, 384, 384, standing(picture), box="0 0 256 256")

# --- What missions count. The names end with the number of MissionContent.
for number, body in {
    3: standing("cards.row", y=206),
    4: standing("goals.shield", 70),
    8: standing("cards.dragons", 56, 232),
    10: standing("goals.table"),
}.items():
    choose(f"mission{number}", body)
for number, other in {1: "experience", 2: "tournament", 5: "rankings", 6: "rankings", 7: "hand1", 9: "friends", 11: "mail"}.items():
    choices.alias(f"mission{number}", other)

# --- The stamp on a letter, with its postmark.
teeth = "".join(circle(x, y, 4, "#fffaf0") for x in range(112, 221, 12) for y in (14, 146)) + "".join(circle(x, y, 4, "#fffaf0") for y in range(14, 147, 12) for x in (112, 220))
add(
    "stamp",
    236,
    168,
    group(box(112, 14, 108, 132, 1, "#fffaf0") + teeth, filter="lift")
    + box(122, 24, 88, 112, 2, "boxRed")
    + outline(126, 28, 80, 104, 1, "#ffd9a0", 2)
    + circle(166, 66, 27, "#ffe2a0")
    + path("M127 112Q146 78 162 100Q178 72 205 108V131H127z", "#7c1c12")
    + line("M127 120Q140 112 153 120T179 120T205 120", "#ffd9a0", 2.5, opacity=0.7)
    + group(
        circle_outline(78, 92, 44, "#6b4a3a", 4) + circle_outline(78, 92, 31, "#6b4a3a", 2.5) + star(78, 92, 8, 18, 5, "#6b4a3a")
        + line("".join(f"M122 {y}q14 -10 28 0t28 0t28 0" for y in (68, 84, 100, 116)), "#6b4a3a", 3.5),
        opacity=0.5,
    ),
)

# --- The name plates on the front of the shelf.
add(
    "brass_plate",
    160,
    76,
    box(4, 7, 152, 66, 10, "#000", filter="blur2", opacity=0.6)
    + box(4, 4, 152, 66, 10, "brass")
    + box(10, 10, 140, 54, 6, "platePaper")
    + outline(10, 10, 140, 54, 6, "#6b4415", 2)
    + line("M14 6.5H146", "#fff8dc", 2, opacity=0.8),
    (28, 28, 24, 24),
)
