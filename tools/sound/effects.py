"""The short sounds: tiles, buttons, coins and wins."""
from . import tones
from .tones import bell, drum, flute, knock, mix, pluck, sweep

C, D, E, G, A = 523.25, 587.33, 659.26, 783.99, 880.0


def win(level: int):
    notes = ((C, E, G), (C, E, G, 2 * C), (C, D, E, G, A, 2 * C, 2 * E))[level]
    length = 1.6 + 0.6 * level
    run = [(0.09 * k, 0.6, pluck(note, 1.4, 0.7)) for k, note in enumerate(notes)]
    chord = [(0.09 * len(notes), 0.35, bell(note, 1.8)) for note in (C, G, 2 * E)]
    drums = [(0.0, 0.8, drum(0.8))] + [(0.12 * k, 0.5, drum(0.5, 90)) for k in range(1, 1 + 2 * level)]
    air = [(0.0, 0.3, sweep(300, 2400, 0.5 + 0.3 * level))] if level else []
    return tones.room(mix(length, *run, *chord, *drums, *air), 0.3)


def tsumo(level: int):
    rise = [(0.07 * k, 0.5, pluck(C * 2 ** (step / 12), 0.9, 0.8)) for k, step in enumerate((0, 2, 4, 7, 9, 12)[: 4 + level])]
    return tones.room(mix(1.1 + 0.2 * level, (0, 0.4, sweep(200, 1800, 0.45)), *rise), 0.25)


EFFECTS = {  # name: (sound, loudness)
    "win1": (lambda: win(0), 0.2), "win2": (lambda: win(1), 0.22), "win3": (lambda: win(2), 0.24),
    "tsumo1": (lambda: tsumo(0), 0.17), "tsumo2": (lambda: tsumo(1), 0.18), "tsumo3": (lambda: tsumo(2), 0.19),
    "tile_open": (lambda: mix(0.2, (0, 0.7, knock(1250, 0.15, 60)), (0.035, 0.5, knock(1500, 0.12, 75))), 0.14),
    "tile_draw": (lambda: mix(0.16, (0, 0.5, knock(1750, 0.1, 95, 0.35)), (0.04, 0.3, knock(1300, 0.1, 80, 0.2))), 0.10),
    "tile_select": (lambda: knock(2100, 0.08, 110, 0.25), 0.09),
    "tile_hit": (lambda: mix(0.3, (0, 1, knock(980, 0.25, 42)), (0.002, 0.5, knock(310, 0.25, 34, 0.1)), (0.05, 0.12, knock(1500, 0.1, 90))), 0.2),
    "action": (lambda: mix(0.9, (0, 0.6, bell(A, 0.9)), (0.09, 0.6, bell(2 * E, 0.8))), 0.13),
    "cancel": (lambda: mix(0.3, (0, 0.6, pluck(G / 2, 0.3, 0.4)), (0.06, 0.5, pluck(E / 2, 0.24, 0.4))), 0.12),
    "coin": (lambda: mix(0.28, (0, 0.6, bell(2637, 0.25)), (0.05, 0.6, bell(3520, 0.22))), 0.08),
    "button": (lambda: knock(620, 0.12, 60, 0.2), 0.12),
}
