"""Reads a score and plays it. Scores are written in numbers, as singers in China do:

    key D4                   where 1 lies
    tempo 72                 beats a minute, four to a bar
    order A B A C            how the sections follow each other
    [A]
    chords  1 | 6 | 2 5 | 1              the key's own triads
    flute   3 - 56 1' | 2' - - 0 | …     1 to 7; ' is an octave up, a comma one down; - holds, 0 rests
    zheng   a, c a' b                    a, b, c are the notes of the chord, * is all of them
    drum    x 0 0 0                      drum, wood and shaker take x

The words of a bar share its time evenly, and so do the notes of a word. A line that is shorter than its section
starts over. ^3 comes from below, 3~ is struck again and again. Every piece is a loop: what rings on at its end is
heard at its start.
"""
import re
from dataclasses import dataclass, replace
from functools import partial

import numpy as np

from . import tones

MAJOR = (0, 2, 4, 5, 7, 9, 11)
LETTERS = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}
NOTE = re.compile(r"(\^?)([1-7abc*x0-])([',]*)(~?)")
REACH = 8  # seconds that a last note may ring on


@dataclass
class Player:
    make: object  # (pitch, length, rise) -> samples
    level: float
    side: float = 0  # -1 left, 1 right
    octave: int = 0
    rings: float = 0  # a struck string sounds at least so long
    fold: int = 5  # chords from here on lie an octave lower, so that accompaniments move little


def struck(sound):
    return lambda pitch, length, rise: sound()


PLAYERS = {
    "flute": Player(partial(tones.flute, breath=0.05), 0.17, -0.15),
    "xiao": Player(partial(tones.flute, breath=0.09, edge=0.5), 0.2, -0.2),
    "zheng": Player(partial(tones.string, bright=0.8, ring=1.5), 0.28, 0.35, rings=3),
    "pipa": Player(partial(tones.string, bright=1.15, ring=0.7, place=0.09), 0.34, -0.35, rings=1.4),
    "harp": Player(partial(tones.string, bright=0.4, ring=1.4, place=0.3), 0.18, -0.45, rings=2.6),
    "bass": Player(partial(tones.string, bright=0.6, ring=0.8, place=0.2), 0.24, 0, -2, rings=1.6, fold=8),
    "pad": Player(lambda pitch, length, rise: tones.pad(pitch, length + 0.8), 0.14, 0, -1),
    "bell": Player(lambda pitch, length, rise: tones.bell(pitch, 2.6), 0.13, 0.5, 1),
    "drum": Player(struck(tones.drum), 0.2, -0.1),
    "wood": Player(struck(lambda: tones.knock(880, 0.14, 60, 0.12)), 0.12, 0.4),
    "shaker": Player(struck(tones.shaker), 0.045, -0.5),
}


@dataclass
class Note:
    start: float  # in bars
    length: float
    sign: str
    octave: int = 0
    rise: float = 0
    again: bool = False


def read(text: str):
    head, sections, section = {"tempo": ["80"], "key": ["C4"]}, {}, None
    for line in text.splitlines():
        words = line.split(";")[0].split()
        if not words:
            continue
        if words[0].startswith("["):
            section = sections.setdefault(words[0].strip("[]"), {})
        elif section is None:
            head[words[0]] = words[1:]
        else:
            section[words[0]] = [bar.split() for bar in " ".join(words[1:]).strip("| ").split("|")]
    return head, sections


def notes(bars: list[list[str]], length: int) -> list[Note]:
    """The notes of a line, repeated until it fills so many bars."""
    found: list[Note] = []
    for number in range(length):
        words = bars[number % len(bars)]
        if len(words) not in (1, 2, 4, 8, 16):
            raise ValueError(f"bar {number % len(bars) + 1} has {len(words)} words: {' '.join(words)}")
        for at, word in enumerate(words):
            signs = NOTE.findall(word)
            if "".join(map("".join, signs)) != word:
                raise ValueError(f"{word} is no note")
            share = 1 / len(words) / len(signs)
            for k, (rise, sign, octave, again) in enumerate(signs):
                start = number + at / len(words) + k * share
                if sign == "-" and found:
                    found[-1].length = start + share - found[-1].start
                else:
                    found.append(Note(start, share, sign, octave.count("'") - octave.count(","), 2 if rise else 0, bool(again)))
    return [note for note in found if note.sign not in "0-"]


