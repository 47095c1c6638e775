"""The hostess of the tea house, who greets players and explains the lessons: 256 x 256."""
from .choices import tea
from .drawing import define
from .style import *

define(
    hostLight=radial_gradient("#fff0bd", (0.35, "#f9c06a"), (0.7, "#bf5c33"), "#6a2418", cx=0.34, cy=0.3, r=0.85),
    hostRound='<clipPath><circle cx="122" cy="120" r="102"/></clipPath>',
    hostSkin=radial_gradient("#fff1e2", (0.55, "#fbd7b8"), "#e7a881", cx=0.38, cy=0.36, r=0.75),
    hostNeck=gradient("#c98562", (0.45, "#efbe9b"), "#f7d2b2"),
    hostHair=radial_gradient("#7d4a34", (0.4, "#4a2519"), "#1d0d0a", cx=0.34, cy=0.2, r=0.9),
    hostSilk=gradient("#e2543a", (0.5, "#b62d20"), "#741410", x2=1, y2=1),
    hostIris=gradient("#2c120a", "#a05f33"),
    hostLips=gradient("#c8362e", "#ea7566"),
)


def eye(x, outwards):
    """An eye whose lashes point outwards: -1 to the left, 1 to the right."""
    return at(
        x,
        112,
        path("M-12 2Q-4 -9 5 -7Q12 -5 12 3Q4 9 -4 8Q-10 6 -12 2z", "#fffaf4")
        + ellipse(0.6, 0.6, 6.6, 7.6, "hostIris")
        + circle(0.6, 0.8, 3.4, "#1a0805")
        + circle(-1.8, -2.4, 2.5, "#fff")
        + circle(3, 3.6, 1.2, "#fff", opacity=0.8)
        + line("M-13 3Q-5 -10 5 -8Q12 -6 13 3M-12.5 2L-17 -1.5", "#2a100b", 2.8)
        + line("M-11 -10Q-3 -16 8 -12", "#b4714f", 1.6, opacity=0.6)
        + line("M-15 -19Q-5 -28 10 -22", "#4a2519", 3.6),
        flip=(-outwards, 1),
    )


def blossom(x, y, r):
    petals = "".join(at(x, y, ellipse(0, -r * 0.62, r * 0.44, r * 0.52, "#ffc9c4", stroke="#e88a8a", stroke_width=1), turn=72 * i) for i in range(5))
    return group(petals, filter="lift") + circle(x, y, r * 0.24, "#f4c04e")


lanterns = "".join(
    group(ellipse(x, y, r, r * 0.85, "#ff9a4a") + ellipse(x - r * 0.2, y, r * 0.5, r * 0.7, "#ffe0a0"), filter="blur6", opacity=0.75) for x, y, r in ((40, 62, 18), (206, 84, 15), (196, 40, 9))
)
dress = (
    path("M16 240Q22 186 84 176L122 190L160 176Q222 186 228 240z", "hostSilk")
    + path("M40 196Q62 182 84 177L96 240H60Q58 212 40 196z", "#fff", opacity=0.12, filter="blur6")
    + line("M122 190Q142 200 152 240", "gold", 4.5)
    + "".join(circle(x, y, 3.6, "#f6dc98", filter="lift") for x, y in ((133, 201), (144, 216)))
    + path("M96 158Q122 176 148 158L153 180Q122 204 91 180z", "hostSilk", stroke="#5c100c", stroke_width=1)
    + line("M96 160Q122 177 148 160", "#f3d389", 4)
    + line("M91 181Q122 204 153 181", "#f3d389", 2.4)
)
head = (
    ellipse(79, 122, 7, 11, "#eeb18c")
    + ellipse(165, 122, 7, 11, "#dc976f")
    + path("M80 100Q80 58 122 58Q164 58 164 100Q164 134 144 151Q132 161 122 161Q112 161 100 151Q80 134 80 100z", "hostSkin")
    + path("M164 98Q164 134 144 151Q132 161 122 161Q148 142 152 100z", "#c26f4a", opacity=0.28, filter="blur2")
    + ellipse(96, 131, 12, 8, "#f2705e", opacity=0.32, filter="blur2")
    + ellipse(148, 131, 12, 8, "#f2705e", opacity=0.32, filter="blur2")
    + eye(102, -1)
    + eye(142, 1)
    + line("M122 122Q119 130 124 131", "#c07a56", 2.4)
    + path("M108 139Q115 138 122 140Q129 138 136 139Q131 151 122 151Q113 151 108 139z", "#8a1f1c")
    + path("M111 140Q122 142 133 140Q130 145 122 145Q114 145 111 140z", "#fff")
    + line("M107 138.5Q115 137.5 122 139.5Q129 137.5 137 138.5", "hostLips", 2.4)
    + line("M112 149Q122 155.5 132 149", "#e0645a", 3)
)
fringe = path("M74 122Q64 48 122 44Q180 48 170 122Q166 96 146 78Q126 70 112 66Q106 88 84 98Q76 108 74 122z", "hostHair", filter="lift") + line(
    "M84 88Q90 62 112 56M94 88Q104 76 108 62M128 56Q152 64 160 90", "#c98a62", 3, opacity=0.55
)
bust = (
    path("M70 104Q66 42 122 40Q178 42 174 104Q174 160 186 206H58Q70 160 70 104z", "hostHair")
    + circle(122, 36, 24, "hostHair", filter="lift")
    + line("M106 30Q116 18 132 20", "#c98a62", 3.5, opacity=0.55)
    + path("M102 140H142V168Q122 186 102 168z", "hostNeck")
    + dress
    + group(head + fringe, transform="rotate(-4 122 160)")
    + line("M144 40L178 22", "gold", 4.5)
    + blossom(158, 60, 15)
    + blossom(172, 76, 10)
)
host = (
    circle(126, 130, 110, "#000", filter="blur6", opacity=0.45)
    + circle(122, 120, 104, "hostLight")
    + group(
        lanterns
        + at(8, 13, bust, 0.94),
        clip_path="hostRound",
    )
    + circle_outline(122, 120, 107, "gold", 10)
    + circle_outline(122, 120, 101, "#5f2a10", 1.6, opacity=0.7)
    + circle_outline(122, 120, 112.4, "#5f3d14", 1.2)
    + at(-76, 36, tea, 0.84)
)
