"""Instruments and effects as arrays of samples: everything that sounds in the game is made of these."""
import numpy as np

RATE = 32000


def seconds(length: float) -> np.ndarray:
    return np.arange(int(length * RATE)) / RATE


def fade(sound: np.ndarray, start: float = 0.003, end: float = 0.02) -> np.ndarray:
    sound = sound.copy()
    a, b = int(start * RATE), min(int(end * RATE), len(sound))
    sound[:a] *= np.linspace(0, 1, a)
    sound[len(sound) - b :] *= np.linspace(1, 0, b)
    return sound


def pluck(pitch: float, length: float, bright: float = 0.5, seed: int = 1) -> np.ndarray:
    """A plucked string: noise that runs around a loop and loses its edges."""
    period = int(round(RATE / pitch))
    loop = np.random.default_rng(seed).uniform(-1, 1, period)
    for _ in range(int((1 - bright) * 6) + 1):
        loop = (loop + np.roll(loop, 1)) / 2
    rounds = []
    for _ in range(int(length * RATE) // period + 1):
        rounds.append(loop)
        loop = 0.4985 * (loop + np.roll(loop, 1))
    sound = np.concatenate(rounds)[: int(length * RATE)]
    return fade(sound / max(np.abs(sound).max(), 1e-6), 0.001, 0.08)


def flute(pitch: float, length: float) -> np.ndarray:
    t = seconds(length)
    waver = 1 + 0.0045 * np.sin(2 * np.pi * 5.2 * t) * np.minimum(t / 0.35, 1)
    phase = 2 * np.pi * pitch * np.cumsum(waver) / RATE
    tone = np.sin(phase) + 0.32 * np.sin(2 * phase) + 0.12 * np.sin(3 * phase)
    breath = np.random.default_rng(int(pitch)).normal(0, 0.02, len(t))
    return fade((tone + breath) / 1.5, 0.07, min(0.16, length / 3))


def pad(pitch: float, length: float) -> np.ndarray:
    t = seconds(length)
    tone = sum(np.sin(2 * np.pi * pitch * detune * t + k) / (k + 1) for k, detune in enumerate((1, 1.003, 0.997, 2.001)))
    return fade(tone / 2.2, min(0.7, length / 3), min(0.9, length / 3))


def bell(pitch: float, length: float) -> np.ndarray:
    t = seconds(length)
    parts = ((1, 1, 3), (2.76, 0.5, 5), (5.4, 0.25, 8), (8.9, 0.12, 12))
    return fade(sum(level * np.sin(2 * np.pi * pitch * ratio * t) * np.exp(-t * decay) for ratio, level, decay in parts) / 1.6, 0.001)


def knock(pitch: float, length: float, dull: float = 45, click: float = 0.5, seed: int = 3) -> np.ndarray:
    """Two hard things that meet: a short body and a click."""
    t = seconds(length)
    body = np.sin(2 * np.pi * pitch * t) * np.exp(-t * dull) + 0.6 * np.sin(2 * np.pi * pitch * 2.31 * t) * np.exp(-t * dull * 1.4)
    noise = np.random.default_rng(seed).normal(0, 1, len(t)) * np.exp(-t * 260)
    return fade(body * 0.7 + noise * click, 0.0005, 0.01)


def drum(length: float = 0.6, pitch: float = 74) -> np.ndarray:
    t = seconds(length)
    return fade(np.sin(2 * np.pi * pitch * (t + 0.012 * (1 - np.exp(-t * 40)))) * np.exp(-t * 9), 0.001)


def sweep(low: float, high: float, length: float) -> np.ndarray:
    """A rush of air that rises or falls."""
    t = seconds(length)
    noise = np.random.default_rng(9).normal(0, 1, len(t))
    pitch = low * (high / low) ** (t / length)
    return fade(noise * np.sin(2 * np.pi * np.cumsum(pitch) / RATE) * np.sin(np.pi * t / length) ** 2 * 0.5, 0.01, 0.05)


def mix(length: float, *parts) -> np.ndarray:
    """Parts are (start in seconds, loudness, sound); what lasts longer is cut."""
    whole = np.zeros(int(length * RATE))
    for start, level, sound in parts:
        at = int(start * RATE)
        room = len(whole) - at
        if room > 0:
            whole[at : at + len(sound)] += level * sound[:room]
    return whole


def room(sound: np.ndarray, share: float = 0.22, round_trip: bool = False) -> np.ndarray:
    """Echoes of a small room. `round_trip`: what rings on at the end is heard at the start, for loops without a seam."""
    tail = np.zeros(len(sound) if round_trip else len(sound) + RATE // 2)
    for k, (delay, level) in enumerate(((0.031, 0.6), (0.047, 0.5), (0.073, 0.42), (0.109, 0.32), (0.163, 0.24), (0.241, 0.16), (0.353, 0.1))):
        step = int(delay * RATE)
        if round_trip:
            tail += level * np.roll(sound, step)
        else:
            tail[step : step + len(sound)] += level * sound[: len(tail) - step]
    whole = tail * share
    whole[: len(sound)] += sound
    return whole


def even(sound: np.ndarray, loudness: float) -> np.ndarray:
    """To this loudness (root mean square of the louder half), with soft peaks: nothing clips."""
    level = np.sqrt(np.mean(np.sort(sound**2)[len(sound) // 2 :]))
    return np.tanh(sound * loudness / max(level, 1e-9) * 0.9) * 0.9
