"""Letters, lists and books."""
from ..style import BRUSH, INK, KAI, at, box, line, outline, text
from .parts import *

paper = lambda colour="#f8e6c2": material(colour, rough=0.55)


def wax_seal(r, word, **place):
    """A seal that faces the viewer, with a character in its middle."""
    wax = material("#b81a10", rough=0.28, Clearcoat=0.6)
    edge = lambda angle, z: 1 + 0.035 * sin(5 * angle) + 0.03 * sin(3 * angle + 1)
    body = lathe([(0, 0), (r, 0), (r * 1.06, 0.05), (r * 0.98, 0.1), (r * 0.76, 0.1), (r * 0.7, 0.07), (0, 0.07)], wax, wave=edge, turn=(90, 0, 0))
    sign = sheet(r * 1.3, r * 1.3, picture(200, 200, text(word, 100, 158, 168, "#ffcf7a", KAI, 8)), at=(0, -0.075, 0))
    return group(body, sign, **place)


def seal():
    wax_seal(1, "信")
    return View(above=6)


def letter():
    """An envelope with a gold edge and a wax seal."""
    cream, shade, g = paper("#fbecca"), paper("#e9cc96"), gold()
    flap = [(-0.87, 1.2), (-0.12, 0.48), (0.12, 0.48), (0.87, 1.2)]
    group(
        block(1.8, 0.2, 1.24, cream, bevel=0.09),
        plate([[(-0.84, 0.07), (0.84, 0.07), (0.1, 0.72), (-0.1, 0.72)]], 0.06, shade, bevel=0.025, at=(0, -0.1, 0)),
        plate([flap], 0.1, cream, bevel=0.045, at=(0, -0.15, 0)),
        sharp(tube([(x * 0.9, -0.19, z * 0.92 + 0.07) for x, z in flap], 0.024, g)),
        wax_seal(0.36, "信", at=(0, -0.2, 0.54)),
        turn=(-8, -5, 8),
    )


def open_letter():
    """An open envelope with a sheet of paper in it."""
    cream, shade, g = paper("#fbecca"), paper("#e9cc96"), gold()
    words = box(0, 0, 300, 240, 0, "#fff6e2") + line("M40 44H260M40 92H260M40 140H190", "#c0935a", 14) + box(214, 128, 40, 40, 6, "#c8311d")
    group(
        plate([[(-0.86, 1.16), (0.86, 1.16), (0.12, 1.92), (-0.12, 1.92)]], 0.06, shade, bevel=0.025, at=(0, 0.1, 0)),
        block(1.8, 0.06, 1.24, shade, bevel=0.025, at=(0, 0.07, 0)),
        block(1.5, 0.04, 1.3, cream, bevel=0.015, at=(0, -0.01, 0.34), turn=(0, 3, 0)),
        sheet(1.44, 1.15, picture(300, 240, words), at=(0, -0.035, 1.02), turn=(0, 3, 0)),
        plate([[(-0.9, 0), (0.9, 0), (0.9, 1.18), (0, 0.5), (-0.9, 1.18)]], 0.1, cream, bevel=0.045, at=(0, -0.12, 0)),
        plate([[(-0.84, 0.05), (0.84, 0.05), (0.1, 0.66), (-0.1, 0.66)]], 0.06, shade, bevel=0.025, at=(0, -0.17, 0)),
        sharp(tube([(-0.82, -0.17, 1.09), (0, -0.17, 0.47), (0.82, -0.17, 1.09)], 0.02, g)),
        turn=(-8, -4, 8),
    )


def missions():
    """A list on a board, with everything ticked."""
    ticks, lines = material("#0f8a52", rough=0.25, Clearcoat=0.6), material("#c69a5c", rough=0.5)
    parts = [
        block(1.42, 0.14, 1.8, lacquer(), bevel=0.07),
        block(1.2, 0.08, 1.5, paper(), bevel=0.03, at=(0, -0.09, 0.1)),
        block(0.62, 0.16, 0.22, gold(), bevel=0.06, at=(0, -0.14, 1.58)),
        tube([(-0.17, -0.12, 1.76), (-0.1, -0.12, 1.92), (0.1, -0.12, 1.92), (0.17, -0.12, 1.76)], 0.05, gold()),
    ]
    for z in (1.24, 0.82, 0.4):
        parts.append(sharp(tube([(-0.48, -0.16, z + 0.02), (-0.36, -0.16, z - 0.12), (-0.1, -0.16, z + 0.18)], 0.075, ticks)))
        parts.append(tube([(0.14, -0.13, z), (0.44, -0.13, z)], 0.055, lines))
    group(*parts, turn=(-8, 6, -10))


