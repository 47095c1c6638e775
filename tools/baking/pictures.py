"""The steps for pictures: renders the drawings of tools/art as atlases and as single pictures."""
from concurrent.futures import ThreadPoolExecutor
from contextlib import suppress
from functools import cache
from pathlib import Path

from . import models
from .step import BakeError, Step, run

sources = ["tools/art"]
tools = ["librsvg-2.so.2", "convert"]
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

    # Loads the library before the steps run in parallel: if several threads use it for the first time at once, it fails.
    with suppress(BakeError):  # the steps themselves report what is missing
        render('<svg xmlns="http://www.w3.org/2000/svg" width="1" height="1"/>')
    return [*map(atlas_step, drawing.atlases), *map(picture_step, drawing.pictures)]


@cache
def installed(font: str) -> bool:
    return font in run("fc-list", font, "family").decode()


def missing_fonts(svg: str) -> list[str]:
    """The fonts that are not installed. Without this check, they would silently be replaced by others."""
    return [f"{font} ({package})" for font, package in FONT_PACKAGES.items() if font in svg and not installed(font)]


def render(svg: str):
    """Returns a cairo surface with the drawing."""
    try:
        import gi

        gi.require_version("Rsvg", "2.0")
        import cairo
        from gi.repository import Gio, GLib, Rsvg
    except (ImportError, ValueError) as error:
        raise BakeError(f"{error}; run tools/install_packages") from None
    if fonts := missing_fonts(svg):
        raise BakeError(f"missing fonts: {', '.join(fonts)}; run tools/install_packages")
    stream = Gio.MemoryInputStream.new_from_bytes(GLib.Bytes.new(models.insert(svg).encode()))
    try:
        drawing = Rsvg.Handle.new_from_stream_sync(stream, None, Rsvg.HandleFlags.FLAG_UNLIMITED, None)
        _, width, height = drawing.get_intrinsic_size_in_pixels()
        surface, area = cairo.ImageSurface(cairo.FORMAT_ARGB32, round(width), round(height)), Rsvg.Rectangle()
        area.width, area.height = width, height
        drawing.render_document(cairo.Context(surface), area)
    except GLib.Error as error:
        raise BakeError(error.message) from None
    return surface


def render_together(drawings: dict[tuple[int, int], str], width: int, height: int):
    """Renders each drawing separately, because filters take much longer in a large picture, and then puts them together."""
    import cairo

    atlas = cairo.ImageSurface(cairo.FORMAT_ARGB32, width, height)
    canvas = cairo.Context(atlas)
    with ThreadPoolExecutor(4) as parallel:
        for position, surface in zip(drawings, parallel.map(render, drawings.values())):
            canvas.set_source_surface(surface, *position)
            canvas.paint()
    return atlas


def picture_step(picture):
    def make(folder):
        file = folder / picture.file
        png = file.with_suffix(".png")
        render(picture.svg).write_to_png(png)
        if png != file:
            run("convert", png, "-quality", 93, file)
            png.unlink()

    return Step(picture.file, [picture.file], picture.svg + models.sources(picture.svg) + THIS_FILE, make)


def atlas_step(atlas):
    drawings, table = atlas.layout()
    source = "".join(drawings.values())
    files = [f"atlas/{atlas.name}.png", f"atlas/{atlas.name}.atlas"]
    single_files = {}  # the rectangle of each sprite that is also saved as a file
    if atlas.singles:
        for line in table.splitlines()[1:]:
            name, *rectangle = line.split()[:5]
            if name in atlas.sprites:
                single_files[f"{atlas.singles}{name}.png"] = [int(number) for number in rectangle]

    def make(folder):
        surface = render_together(drawings, *map(int, table.split()[2:4]))
        surface.write_to_png(folder / files[0])
        (folder / files[1]).write_text(table)
        for file, rectangle in single_files.items():
            surface.create_for_rectangle(*rectangle).write_to_png(folder / file)

    return Step(f"atlas {atlas.name}", files + list(single_files), source + table + models.sources(source) + THIS_FILE, make)