def half_tones(note: Note, chord: int, fold: int) -> list[int]:
    """Above the key's 1."""
    root = chord - 1 - (7 if chord >= fold else 0)
    steps = {"a": [root], "b": [root + 2], "c": [root + 4], "*": [root, root + 2, root + 4], "x": [0]}
    return [MAJOR[step % 7] + 12 * (step // 7 + note.octave) for step in steps.get(note.sign) or [int(note.sign) - 1]]


def strokes(note: Note, bar: float):
    """When and how strongly a note is struck: once, or in a trembling that swells."""
    if not note.again:
        return [(0, 1.0)]
    count = max(2, round(note.length * bar * 11))
    return [(note.length * k / count, 0.45 + 0.3 * np.sin(np.pi * (k + 1) / (count + 1))) for k in range(count)]


class Stage:
    """Where the players sit: collects their notes for both ears."""

    def __init__(self, length: float):
        self.length = round(length * tones.RATE)
        self.ears = np.zeros((2, self.length + REACH * tones.RATE))
        self.known = {}
        self.chance = np.random.default_rng(8)

    def play(self, name: str, at: float, pitch: float, length: float, rise: float, strength: float):
        player = PLAYERS[name]
        length = round(max(length, player.rings), 3)
        key = (name, round(pitch, 2), length, rise)
        if key not in self.known:
            self.known[key] = np.atleast_2d(player.make(pitch, length, rise))
        sound = self.known[key]
        # Nobody plays like a clock.
        first = int((at + 0.004 + self.chance.uniform(-0.004, 0.008)) * tones.RATE)
        angle = (1 + 0.7 * player.side) * np.pi / 4
        gains = np.array([[np.cos(angle)], [np.sin(angle)]]) * player.level * strength * self.chance.uniform(0.88, 1.04)
        self.ears[:, first : first + sound.shape[1]] += gains * sound

    def loop(self) -> np.ndarray:
        ears = [self.around(tones.room(self.around(ear), 0.1, 1.0, side)) for side, ear in enumerate(self.ears)]
        return tones.centred(np.stack(ears))

    def around(self, sound: np.ndarray) -> np.ndarray:
        whole = sound[: self.length].copy()
        whole[: len(sound) - self.length] += sound[self.length :]
        return whole


def harmony(note: Note, chords: list[Note]):
    """The chord below a note. A held chord moves with the harmony, any other note stays as it was struck."""
    end = note.start + note.length
    below = [chord for chord in chords if chord.start < end - 1e-6 and chord.start + chord.length > note.start + 1e-6]
    for chord in below if note.sign == "*" else below[:1]:
        start = max(note.start, chord.start)
        length = min(end, chord.start + chord.length) - start if note.sign == "*" else note.length
        yield replace(note, start=start, length=length), int(chord.sign)


def accent(note: Note) -> float:
    """The first beat leads, the third follows, the rest is lighter; who accompanies listens to the tune."""
    return {0: 1.0, 0.5: 0.93}.get(note.start % 1, 0.84) * (0.5 if note.sign in "abc*" else 1)


def play_note(stage: Stage, name: str, note: Note, chord: int, key: int, bar: float, section: float):
    player = PLAYERS[name]
    for k, step in enumerate(half_tones(note, chord, player.fold)):
        pitch = 440 * 2 ** ((key + step + 12 * player.octave - 69) / 12)
        for later, strength in strokes(note, bar):
            at = (section + note.start + later) * bar + 0.03 * k
            stage.play(name, at, pitch, note.length * bar, note.rise, strength * accent(note))


def play(text: str) -> np.ndarray:
    head, sections = read(text)
    tonic = head["key"][0]
    key = LETTERS[tonic[0]] + 12 * (int(tonic[-1]) + 1) + tonic.count("#") - tonic.count("b")
    lengths = {name: max(map(len, lines.values())) for name, lines in sections.items()}
    bar = 240 / float(head["tempo"][0])
    stage, start = Stage(bar * sum(lengths[name] for name in head["order"])), 0
    for name in head["order"]:
        lines = dict(sections[name])
        chords = notes(lines.pop("chords"), lengths[name])
        for player, bars in lines.items():
            for written in notes(bars, lengths[name]):
                for note, chord in harmony(written, chords):
                    play_note(stage, player, note, chord, key, bar, start)
        start += lengths[name]
    return stage.loop()
