"""Instruments and effects as arrays of samples: everything that sounds in the game is made of these.

An instrument is called with a pitch in Hz and a length in seconds. One that can glide takes `rise`: it comes to its
pitch from so many half tones below.
"""
import numpy as np

RATE = 44100


def seconds(length: float) -> np.ndarray:
    return np.arange(int(length * RATE)) / RATE


def fade(sound: np.ndarray, start: float = 0.003, end: float = 0.02) -> np.ndarray:
    sound = sound.copy()
    a, b = int(start * RATE), min(int(end * RATE), len(sound))
    sound[:a] *= np.linspace(0, 1, a)
    sound[len(sound) - b :] *= np.linspace(1, 0, b)
    return sound


def turns(t: np.ndarray, pitch: float, rise: float, waver=0.0) -> np.ndarray:
    """How often a tone has swung by each moment; `waver` is its vibrato."""
    return np.cumsum(pitch * 2 ** (-rise / 12 * np.exp(-t / 0.045)) * (1 + waver)) / RATE


def string(pitch: float, length: float, rise: float = 0, bright: float = 1.0, ring: float = 1.0, place: float = 0.13) -> np.ndarray:
    """A plucked string: overtones by the place where it is plucked, the high ones gone first."""
    t = seconds(length)
    swung = 2 * np.pi * turns(t, pitch, rise)
    ring *= 1.5 * (262 / pitch) ** 0.55
    sound = np.zeros(len(t))
    for n in range(1, min(26, int(11000 / pitch)) + 1):
        level = np.sin(np.pi * n * place) / n ** (1.9 - 0.8 * bright)
        stretched = n * np.sqrt(1 + 0.00012 * n * n)
        last = ring / (1 + 0.16 * n**1.2)
        heard = slice(int(8 * last * RATE))
        # Two ways to swing, a little apart, make the tone live.
        swing = np.sin(stretched * swung[heard]) + 0.35 * np.sin(stretched * 1.0011 * swung[heard] + n)
        sound[heard] += level * np.exp(-t[heard] / last) * swing
    nail = np.random.default_rng(int(pitch)).normal(0, 1, len(t)) * np.exp(-t * 420)
    return fade(sound / np.abs(sound).max() + 0.07 * bright * nail, 0.0012, min(0.12, length / 3))


def flute(pitch: float, length: float, rise: float = 0, breath: float = 0.05, edge: float = 1.0) -> np.ndarray:
    """A bamboo flute: vibrato comes late, breath always."""
    t = seconds(length)
    swing = np.sin(2 * np.pi * 4.9 * t + pitch) * np.clip((t - 0.25) / 0.5, 0, 1)
    swung = 2 * np.pi * turns(t, pitch, max(rise, 0.4), 0.0032 * swing)
    tone = sum(level * np.sin(n * swung) for n, level in ((1, 1), (2, 0.28 * edge), (3, 0.16 * edge), (4, 0.05 * edge), (5, 0.03 * edge)))
    air = band(np.random.default_rng(int(pitch)).normal(0, 1, len(t)), 0.8 * pitch, 4.5 * pitch)
    puff = 1 + 2.5 * np.exp(-t / 0.05)
    swell = (0.82 + 0.18 * np.sin(np.pi * np.minimum(t / max(length, 0.1), 1))) * (1 + 0.06 * swing)
    return fade((tone * swell + breath * puff * air) / 1.35, 0.05, min(0.14, length / 3))


def pad(pitch: float, length: float) -> np.ndarray:
    """Many soft strings far away, heard from two sides."""
    t = seconds(length)
    sides = []
    for side in (0, 1):
        tone = np.zeros(len(t))
        for k, apart in enumerate((0.9975, 1, 1.0031)):
            swung = 2 * np.pi * pitch * apart * t + 2.1 * k + 1.3 * side
            tone += np.sin(swung) + 0.34 * np.sin(2 * swung + k) + 0.12 * np.sin(3 * swung + side)
        sides.append(fade(tone / 4, min(0.8, length / 3), min(1.1, length / 3)))
    return np.stack(sides)


def bell(pitch: float, length: float) -> np.ndarray:
    t = seconds(length)
    parts = ((1, 1, 2.4), (1.003, 0.4, 2.8), (2.76, 0.42, 5), (5.4, 0.16, 9), (8.9, 0.05, 14))
    return fade(sum(level * np.sin(2 * np.pi * pitch * ratio * t) * np.exp(-t * decay) for ratio, level, decay in parts) / 1.7, 0.0012, 0.1)


def gong(pitch: float, length: float) -> np.ndarray:
    """Bronze that blooms after the stroke."""
    t = seconds(length)
    parts = ((1, 1, 1.2, 0), (1.51, 0.6, 1.6, 0.02), (2.09, 0.7, 2, 0.05), (2.97, 0.5, 2.4, 0.09), (4.16, 0.4, 3, 0.12), (5.43, 0.3, 3.6, 0.14))
    tone = sum(level * np.sin(2 * np.pi * pitch * ratio * t + ratio) * np.exp(-t * decay) * (1 - np.exp(-t / (late + 0.002)))
               for ratio, level, decay, late in parts)
    return fade(tone / 2.2, 0.002, 0.3)


def knock(pitch: float, length: float, dull: float = 45, click: float = 0.5, seed: int = 3) -> np.ndarray:
    """Two hard things that meet: a short body and a click."""
    t = seconds(length)
    body = np.sin(2 * np.pi * pitch * t) * np.exp(-t * dull) + 0.6 * np.sin(2 * np.pi * pitch * 2.31 * t) * np.exp(-t * dull * 1.4)
    noise = band(np.random.default_rng(seed).normal(0, 1, len(t)), 900, 9000) * np.exp(-t * 260)
    return fade(body * 0.7 + noise * click, 0.0005, 0.01)


