"""The hostess of the tea house, with a cup of tea."""
from .figure import *


def hostess():
    china, silk, g, skin = porcelain(), material("#b81d14", rough=0.55, Sheen=0.3), gold(), material("#ffb996", rough=0.45)
    cup = [
        lathe([(0, 0), (0.17, 0), (0.17, 0.05), (0.26, 0.12), (0.33, 0.3), (0.36, 0.46), (0.34, 0.46), (0.3, 0.32), (0, 0.3)], china),
        lathe([(0, 0.41), (0.33, 0.41)], material("#a8621c", rough=0.1)),
        ring(0.345, 0.022, material("#2452a8", rough=0.2), at=(0, 0, 0.36)),
    ]
    holds = [group(*cup, at=(0, -1.34, -1.98), turn=(10, 0, 0), scale=1.12)]
    for s in (1, -1):
        holds.append(tube([(s * 0.85, 0, -1.72), (s * 1.3, -0.5, -2.3), (s * 0.72, -1.12, -2.05)], 0.3, silk, radii=(0.8, 1.15, 0.85)))
        holds.append(tube([(s * 0.76, -1.1, -2.06), (s * 0.68, -1.15, -2.03)], 0.27, g))
        holds.append(ball(0.22, skin, at=(s * 0.48, -1.25, -1.92), scale=(1.1, 0.8, 1)))
        for i in range(4):
            holds.append(
                tube(
                    [(s * 0.44, -1.38, -1.76 - 0.09 * i), (s * 0.3, -1.62, -1.76 - 0.09 * i), (s * 0.1, -1.68, -1.77 - 0.085 * i)], 0.055, skin,
                    radii=(1, 1, 0.85),
                )
            )

    pin = [tube([(0.3, -0.1, 1.42), (0.85, -0.25, 1.62)], 0.035, g), ball(0.09, jade(), at=(0.87, -0.26, 1.63))]
    jewels = [*pin, *earrings(g), blossom(44, 0.7, 0.32), blossom(62, 0.36, 0.2, "#ffc4bc")]
    return person(
        style="bun", lashes=True, smile="laugh", lips="#c8281e", gaze=-0.3, wear="qipao", cloth="#b81d14", tilt=(2, -8, -7), shape=0.96,
        wears=jewels, holds=holds, at=(1.98, 0, -1.9), frame=4,
    )  # fmt: skip
