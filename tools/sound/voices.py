"""The spoken calls in Cantonese: what is said, by whom, and how a machine's voice becomes softer.

The words are in Jyutping, since characters leave the tone to chance: a player calls 自摸 "zi6 mo1" and 食糊 "sik6 wu2".
"""
import numpy as np

from .tones import RATE, fade

CALLS = {  # file: words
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
# The throat, its pitch and speed, and what sox does to the colour: less nose, more chest or air.
SPEAKERS = {
    "m": ("yue-latn-jyutping+m3", 92, 150, "bass +3 180 equalizer 2600 1.2q -3 treble -4 5000"),
    "f": ("yue-latn-jyutping+f2", 90, 155, "bass -2 150 equalizer 1100 1.0q -3 equalizer 3200 1.2q -2 treble -4 5000"),
    "table": ("yue-latn-jyutping+f2", 72, 150, "bass +1 180 equalizer 1100 1.0q -2 treble -4 5000"),
}
# As wide as people speak who want to be heard: tones are told apart by their pitch alone.
SPEECH = '<speak><prosody range="200%">{}</prosody></speak>'
ROOM = "highpass 100 compand 0.005,0.12 6:-60,-38,-12 -3 -90 0.02 reverb 10 50 25 100 0 -3"
LOUDNESS = -12.5
SINGLE = 0.7  # the pace of a call of one syllable: it would be over before anybody looks up


def softer(voice: np.ndarray) -> np.ndarray:
    """A throat is never quite steady, and what it says above 2 kHz is more breath than tone: a machine's buzz is that
    it is both."""
    chance = np.random.default_rng(len(voice))
    t = np.arange(len(voice))
    moments = np.arange(0, len(voice) + RATE // 12, RATE // 25)
    sway = 8 * np.sin(2 * np.pi * 5.1 / RATE * t + 1) + np.interp(t, moments, chance.normal(0, 2.5, len(moments)))
    voice = np.interp(t + sway, t, voice)

    size, step = 1024, 256
    window = np.hanning(size + 1)[:-1]
    padded = np.concatenate([np.zeros(size), voice, np.zeros(2 * size)])
    breath = np.clip((np.fft.rfftfreq(size, 1 / RATE) - 1800) / 3500, 0, 0.85)
    soft = np.zeros(len(padded))
    for at in range(0, len(padded) - size, step):
        parts = np.fft.rfft(padded[at : at + size] * window)
        air = np.abs(parts) * np.exp(2j * np.pi * chance.random(len(parts)))
        soft[at : at + size] += np.fft.irfft(parts * np.sqrt(1 - breath**2) + air * breath) * window
    return trimmed(soft[size:] * step / np.sum(window**2))


def trimmed(voice: np.ndarray) -> np.ndarray:
    """Without the silence before and after: a call has to come at once."""
    heard = np.flatnonzero(np.abs(voice) > 0.03 * np.abs(voice).max())
    return fade(voice[max(heard[0] - 200, 0) : heard[-1] + 2000], 0.002, 0.045)