def drum(length: float = 0.7, pitch: float = 74) -> np.ndarray:
    """A large drum, struck softly: the skin's tone falls, the stick is hardly heard."""
    t = seconds(length)
    skin = np.sin(2 * np.pi * (pitch * t + 0.9 * (1 - np.exp(-t * 28)))) * np.exp(-t * 8)
    rim = np.sin(2 * np.pi * pitch * 1.59 * t) * np.exp(-t * 15)
    stick = band(np.random.default_rng(5).normal(0, 1, len(t)), 150, 1400) * np.exp(-t * 70)
    return fade(skin + 0.35 * rim + 0.25 * stick, 0.001, 0.1)


def shaker(length: float = 0.12) -> np.ndarray:
    t = seconds(length)
    return fade(band(np.random.default_rng(7).normal(0, 1, len(t)), 4500, 11000) * np.sin(np.pi * t / length) ** 3, 0.01)


def sweep(low: float, high: float, length: float) -> np.ndarray:
    """A rush of air that rises or falls."""
    t = seconds(length)
    noise = band(np.random.default_rng(9).normal(0, 1, len(t)), 60, 1200)
    pitch = low * (high / low) ** (t / length)
    return fade(noise * np.sin(2 * np.pi * np.cumsum(pitch) / RATE) * np.sin(np.pi * t / length) ** 2, 0.01, 0.05)


def band(noise: np.ndarray, low: float, high: float) -> np.ndarray:
    """What lies between two pitches, as loud as the whole was."""
    parts = np.fft.rfft(noise)
    pitch = np.fft.rfftfreq(len(noise), 1 / RATE)
    parts *= 1 / (1 + (low / np.maximum(pitch, 1)) ** 4) / (1 + (pitch / high) ** 4)
    kept = np.fft.irfft(parts, len(noise))
    return kept / max(np.std(kept), 1e-9)


def mix(length: float, *parts) -> np.ndarray:
    """Parts are (start in seconds, loudness, sound); what lasts longer is cut."""
    whole = np.zeros(int(length * RATE))
    for start, level, sound in parts:
        at = int(start * RATE)
        room = len(whole) - at
        if room > 0:
            whole[at : at + len(sound)] += level * sound[:room]
    return whole


def echoes(size: float, side: int) -> np.ndarray:
    """What a room answers to a clap: first the walls, then a haze that grows dull before it is gone."""
    t = seconds(2.2 * size)
    noise = np.random.default_rng(40 + side)
    haze = sum(band(noise.normal(0, 1, len(t)), low, high) * level * np.exp(-t * 6.9 / (size * last))
               for low, high, level, last in ((150, 600, 0.8, 2.2), (600, 2400, 0.7, 1.7), (2400, 8000, 0.35, 0.9)))
    haze *= np.minimum(t / (0.03 * size), 1)
    for delay, level in ((0.013, 9), (0.019, -7), (0.029, 6), (0.041, -5)):
        haze[int(delay * size * RATE * (1 + 0.07 * side))] += level
    return haze / np.sqrt(np.sum(haze**2))


def room(sound: np.ndarray, share: float = 0.22, size: float = 0.35, side: int = 0) -> np.ndarray:
    """The sound in a room; longer than before by what rings on."""
    answer = share * echoes(size, side)
    points = 1 << (2 * len(answer)).bit_length()
    answering = np.fft.rfft(answer, points)
    whole = np.concatenate([sound, np.zeros(points)])
    step = points - len(answer)
    for at in range(0, len(sound), step):
        whole[at : at + points] += np.fft.irfft(np.fft.rfft(sound[at : at + step], points) * answering, points)
    return whole[: len(sound) + len(answer)]


def heard(sound: np.ndarray, moment: float = 0.4) -> float:
    """How loud its loudest moment is to an ear, in decibels below the loudest there can be (LUFS): what is high counts
    more, what is very low hardly at all. A sound with one row is heard in both ears."""
    ears = np.atleast_2d(sound)
    ears = np.pad(ears, ((0, 0), (0, max(0, int(moment * RATE) - ears.shape[1]))))
    z = np.exp(-2j * np.pi * np.fft.rfftfreq(ears.shape[1], 48000 / RATE))  # the curve is given for 48 kHz
    head = (1.535125 - 2.691696 * z + 1.198393 * z**2) / (1 - 1.690659 * z + 0.732481 * z**2)
    low = (1 - z) ** 2 / (1 - 1.990047 * z + 0.990072 * z**2)
    power = np.sum(np.fft.irfft(np.fft.rfft(ears) * head * low, ears.shape[1]) ** 2, 0) * (2 / len(ears))
    sums = np.concatenate([[0], np.cumsum(power)])
    length = int(moment * RATE)
    return 10 * np.log10(max(np.max(sums[length:] - sums[:-length]) / length, 1e-12)) - 0.691


def even(sound: np.ndarray, loudness: float, moment: float = 0.4) -> np.ndarray:
    """As loud as that to an ear, with soft peaks: nothing clips."""
    return np.tanh(sound * 10 ** ((loudness - heard(sound, moment)) / 20) / 0.9) * 0.9


def centred(ears: np.ndarray) -> np.ndarray:
    """Both ears hear as much."""
    levels = np.array([heard(ear, ears.shape[1] / RATE) for ear in ears])
    return ears * 10 ** ((levels.mean() - levels) / 20)[:, None]
