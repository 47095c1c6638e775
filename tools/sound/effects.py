"""The short sounds of tiles, buttons, coins and wins."""
from functools import partial

import numpy as np

from . import tones
from .tones import bell, drum, flute, gong, knock, mix, string, sweep

SCALE = [523.25 * 2 ** (step / 12) for step in (0, 2, 4, 7, 9, 12, 14, 16, 19, 21, 24)]  # C D E G A …


def compressed(sound, strength: float = 2.5):
    """Lowers the peak at the start of a click. Otherwise it would need much higher samples than the music to sound as loud."""
    return np.tanh(strength * sound / np.abs(sound).max())


def tile(length: float = 0.12, hardness: float = 1.0, pitch: float = 1.0, duration: float = 1.0):
    """Two tiles that touch each other: a short, dry click."""
    body = [(0, level * hardness, knock(tone * pitch, length, decay / duration, 0)) for tone, level, decay in ((1850, 0.5, 120), (3100, 0.45, 170), (4700, 0.25, 240))]
    return mix(length, *body, (0, 0.35 * hardness, knock(900 * pitch, length, 200, 1)))


def table(length: float = 0.25):
    """The table under the cloth when a tile lands on it."""
    return mix(length, (0, 1, drum(length, 135)), (0, 0.6, knock(265, length, 38, 0)))


def run(first: int, count: int, interval: float, strength: float = 0.5):
    """Plucked strings up the scale, each `interval` seconds after the one before, as parts for mix()."""
    return [(interval * k, strength * (0.7 + 0.3 * k / count), string(SCALE[first + k], 1.5)) for k in range(count)]


def win(level: int):
    """A run of strings that ends in a chord. Higher levels, for bigger hands, add drums, a gong and flutes."""
    count = 5 + 2 * level
    top = 0.055 * count
    chord = [(top + 0.02 * k, 0.5, string(pitch, 2.4, sustain=1.6)) for k, pitch in enumerate((SCALE[0] / 2, SCALE[3] / 2, SCALE[0], SCALE[2], SCALE[5]))]
    bells = [(top + 0.12 * k, 0.3, bell(SCALE[pitch], 1.6)) for k, pitch in enumerate((5, 7, 8, 10)[: 2 + level])]
    drums = [(top, 0.9, drum(0.9, 82))] + [(top + 0.16 * k, 0.4 + 0.08 * k, drum(0.5, 96)) for k in range(1, 1 + 3 * level)]
    gongs = [(top, 0.35 * level, gong(196, 1.4 + level))] if level else []
    melody = ((0.2, 3, 0.16), (0.36, 4, 0.16), (0.52, 5, 0.3), (0.82, 7, 1.1)) if level == 2 else ()
    flutes = [(top + start, 0.4, flute(SCALE[pitch], length)) for start, pitch, length in melody]
    return tones.with_reverb(mix(top + 1.5 + 0.7 * level, *run(0, count, 0.055), *chord, *bells, *drums, *gongs, *flutes), 0.3, 0.6)


def tsumo(level: int):
    """The arm swings up just before the self-drawn winning tile hits the table."""
    drum_roll = [(0.07 * k, 0.15 + 0.05 * k, drum(0.3, 110)) for k in range(3 * level)]
    return tones.with_reverb(mix(1.2, (0, 0.8, sweep(250, 2200, 0.55)), *run(level, 5 + level, 0.5 / (5 + level), 0.45), *drum_roll), 0.25, 0.5)


def coins():
    random = np.random.default_rng(12)
    falling = [(0.05 * k + random.uniform(0, 0.02), 0.8 - 0.08 * k, bell(random.uniform(2300, 3600), 0.3)) for k in range(6)]
    return mix(0.62, *falling)


def clatter():
    """Tiles that fall over one after another."""
    falls = ((0, 0.8, 1), (0.03, 0.6, 1.1), (0.055, 0.9, 0.94), (0.1, 0.5, 1.06), (0.16, 0.35, 0.98))
    return mix(0.34, *((start, level, tile(0.1, level, pitch)) for start, level, pitch in falls))


def draw(pitch: float, duration: float):
    return compressed(mix(0.2, (0, 0.08, sweep(900 * pitch, 1500 * pitch, 0.1)), (0.07 * duration, 0.7, tile(0.12, 0.7, 0.95 * pitch, duration))))


def select(pitch: float, duration: float):
    return compressed(tile(0.08, 0.7, 1.15 * pitch, duration))


def hit(pitch: float, duration: float):
    """A tile lands on the table with one edge first."""
    return compressed(mix(0.32, (0, 1, tile(0.14, 1, pitch, duration)), (0.001, 0.13, table()), (0.052 * duration, 0.16, tile(0.1, 1, 1.04 * pitch, duration))))


def variations(name: str, sound, loudness: float):
    """Four versions of a sound that is heard hundreds of times in a match. The game alternates between them."""
    versions = ("", 1, 1, 0), (2, 0.94, 1.15, -1.2), (3, 1.06, 0.88, 0.4), (4, 0.97, 1.3, -2)
    return {f"{name}.wav{number}": (partial(sound, pitch, duration), loudness + difference) for number, pitch, duration, difference in versions}


EFFECTS = {  # file name: (function, loudness in LUFS)
    "win1.wav": (lambda: win(0), -14.5), "win2.wav": (lambda: win(1), -14), "win3.wav": (lambda: win(2), -13),
    "tsumo1.wav": (lambda: tsumo(0), -16), "tsumo2.wav": (lambda: tsumo(1), -15.5), "tsumo3.wav": (lambda: tsumo(2), -15),
    "tile_open.wav": (lambda: compressed(clatter()), -21),
    **variations("tile_draw", draw, -25),
    **variations("tile_select", select, -25),
    **variations("tile_hit", hit, -20.5),
    "action.wav": (lambda: tones.with_reverb(mix(0.7, (0, 0.6, bell(SCALE[4], 0.7)), (0.09, 0.6, bell(SCALE[7], 0.6))), 0.15), -16),
    "cancel.wav": (lambda: mix(0.34, (0, 0.6, string(SCALE[3] / 2, 0.3, brightness=0.5)), (0.07, 0.5, string(SCALE[1] / 2, 0.26, brightness=0.5))), -21),
    "coin.wav": (coins, -18),
}
