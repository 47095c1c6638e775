"""Reads a score and plays it. A score is a text of named sections:

    tempo 72                 beats a minute
    order A B A C            how the sections follow each other
    [A]
    flute  e5 . d5 c5 | a4 . . -      one word is half a beat: a pitch, . holds it, - is a rest; | is for the eye
    pluck  c4 g4 c5 e5 …
    bass, pad, bell, drum, wood       likewise; drum and wood take x

A loop ends where it begins: what rings on at its end is heard at its start.
"""
import re

import numpy as np

from . import tones

STEPS = {"c": 0, "d": 2, "e": 4, "f": 5, "g": 7, "a": 9, "b": 11}
PLAYERS = {
    "flute": (lambda p, s: tones.flute(p, s * 1.05), 0.20),
    "pluck": (lambda p, s: tones.pluck(p, max(s, 1.6), 0.45), 0.30),
    "soft": (lambda p, s: tones.pluck(p, max(s, 1.8), 0.15), 0.26),
    "bass": (lambda p, s: tones.pluck(p, max(s, 1.4), 0.05), 0.42),
    "pad": (lambda p, s: tones.pad(p, s * 1.15), 0.085),
    "bell": (lambda p, s: tones.bell(p, 2.2), 0.10),
    "drum": (lambda p, s: tones.drum(), 0.30),
    "wood": (lambda p, s: tones.knock(880, 0.12, 70, 0.15), 0.07),
}


def pitch(name: str) -> float:
    match = re.fullmatch(r"([a-g])(#?)(\d)", name)
    if not match:
        raise ValueError(f"{name} is no pitch")
    note = STEPS[match[1]] + (match[2] == "#") + 12 * (int(match[3]) + 1)
    return 440 * 2 ** ((note - 69) / 12)


def read(text: str):
    tempo, order, sections, section = 80, [], {}, None
    for line in text.splitlines():
        line = line.split(";")[0].strip()
        if not line:
            continue
        if line.startswith("["):
            section = sections.setdefault(line.strip("[]"), {})
        elif section is None:
            word, *values = line.split()
            tempo, order = (float(values[0]), order) if word == "tempo" else (tempo, values)
        else:
            player, *notes = line.replace("|", " ").split()
            section.setdefault(player, []).extend(notes)
    return tempo, order, sections


def play(text: str) -> np.ndarray:
    tempo, order, sections = read(text)
    step = 30 / tempo
    known, parts, start = {}, [], 0
    for name in order:
        section = sections[name]
        length = max(len(notes) for notes in section.values())
        for player, notes in section.items():
            make, level = PLAYERS[player]
            for i, note in enumerate(notes):
                if note in ".-":
                    continue
                held = 1
                while i + held < len(notes) and notes[i + held] == ".":
                    held += 1
                key = (player, note, held)
                if key not in known:
                    known[key] = make(0 if note == "x" else pitch(note), held * step)
                # Nobody plays like a clock.
                late = 0.006 * ((i * 7 + len(parts)) % 5) / 5
                parts.append((start + i * step + late, level * (1 if i % 8 == 0 else 0.86), known[key]))
        start += length * step
    whole = tones.mix(start + 4, *parts)
    end = int(start * tones.RATE)
    loop = whole[:end].copy()
    loop[: len(whole) - end] += whole[end:]
    return tones.room(loop, 0.2, round_trip=True)
