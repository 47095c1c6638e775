"""The steps for pictures: renders the drawings of tools/art as atlases and as single pictures."""
from base64 import b64encode
from concurrent.futures import ThreadPoolExecutor
from functools import cache
from pathlib import Path

from . import models
from .step import BakeError, Step, run

sources = ["tools/art"]
tools = ["rsvg-convert", "convert"]
FONT_PACKAGES = {
    "AR PL UKai TW": "fonts-arphic-ukai",
    "AR PL UKai CN": "fonts-arphic-ukai",
    "KouzanBrushFont": "fonts-kouzan-mouhitsu",
    "Noto Serif CJK TC": "fonts-noto-cjk",
    "Noto Sans CJK TC": "fonts-noto-cjk",
}
THIS_FILE = Path(__file__).read_text()  # part of each step's source, so that a change here bakes the pictures again


def steps():
    from art import drawing, gallery  # importing the gallery creates all drawings

    return [*map(atlas_step, drawing.atlases), *map(picture_step, drawing.pictures)]


@cache
def installed(font: str) -> bool:
    return font in run("fc-list", font, "family").decode()


def missing_fonts(svg: str) -> list[str]:
    """The fonts that are not installed. Without this check, they would silently be replaced by others."""
    return [f"{font} ({package})" for font, package in FONT_PACKAGES.items() if font in svg and not installed(font)]


def render(svg: str) -> bytes:
    if fonts := missing_fonts(svg):
        raise BakeError(f"missing fonts: {', '.join(fonts)}; run tools/install_packages")
    return run("rsvg-convert", "--unlimited", "--format", "png", input=models.insert(svg).encode())


def render_together(drawings: dict[tuple[int, int], str], width: str, height: str) -> bytes:
    """Renders each drawing separately, because filters take much longer in a large picture, and then puts them together."""
    with ThreadPoolExecutor(4) as parallel:
        pictures = zip(drawings, parallel.map(render, drawings.values()))
        images = "".join(f'<image x="{x}" y="{y}" href="data:image/png;base64,{b64encode(png).decode()}"/>' for (x, y), png in pictures)
    return run("rsvg-convert", "--unlimited", input=f'<svg xmlns="http://www.w3.org/2000/svg" width="{width}" height="{height}">{images}</svg>'.encode())


def picture_step(picture):
    def make(folder):
        png = render(picture.svg)
        if picture.file.endswith(".jpg"):
            png = run("convert", "png:-", "-quality", 93, "jpg:-", input=png)
        (folder / picture.file).write_bytes(png)

    return Step(picture.file, [picture.file], picture.svg + models.sources(picture.svg) + THIS_FILE, make)


def atlas_step(atlas):
    drawings, table = atlas.layout()
    source = "".join(drawings.values())
    files = [f"atlas/{atlas.name}.png", f"atlas/{atlas.name}.atlas"]
    single_files = {}  # the rectangle of each sprite that is also saved as a file
    if atlas.singles:
        for line in table.splitlines()[1:]:
            name, x, y, w, h = line.split()[:5]
            if name in atlas.sprites:
                single_files[f"{atlas.singles}{name}.png"] = f"{w}x{h}+{x}+{y}"

    def make(folder):
        (folder / files[0]).write_bytes(render_together(drawings, *table.split()[2:4]))
        (folder / files[1]).write_text(table)
        crops = [
            argument
            for file, rectangle in single_files.items()
            for argument in ("(", "+clone", "-crop", rectangle, "+repage", "-write", folder / file, "+delete", ")")
        ]
        if crops:
            run("convert", folder / files[0], *crops, "null:")

    return Step(f"atlas {atlas.name}", files + list(single_files), source + table + models.sources(source) + THIS_FILE, make)
