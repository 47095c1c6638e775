"""Pictures and atlases. Their drawings are SVG texts:

    ui = Atlas("ui")
    ui.add("coin", 96, 96, '<circle cx="48" cy="48" r="40" fill="url(#gold)"/>')

Gradients, filters and shapes that several drawings use are defined once with define(), and drawings refer to them by their id.
"""
import re

GUTTER = 4  # pixels around every sprite. Drawings continue there, so that a scaled sprite does not mix with its neighbours

_definitions: dict[str, str] = {}  # by id
atlases: list["Atlas"] = []
pictures: list["Single"] = []


def define(**elements: str):
    """Defines elements by their id, such as `define(gold='<linearGradient …>')`. All modules share these ids."""
    for name, text in elements.items():
        definition = re.sub(r"^\s*<([\w]+)", rf'<\1 id="{name}"', text, count=1)
        if _definitions.setdefault(name, definition) != definition:
            raise ValueError(f"two definitions are called {name}")


def definitions_for(body: str) -> str:
    """The definitions that a drawing uses, directly or through other definitions."""
    found, unchecked = {}, [body]
    while unchecked:
        for name in re.findall(r'(?:url\(#|href="#)([\w-]+)', unchecked.pop()):
            if name in _definitions and name not in found:
                found[name] = _definitions[name]
                unchecked.append(_definitions[name])
    return "".join(found[name] for name in sorted(found))


def svg(width: float, height: float, body: str, view: str = "") -> str:
    """`view`: the part of the drawing that is shown, if it is another."""
    return (
        f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}" viewBox="{view or f"0 0 {width} {height}"}">'
        f"<defs>{definitions_for(body)}</defs>{body}</svg>"
    )


class Single:
    """A picture in a file of its own, with its path below build/baked/: JPEG for opaque pictures, otherwise PNG."""

    def __init__(self, file: str, width: int, height: int, body: str):
        self.file, self.svg = file, svg(width, height, body)
        pictures.append(self)


class Atlas:
    """Many small pictures (sprites) in one texture. If `singles` names a folder, each sprite is also saved there as a file."""

    def __init__(self, name: str, width: int = 2048, singles: str = ""):
        self.name, self.width, self.singles = name, width, singles
        self.sprites: dict[str, tuple] = {}
        self.aliases: dict[str, str] = {}
        atlases.append(self)

    def add(self, name: str, width: int, height: int, body: str, border=0, box: str = ""):
        """Adds a sprite.

        `border`: the width of the edges that are not stretched with the sprite, as one number or (left, right, top, bottom).
        `box`: the part of the drawing that the sprite shows, as "x y width height", if its scale differs from that of the sprite.
        """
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
        """Makes the sprite `other` available under a second name."""
        self.aliases[name] = other

    def positions(self) -> tuple[dict[str, tuple[int, int]], int]:
        """The position of each sprite, and the height of the atlas. The tallest sprites are in the first rows."""
        positions, x, y, row_height = {}, 0, 0, 0
        for name, (w, h, *_) in sorted(self.sprites.items(), key=lambda item: (-item[1][1], -item[1][0], item[0])):
            w, h = w + 2 * GUTTER, h + 2 * GUTTER
            if x + w > self.width:
                x, y, row_height = 0, y + row_height, 0
            positions[name] = x + GUTTER, y + GUTTER
            x, row_height = x + w, max(row_height, h)
        return positions, (y + row_height + 3) // 4 * 4

    def layout(self) -> tuple[dict[tuple[int, int], str], str]:
        """The drawing of each sprite by its position, and the text of the file that lists the sprites."""
        positions, height = self.positions()
        drawings, lines = {}, [f"picture {self.name}.png {self.width} {height}"]
        for name, (w, h, body, border, (bx, by, bw, bh)) in self.sprites.items():
            x, y = positions[name]
            gx, gy = GUTTER * bw / w, GUTTER * bh / h
            view = f"{bx - gx:g} {by - gy:g} {bw + 2 * gx:g} {bh + 2 * gy:g}"
            drawings[x - GUTTER, y - GUTTER] = svg(w + 2 * GUTTER, h + 2 * GUTTER, body, view)
            lines.append(f"{name} {x} {y} {w} {h} {' '.join(map(str, border))}")
        for name, other in self.aliases.items():
            lines.append(next(line for line in lines[1:] if line.startswith(other + " ")).replace(other, name, 1))
        return drawings, "\n".join(lines) + "\n"
