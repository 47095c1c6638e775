"""What the pictures are made with: shapes are SVG text, kept in atlases and single pictures.

    ui = Atlas("ui")
    ui.add("coin", 96, 96, '<circle cx="48" cy="48" r="40" fill="url(#gold)"/>')

Gradients, filters and drawings that several pictures share are defined once (`define`) and used by their id.
"""
import re

GUTTER = 4  # pixels around every sprite; what is drawn past the sprite's edge fills it and keeps the edge clean

_shared: dict[str, str] = {}
atlases: list["Atlas"] = []
pictures: list["Single"] = []


def define(**elements: str):
    """Shared elements by id. The text starts with the element's name: `define(gold='<linearGradient …>')`."""
    for name, text in elements.items():
        _shared[name] = re.sub(r"^\s*<([\w]+)", rf'<\1 id="{name}"', text, count=1)


def shared_by(body: str) -> str:
    """The shared elements that a drawing uses, and those that these use."""
    found, waiting = {}, [body]
    while waiting:
        for name in re.findall(r'(?:url\(#|href="#)([\w-]+)', waiting.pop()):
            if name in _shared and name not in found:
                found[name] = _shared[name]
                waiting.append(_shared[name])
    return "".join(found[name] for name in sorted(found))


def svg(width: float, height: float, body: str) -> str:
    return (
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}">'
        f"<defs>{shared_by(body)}</defs>{body}</svg>"
    )


class Single:
    """A picture of its own, by its path below the resources: PNG, or JPEG where nothing shines through."""

    def __init__(self, file: str, width: int, height: int, body: str):
        self.file, self.svg = file, svg(width, height, body)
        pictures.append(self)


class Atlas:
    """Many small pictures in one texture. With `singles`, each is also a picture of its own below that folder."""

    def __init__(self, name: str, width: int = 2048, singles: str = ""):
        self.name, self.width, self.singles = name, width, singles
        self.sprites: dict[str, tuple] = {}
        self.aliases: dict[str, str] = {}
        atlases.append(self)

    def add(self, name: str, width: int, height: int, body: str, border=0, box: str = ""):
        """`border`: what a stretched sprite keeps, as one number or (left, right, top, bottom).
        `box`: the part of the drawing's own space that fills the sprite, "x y width height"."""
        if name in self.sprites or name in self.aliases:
            raise ValueError(f"two sprites of the atlas {self.name} are called {name}")
        border = border if isinstance(border, tuple) else (border,) * 4
        self.sprites[name] = (
            width,
            height,
            body,
            border,
            [float(part) for part in (box or f"0 0 {width} {height}").split()],
        )

    def alias(self, name: str, other: str):
        self.aliases[name] = other

    def places(self) -> tuple[dict[str, tuple[int, int]], int]:
        """Rows of falling height, filled from the left; the places and the height of the whole."""
        places, x, y, row = {}, 0, 0, 0
        for name, (w, h, *_) in sorted(self.sprites.items(), key=lambda item: (-item[1][1], -item[1][0], item[0])):
            w, h = w + 2 * GUTTER, h + 2 * GUTTER
            if x + w > self.width:
                x, y, row = 0, y + row, 0
            places[name] = x + GUTTER, y + GUTTER
            x, row = x + w, max(row, h)
        return places, (y + row + 3) // 4 * 4

    def layout(self) -> tuple[str, str]:
        """The whole as one drawing, and the list of sprites that goes with it."""
        places, height = self.places()
        drawn, lines = [], [f"picture {self.name}.png {self.width} {height}"]
        for name, (w, h, body, border, (bx, by, bw, bh)) in self.sprites.items():
            x, y = places[name]
            gx, gy = GUTTER * bw / w, GUTTER * bh / h
            drawn.append(
                f'<svg x="{x - GUTTER}" y="{y - GUTTER}" width="{w + 2 * GUTTER}" height="{h + 2 * GUTTER}" '
                f'viewBox="{bx - gx:g} {by - gy:g} {bw + 2 * gx:g} {bh + 2 * gy:g}">{body}</svg>'
            )
            lines.append(f"{name} {x} {y} {w} {h} {' '.join(map(str, border))}")
        for name, other in self.aliases.items():
            lines.append(next(line for line in lines[1:] if line.startswith(other + " ")).replace(other, name, 1))
        return svg(self.width, height, "".join(drawn)), "\n".join(lines) + "\n"
