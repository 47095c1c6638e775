"""Pictures: the drawings of tools/art as atlases and single textures."""
from pathlib import Path

from .step import BakeError, Step, run

sources = ["tools/art"]
tools = ["rsvg-convert", "convert"]
FONTS = {
    "AR PL UKai TW": "fonts-arphic-ukai",
    "AR PL UKai CN": "fonts-arphic-ukai",
    "KouzanBrushFont": "fonts-kouzan-mouhitsu",
    "Noto Serif CJK TC": "fonts-noto-cjk",
    "Noto Sans CJK TC": "fonts-noto-cjk",
}
OWN = Path(__file__).read_text()  # a change here bakes anew, too


def steps():
    from art import drawing, gallery  # loading the gallery draws everything

    return [*map(atlas_step, drawing.atlases), *map(picture_step, drawing.pictures)]


def missing_fonts(svg: str) -> list[str]:
    """Without this check a missing font would silently be replaced by another."""
    return [
        f"{font} ({package})"
        for font, package in FONTS.items()
        if font in svg and font not in run("fc-list", font, "family").decode()
    ]


def render(svg: str) -> bytes:
    if fonts := missing_fonts(svg):
        raise BakeError(f"missing fonts: {', '.join(fonts)}; run tools/install_packages")
    return run("rsvg-convert", "--unlimited", "--format", "png", input=svg.encode())


def picture_step(picture):
    def make(folder):
        png = render(picture.svg)
        if picture.file.endswith(".jpg"):
            png = run("convert", "png:-", "-quality", 93, "jpg:-", input=png)
        (folder / picture.file).write_bytes(png)

    return Step(picture.file, [picture.file], picture.svg + OWN, make)


def atlas_step(atlas):
    svg, table = atlas.layout()
    files = [f"atlas/{atlas.name}.png", f"atlas/{atlas.name}.atlas"]
    singles = {}
    if atlas.singles:
        for line in table.splitlines()[1:]:
            name, x, y, w, h = line.split()[:5]
            if name in atlas.sprites:
                singles[f"{atlas.singles}{name}.png"] = f"{w}x{h}+{x}+{y}"

    def make(folder):
        (folder / files[0]).write_bytes(render(svg))
        (folder / files[1]).write_text(table)
        cut = [
            part
            for file, place in singles.items()
            for part in ("(", "+clone", "-crop", place, "+repage", "-write", folder / file, "+delete", ")")
        ]
        if cut:
            run("convert", folder / files[0], *cut, "null:")

    return Step(f"atlas {atlas.name}", files + list(singles), svg + table + OWN, make)
