"""Reads a score and plays it. Scores use the numbered notation that is common in China:

    key D4                   the pitch of the note 1
    tempo 72                 beats per minute; a bar has four beats
    order A B A C            the order in which the sections are played
    [A]
    chords  1 | 6 | 2 5 | 1              the triads of the key, by their lowest note
    flute   3 - 56 1' | 2' - - 0 | …     1 to 7 are notes, - holds the previous note, and 0 is a rest; an apostrophe raises a
                                         note by an octave, a comma lowers it
    zheng   a, c a' b                    a, b and c are the notes of the current chord, * is all of them
    drum    x 0 0 0                      drum, wood and shaker have no pitch and only play x

Spaces separate the words of a bar. All words of a bar have the same length, and so have all notes of a word. A line that is
shorter than its section is repeated. ^3 slides up into the note, and 3~ repeats it rapidly. Every piece is a loop: notes that
are still audible at the end continue at the start.
"""
import re
from dataclasses import dataclass, replace
from functools import partial

import numpy as np

from . import tones

MAJOR = (0, 2, 4, 5, 7, 9, 11)
LETTERS = {"C": 0, "D": 2, "E": 4, "F": 5, "G": 7, "A": 9, "B": 11}
NOTE = re.compile(r"(\^?)([1-7abc*x0-])([',]*)(~?)")
MAX_TAIL = 8  # seconds for which notes can be audible after the end


@dataclass
class Player:
    synthesize: object  # (pitch, length, rise) -> samples
    level: float
    side: float = 0  # -1 left, 1 right
    octave: int = 0
    min_length: float = 0  # in seconds, because a plucked string continues to sound
    fold: int = 5  # chords from this number on are played an octave lower, so that accompaniments have no large jumps


def unpitched(sound):
    return lambda pitch, length, rise: sound()


PLAYERS = {
    "flute": Player(partial(tones.flute, breath=0.05), 0.17, -0.15),
    "xiao": Player(partial(tones.flute, breath=0.09, edge=0.5), 0.2, -0.2),
    "zheng": Player(partial(tones.string, brightness=0.8, sustain=1.5), 0.28, 0.35, min_length=3),
    "pipa": Player(partial(tones.string, brightness=1.15, sustain=0.7, pluck_position=0.09), 0.34, -0.35, min_length=1.4),
    "harp": Player(partial(tones.string, brightness=0.4, sustain=1.4, pluck_position=0.3), 0.18, -0.45, min_length=2.6),
    "bass": Player(partial(tones.string, brightness=0.6, sustain=0.8, pluck_position=0.2), 0.24, 0, -2, min_length=1.6, fold=8),
    "pad": Player(lambda pitch, length, rise: tones.pad(pitch, length + 0.8), 0.14, 0, -1),
    "bell": Player(lambda pitch, length, rise: tones.bell(pitch, 2.6), 0.13, 0.5, 1),
    "drum": Player(unpitched(tones.drum), 0.2, -0.1),
    "wood": Player(unpitched(lambda: tones.knock(880, 0.14, 60, 0.12)), 0.12, 0.4),
    "shaker": Player(unpitched(tones.shaker), 0.045, -0.5),
}


@dataclass
class Note:
    start: float  # in bars
    length: float  # in bars
    symbol: str
    octave: int = 0
    rise: float = 0  # semitones by which it starts too low
    is_tremolo: bool = False


def parse(text: str):
    """Returns the settings at the top and, for each section, the words in each bar of each line."""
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
    """The notes of a line, which is repeated until it has `length` bars."""
    found: list[Note] = []
    for number in range(length):
        words = bars[number % len(bars)]
        if len(words) not in (1, 2, 4, 8, 16):
            raise ValueError(f"bar {number % len(bars) + 1} has {len(words)} words: {' '.join(words)}")
        for position, word in enumerate(words):
            signs = NOTE.findall(word)
            if "".join(map("".join, signs)) != word:
                raise ValueError(f"{word} is not a valid note")
            note_length = 1 / len(words) / len(signs)
            for k, (rise, symbol, octave, tremolo) in enumerate(signs):
                start = number + position / len(words) + k * note_length
                if symbol == "-" and found:
                    found[-1].length = start + note_length - found[-1].start
                else:
                    found.append(Note(start, note_length, symbol, octave.count("'") - octave.count(","), 2 if rise else 0, bool(tremolo)))
    return [note for note in found if note.symbol not in "0-"]