def rule_book():
    """A bound book that stands, turned a little to show its pages."""
    cover = material("#17488c", rough=0.35, bump=0.05, grain=60, Clearcoat=0.5)
    title = box(0, 0, 100, 260, 6, "#fff4dc") + outline(8, 8, 84, 244, 2, "#c23a22", 5) + text("規", 50, 116, 76, INK, KAI, 3) + text("則", 50, 208, 76, INK, KAI, 3)
    parts = [
        block(1.3, 0.34, 1.7, paper("#fbe9c6"), bevel=0.03, at=(0, 0, 0.05)),
        *(block(1.4, 0.08, 1.8, cover, bevel=0.035, at=(0, y, 0)) for y in (-0.2, 0.2)),
        block(0.1, 0.46, 1.8, cover, bevel=0.04, at=(-0.68, 0, 0)),
        sheet(0.44, 1.14, picture(100, 260, title), at=(0.26, -0.245, 1.0)),
    ]
    for z in (0.2, 0.67, 1.13, 1.6):
        parts.append(tube([(-0.74, -0.12, z), (-0.7, -0.25, z), (-0.44, -0.25, z)], 0.026, gold()))
    parts.append(tube([(-0.44, -0.25, 0.04), (-0.44, -0.25, 1.76)], 0.026, gold()))
    for x, z in ((0.6, 0.1), (0.6, 1.7)):
        parts.append(block(0.22, 0.13, 0.22, gold(), bevel=0.03, at=(x, -0.2, z - 0.11)))
    group(*parts, turn=(-6, 0, -28))


def open_book(draw_left, draw_right, **place):
    """An open book with a drawing of 300 x 400 on each page."""
    parts = []
    for side, draw in ((-1, draw_left), (1, draw_right)):
        steps = [i / 12 for i in range(13)]
        rise = lambda t: 0.16 * (1 - (1 - min(t * 3.2, 1)) ** 2) * (1 - 0.55 * t)  # a page bends up beside the middle
        ends = lambda z: [(side * 1.25 * t, z, 0) for t in steps]
        top = [(side * 1.25 * t, y, 0.1 + rise(t)) for t in steps for y in (-0.85, 0.85)]
        low = [(side * 1.25 * t, y, 0.03) for t in steps for y in (-0.85, 0.85)]
        n = len(top)
        faces = [(2 * i, 2 * i + 2, 2 * i + 3, 2 * i + 1) for i in range(12)]
        sides = [(2 * i + k, 2 * i + 2 + k, n + 2 * i + 2 + k, n + 2 * i + k) for i in range(12) for k in (0, 1)] + [(n - 2, n - 1, 2 * n - 1, 2 * n - 2)]
        parts.append(mesh(top + low, faces + sides, paper(), smooth=False))
        page = mesh([(x, y, z + 0.004) for x, y, z in top], faces, picture(300, 400, draw))
        layer = page.data.uv_layers.new()
        for loop, corner in zip(page.data.loops, layer.data):
            t, y = steps[loop.vertex_index // 2], loop.vertex_index % 2
            corner.uv = (t if side > 0 else 1 - t, y)
        parts.append(page)
        parts.append(block(1.34, 1.84, 0.06, lacquer(), bevel=0.025, at=(side * 0.66, 0, 0)))
    return group(*parts, **place)


def picture_guide():
    """An open book with pictures of tiles."""
    tile_at = lambda x, y, number: at(x, y, tiles.whole_tile(number), 0.44)
    page = box(0, 0, 300, 400, 0, "#fbeecf")
    lines = lambda y: line(f"M40 {y}H260M40 {y + 40}H190", "#c0935a", 14)
    felt = lambda y: box(24, y, 252, 196, 14, "#1a7a58")
    open_book(
        page + felt(30) + tile_at(38, 46, 31) + tile_at(156, 46, 32) + lines(280),
        page + lines(70) + felt(170) + tile_at(38, 186, 9) + tile_at(156, 186, 27),
        turn=(42, 0, -10),
    )
    return View(above=20)


def calligraphy():
    """A scroll with a written character, a brush and an ink stone."""
    character = box(0, 0, 300, 360, 0, "#fbeecf") + outline(14, 14, 272, 332, 0, "#d3a75e", 6) + text("文", 150, 266, 250, "#1d1613", BRUSH, 7) + box(226, 296, 42, 42, 6, "#c8311d")
    knob = [(0, 0), (0.13, 0), (0.15, 0.03), (0.15, 0.08), (0.09, 0.11), (0.12, 0.17), (0.1, 0.23), (0, 0.25)]
    roller = lambda z: group(
        rod(0.1, -0.86, 0.86, lacquer(), turn=(0, 90, 0)),
        *(lathe(knob, gold(), turn=(0, 90 * side, 0), at=(side * 0.84, 0, 0)) for side in (-1, 1)),
        at=(0, 0, z),
    )
    group(sheet(1.5, 1.8, picture(300, 360, character), at=(0, 0, 1.0)), block(1.5, 0.03, 1.8, paper("#d9b887"), bevel=0.01, at=(0, 0.03, 0.1)), roller(0.1), roller(1.9), turn=(-12, -3, 8))
    stone = material("#20242c", rough=0.3, Clearcoat=0.5)
    group(block(0.78, 0.6, 0.22, stone, bevel=0.08), lathe([(0, 0.22), (0.2, 0.22), (0.25, 0.26), (0.28, 0.22)], stone), at=(0.66, -0.72, 0), turn=(0, 0, -14))
    group(
        lathe([(0, 0), (0.02, 0.05), (0.12, 0.26), (0.1, 0.42), (0, 0.42)], material("#2a1a12", rough=0.5)),
        rod(0.115, 0.4, 0.56, gold()),
        rod(0.085, 0.56, 1.6, material("#d08a3e", rough=0.35, Clearcoat=0.5)),
        rod(0.1, 1.6, 1.72, gold()),
        at=(0.56, -0.74, 0.24),
        turn=(-8, 20, 0),
    )
