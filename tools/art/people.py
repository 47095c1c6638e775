"""Portraits of players."""
from .drawing import Atlas, define
from .style import *


def opening(name, x, y, r):
    """Defines a clip path for people who look out of a round frame: its lower half, and everything above."""
    define(**{name: f'<clipPath><path d="M{x - r} {y}V{y - r / 5}H-99V-99H999V{y - r / 5}H{x + r}V{y}A{r} {r} 0 0 1 {x - r} {y}z"/></clipPath>'})


define(roomLight=radial_gradient("#fff3d0/.75", (0.45, "#ffd08a/.3"), (0.8, "#000/.1"), "#000/.45", cx=0.36, cy=0.3, r=0.8))
opening("faceOpening", 80, 80, 69)
opening("friendsOpening", 128, 136, 103)


def gold_frame(x, y, r, colour, width=8, light="roomLight"):
    """A round frame with a softly lit wall behind it. r is the middle of its edge."""
    return (
        circle(x + 1, y + 4, r + width / 4, "#000", filter="blur2", opacity=0.5)
        + circle(x, y, r, colour)
        + circle(x, y, r, light)
        + circle_outline(x, y, r - width / 2, "#170b0a", 4, opacity=0.45)
        + circle_outline(x, y, r, "gold", width)
        + circle_outline(x, y, r + width / 2, "#5f3d14", 1.2)
    )


# The models of all players, with the colours of the walls behind them
PLAYERS = [
    ("man0", "#a8432c"), ("woman1", "#96405e"), ("man1", "#1f7468"), ("woman5", "#2f7d55"), ("man2", "#93323c"), ("woman0", "#1f6f94"),
    ("woman2", "#ab452f"), ("man5", "#1d7470"), ("man3", "#6f4488"), ("woman3", "#22734f"), ("woman4", "#7a4c9c"), ("man4", "#2f66a8"),
]  # fmt: skip


def portrait(person):
    """A player in front of a wall: 192 x 192."""
    name, colour = person
    return box(-4, -4, 200, 200, 0, colour) + box(-4, -4, 200, 200, 0, "roomLight") + model(f"people.{name}", 0, 0, 192)


faces = Atlas("faces", width=7 * 248, singles="Body/")
for i, (name, colour) in enumerate(PLAYERS):
    drawing = gold_frame(80, 80, 72, colour) + group(model(f"people.{name}", 0, 0, 160), clip_path="faceOpening")
    faces.add(f"Body_{i:03}", 240, 240, drawing, box="0 0 160 160")
free_seat = gold_frame(80, 80, 72, "#4c2a1e") + circle(80, 80, 68, "#1a0c08", opacity=0.35) + model("friend_room.chair", 36, 26, 88, 112)
faces.add("free_seat", 240, 240, free_seat, box="0 0 160 160")
friends = gold_frame(128, 136, 108, "#2c7d78", 11) + group(model("people.friends", 4, 4, 248), clip_path="friendsOpening")