def semitones(note: Note, chord: int, fold: int) -> list[int]:
    """The pitches of the note, in semitones above the key's note 1. Only a chord has several."""
    root = chord - 1 - (7 if chord >= fold else 0)
    steps = {"a": [root], "b": [root + 2], "c": [root + 4], "*": [root, root + 2, root + 4], "x": [0]}
    return [MAJOR[step % 7] + 12 * (step // 7 + note.octave) for step in steps.get(note.symbol) or [int(note.symbol) - 1]]


def strokes(note: Note, bar: float):
    """When and how strongly the note is played: once, or repeatedly for a tremolo. `bar` is the length of a bar in seconds."""
    if not note.is_tremolo:
        return [(0, 1.0)]
    count = max(2, round(note.length * bar * 11))
    return [(note.length * k / count, 0.45 + 0.3 * np.sin(np.pi * (k + 1) / (count + 1))) for k in range(count)]


class Recording:
    """Collects the notes of all players in two channels."""

    def __init__(self, length: float):
        self.length = round(length * tones.RATE)
        self.channels = np.zeros((2, self.length + MAX_TAIL * tones.RATE))
        self.synthesized = {}  # a cache, because many notes are played several times
        self.random = np.random.default_rng(8)

    def add(self, name: str, start: float, pitch: float, length: float, rise: float, strength: float):
        player = PLAYERS[name]
        length = round(max(length, player.min_length), 3)
        key = (name, round(pitch, 2), length, rise)
        if key not in self.synthesized:
            self.synthesized[key] = np.atleast_2d(player.synthesize(pitch, length, rise))
        sound = self.synthesized[key]
        # Small random differences in time and loudness make the music sound less mechanical.
        first = int((start + 0.004 + self.random.uniform(-0.004, 0.008)) * tones.RATE)
        angle = (1 + 0.7 * player.side) * np.pi / 4
        gains = np.array([[np.cos(angle)], [np.sin(angle)]]) * player.level * strength * self.random.uniform(0.88, 1.04)
        self.channels[:, first : first + sound.shape[1]] += gains * sound

    def loop(self) -> np.ndarray:
        """The finished piece, which can be repeated without a gap."""
        channels = [self.wrap(tones.with_reverb(self.wrap(channel), 0.1, 1.0, side)) for side, channel in enumerate(self.channels)]
        return tones.centred(np.stack(channels))

    def wrap(self, sound: np.ndarray) -> np.ndarray:
        """Adds what is audible after the end of the piece to its start."""
        wrapped = sound[: self.length].copy()
        wrapped[: len(sound) - self.length] += sound[self.length :]
        return wrapped


def with_chords(note: Note, chords: list[Note]):
    """The note with the number of the chord at that time. A chord symbol is split where the chord changes."""
    end = note.start + note.length
    simultaneous = [chord for chord in chords if chord.start < end - 1e-6 and chord.start + chord.length > note.start + 1e-6]
    for chord in simultaneous if note.symbol == "*" else simultaneous[:1]:
        start = max(note.start, chord.start)
        length = min(end, chord.start + chord.length) - start if note.symbol == "*" else note.length
        yield replace(note, start=start, length=length), int(chord.symbol)


def accent(note: Note) -> float:
    """How strongly a note is played: most on the first beat, less on the third. Accompaniments are softer than melodies."""
    return {0: 1.0, 0.5: 0.93}.get(note.start % 1, 0.84) * (0.5 if note.symbol in "abc*" else 1)


def play_note(recording: Recording, name: str, note: Note, chord: int, key: int, bar: float, section_start: float):
    player = PLAYERS[name]
    for k, step in enumerate(semitones(note, chord, player.fold)):
        pitch = 440 * 2 ** ((key + step + 12 * player.octave - 69) / 12)
        for delay, strength in strokes(note, bar):
            start = (section_start + note.start + delay) * bar + 0.03 * k  # the notes of a chord are played one after another
            recording.add(name, start, pitch, note.length * bar, note.rise, strength * accent(note))


def play(text: str) -> np.ndarray:
    """The music of a score, as a loop with two channels."""
    head, sections = parse(text)
    tonic = head["key"][0]
    key = LETTERS[tonic[0]] + 12 * (int(tonic[-1]) + 1) + tonic.count("#") - tonic.count("b")
    lengths = {name: max(map(len, lines.values())) for name, lines in sections.items()}
    bar = 240 / float(head["tempo"][0])
    recording, section_start = Recording(bar * sum(lengths[name] for name in head["order"])), 0
    for name in head["order"]:
        lines = dict(sections[name])
        chords = notes(lines.pop("chords"), lengths[name])
        for player, bars in lines.items():
            for written in notes(bars, lengths[name]):
                for note, chord in with_chords(written, chords):
                    play_note(recording, player, note, chord, key, bar, section_start)
        section_start += lengths[name]
    return recording.loop()
