"""The spoken calls in Cantonese: their words, their speakers, and a filter that makes the synthetic voice sound softer.

The words are written in Jyutping, because the synthesizer sometimes picks the wrong tone for Chinese characters. For
example, players pronounce 自摸 "zi6 mo1" and 食糊 "sik6 wu2".
"""
import numpy as np

from .tones import RATE, fade

CALLS = {  # file name: words
    "chi": "soeng5", "chi_pai": "soeng5 paai2", "pon": "pung3", "pon_pai": "pung3 paai2",
    "kan": "gong3", "kan_open": "ming4 gong3", "kan_hidden": "am3 gong3",
    "ron": "sik6 wu2", "ron_2": "sik6 daai6 wu2", "tsumo": "zi6 mo1", "reach": "bou3 teng1", "ding": "ding1",
}
WINDS = ("dung1", "naam4", "sai1", "bak1")
TABLE = {
    "drawgame": "lau4 guk6",
    **{f"wind{k + 1}": f"{wind} fung1 hyun1" for k, wind in enumerate(WINDS)},
    **{f"round{k + 1}": f"dai6 {number} guk6" for k, number in enumerate(("jat1", "ji6", "saam1", "sei3"))},
    **{f"pos{k + 1}": f"{wind} wai2" for k, wind in enumerate(WINDS)},
}
# The synthesizer's voice, its pitch and speed, and the sox effects that make it less nasal.
SPEAKERS = {
    "m": ("yue-latn-jyutping+m3", 92, 150, "bass +3 180 equalizer 2600 1.2q -3 treble -4 5000"),
    "f": ("yue-latn-jyutping+f2", 90, 155, "bass -2 150 equalizer 1100 1.0q -3 equalizer 3200 1.2q -2 treble -4 5000"),
    "table": ("yue-latn-jyutping+f2", 72, 150, "bass +1 180 equalizer 1100 1.0q -2 treble -4 5000"),
}
# A wide pitch range makes the tones of Cantonese easier to distinguish.
SPEECH = '<speak><prosody range="200%">{}</prosody></speak>'
ROOM = "highpass 100 compand 0.005,0.12 6:-60,-38,-12 -3 -90 0.02 reverb 10 50 25 100 0 -3"
LOUDNESS = -12.5  # LUFS
SINGLE_SYLLABLE_SPEED = 0.7  # at normal speed, a call of one syllable would be too short to notice


def softened(voice: np.ndarray) -> np.ndarray:
    """Makes the voice less mechanical: its pitch varies a little, and above 2 kHz it becomes more breath than tone."""
    random = np.random.default_rng(len(voice))
    t = np.arange(len(voice))
    moments = np.arange(0, len(voice) + RATE // 12, RATE // 25)
    shift = 8 * np.sin(2 * np.pi * 5.1 / RATE * t + 1) + np.interp(t, moments, random.normal(0, 2.5, len(moments)))
    voice = np.interp(t + shift, t, voice)

    # Gives the high frequencies random phases, in short overlapping blocks.
    size, step = 1024, 256
    window = np.hanning(size + 1)[:-1]
    padded = np.concatenate([np.zeros(size), voice, np.zeros(2 * size)])
    breath = np.clip((np.fft.rfftfreq(size, 1 / RATE) - 1800) / 3500, 0, 0.85)
    result = np.zeros(len(padded))
    for start in range(0, len(padded) - size, step):
        spectrum = np.fft.rfft(padded[start : start + size] * window)
        air = np.abs(spectrum) * np.exp(2j * np.pi * random.random(len(spectrum)))
        result[start : start + size] += np.fft.irfft(spectrum * np.sqrt(1 - breath**2) + air * breath) * window
    return trimmed(result[size:] * step / np.sum(window**2))


def trimmed(voice: np.ndarray) -> np.ndarray:
    """Removes the silence before and after the words, so that a call is heard without delay."""
    audible = np.flatnonzero(np.abs(voice) > 0.03 * np.abs(voice).max())
    return fade(voice[max(audible[0] - 200, 0) : audible[-1] + 2000], 0.002, 0.045)
