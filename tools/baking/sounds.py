"""Sounds: music from the scores in assets/music, effects and voices from tools/sound."""
import inspect
import wave
from pathlib import Path

from .step import BakeError, Step, run

sources = ["tools/sound", "assets/music"]
tools = ["espeak-ng", "sox"]
MUSIC = Path(__file__).parents[2] / "assets" / "music"
LOUDNESS = -14  # of music, in its loudest ten seconds. The game plays it more softly than calls and tiles
QUALITY = 3
TWICE = 65536  # samples of a piece's beginning that follow its end

OWN = Path(__file__).read_text()  # a change here bakes anew, too


def save(path: Path, samples) -> None:
    """One row of samples, or one for each ear."""
    import numpy as np

    from sound import tones

    with wave.open(str(path), "wb") as file:
        file.setparams((samples.ndim, 2, tones.RATE, 0, "NONE", "not compressed"))
        file.writeframes((np.clip(samples, -1, 1).T * 32767).astype("<i2").tobytes())


def load(path: Path):
    """Samples, a row for each ear if there are two."""
    import numpy as np

    with wave.open(str(path), "rb") as file:
        return np.frombuffer(file.readframes(file.getnframes()), "<i2").reshape(-1, file.getnchannels()).T.squeeze() / 32768


def pack_loop(loop, made: Path) -> None:
    """Packing changes a sound a little, most at its ends: played in a circle it would tick. So the beginning follows
    once more, and the player jumps between two places that came out alike."""
    import numpy as np

    loose, length = made.with_suffix(".loose.wav"), loop.shape[1]
    save(loose, np.concatenate([loop, loop[:, :TWICE]], axis=1))
    run("sox", loose, "-C", QUALITY, made)
    run("sox", made, "-b", 16, loose)
    packed = load(loose)
    apart = np.abs(packed[:, length:] - packed[:, :TWICE]).sum(0)
    apart = apart[:-1] + apart[1:]
    start = 4096 + int(apart[4096:-4096].argmin()) + 1
    save(loose, np.concatenate([loop, loop[:, :TWICE]], axis=1))
    run("sox", loose, "-C", QUALITY, "--comment", f"LOOPSTART={start}", "--add-comment", f"LOOPLENGTH={length}", made)
    loose.unlink()


def music_step(score: Path) -> Step:
    from sound import music, tones

    name, text = f"Sound/{score.stem}.ogg", score.read_text()

    def make(folder: Path) -> None:
        try:
            pack_loop(tones.even(music.play(text), LOUDNESS, 10), folder / name)
        except (KeyError, ValueError) as error:
            raise BakeError(f"{score.name}: {error}") from None

    return Step(f"music {score.stem}", [name], text + inspect.getsource(music) + inspect.getsource(tones) + OWN, make, alone=True)


def effect_step(name: str, make_sound, loudness: float, source: str) -> Step:
    from sound import tones

    file = f"Sound/Effect/{name}"
    return Step(f"sound {name}", [file], f"{name} {loudness} {source} {OWN}", lambda folder: save(folder / file, tones.even(make_sound(), loudness)))


def voice_step(file: str, words: str, speaker) -> Step:
    from sound import tones, voices

    throat, pitch, speed, colour = speaker
    speed = round(speed * (1 if " " in words else voices.SINGLE))
    target = f"Voice/{file}.wav"

    def make(folder: Path) -> None:
        loose = folder / target.replace(".wav", ".loose.wav")
        made = folder / target
        run("espeak-ng", "-v", throat, "-p", pitch, "-s", speed, "-m", "-w", loose, voices.SPEECH.format(words))
        run("sox", loose, "-r", tones.RATE, made)
        save(loose, voices.softer(load(made)))
        run("sox", loose, made, *f"{colour} {voices.ROOM}".split())
        save(made, tones.even(voices.trimmed(load(made)), voices.LOUDNESS))
        loose.unlink()

    return Step(f"voice {file}", [target], f"{words} {speaker} {inspect.getsource(voices)} {OWN}", make)


def steps() -> list[Step]:
    try:
        from sound import effects, tones, voices
    except ImportError as error:
        raise BakeError(f"{error.name} is missing; run tools/install_packages") from None
    source = inspect.getsource(effects) + inspect.getsource(tones)
    return [
        *map(music_step, sorted(MUSIC.glob("*.txt"))),
        *(effect_step(name, make, loudness, source) for name, (make, loudness) in effects.EFFECTS.items()),
        *(voice_step(f"{sex}8{call}", words, voices.SPEAKERS[sex]) for sex in "mf" for call, words in voices.CALLS.items()),
        *(voice_step(name, words, voices.SPEAKERS["table"]) for name, words in voices.TABLE.items()),
    ]
