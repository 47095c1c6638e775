"""The steps for sounds: music from the scores in assets/music, and effects and voices from tools/sound."""
import inspect
import wave
from pathlib import Path

from .step import BakeError, Step, run

sources = ["tools/sound", "assets/music"]
tools = ["espeak-ng", "sox"]
MUSIC = Path(__file__).parents[2] / "assets" / "music"
MUSIC_LOUDNESS = -14  # LUFS, in the loudest ten seconds. The game plays music more softly than other sounds
OGG_QUALITY = 3
OVERLAP = 65536  # samples from the start of a piece that are repeated after its end

THIS_FILE = Path(__file__).read_text()  # part of each step's source, so that a change here bakes the sounds again


def save(path: Path, samples) -> None:
    """Writes a WAV file. Stereo sounds have a row of samples for each channel."""
    import numpy as np

    from sound import tones

    with wave.open(str(path), "wb") as file:
        file.setparams((samples.ndim, 2, tones.RATE, 0, "NONE", "not compressed"))
        file.writeframes((np.clip(samples, -1, 1).T * 32767).astype("<i2").tobytes())


def load(path: Path):
    """Reads the samples in the same form."""
    import numpy as np

    with wave.open(str(path), "rb") as file:
        return np.frombuffer(file.readframes(file.getnframes()), "<i2").reshape(-1, file.getnchannels()).T.squeeze() / 32768


def save_loop(loop, ogg_file: Path) -> None:
    """Writes music as an OGG file that can be repeated without a click.

    Compression changes the samples slightly, especially at the start and the end. The file therefore contains the start of the piece
    again after its end, and tells the game to jump between two moments of both copies that are almost equal after compression.
    """
    import numpy as np

    wav_file, length = ogg_file.with_suffix(".loose.wav"), loop.shape[1]
    save(wav_file, np.concatenate([loop, loop[:, :OVERLAP]], axis=1))
    run("sox", wav_file, "-C", OGG_QUALITY, ogg_file)
    run("sox", ogg_file, "-b", 16, wav_file)
    compressed = load(wav_file)
    difference = np.abs(compressed[:, length:] - compressed[:, :OVERLAP]).sum(0)
    difference = difference[:-1] + difference[1:]
    start = 4096 + int(difference[4096:-4096].argmin()) + 1
    save(wav_file, np.concatenate([loop, loop[:, :OVERLAP]], axis=1))
    run("sox", wav_file, "-C", OGG_QUALITY, "--comment", f"LOOPSTART={start}", "--add-comment", f"LOOPLENGTH={length}", ogg_file)
    wav_file.unlink()


def music_step(score: Path) -> Step:
    from sound import music, tones

    name, text = f"Sound/{score.stem}.ogg", score.read_text()

    def make(folder: Path) -> None:
        try:
            save_loop(tones.normalized(music.play(text), MUSIC_LOUDNESS, 10), folder / name)
        except (KeyError, ValueError) as error:
            raise BakeError(f"{score.name}: {error}") from None

    return Step(f"music {score.stem}", [name], text + inspect.getsource(music) + inspect.getsource(tones) + THIS_FILE, make, is_slow_python=True)


def effect_step(name: str, make_sound, loudness: float, source: str) -> Step:
    from sound import tones

    file = f"Sound/Effect/{name}"
    return Step(f"sound {name}", [file], f"{name} {loudness} {source} {THIS_FILE}", lambda folder: save(folder / file, tones.normalized(make_sound(), loudness)))


def voice_step(name: str, words: str, speaker) -> Step:
    from sound import tones, voices

    voice, pitch, speed, equalizer = speaker
    speed = round(speed * (1 if " " in words else voices.SINGLE_SYLLABLE_SPEED))
    file = f"Voice/{name}.wav"

    def make(folder: Path) -> None:
        temporary_file = folder / file.replace(".wav", ".loose.wav")
        final_file = folder / file
        run("espeak-ng", "-v", voice, "-p", pitch, "-s", speed, "-m", "-w", temporary_file, voices.SPEECH.format(words))
        run("sox", temporary_file, "-r", tones.RATE, final_file)
        save(temporary_file, voices.softened(load(final_file)))
        run("sox", temporary_file, final_file, *f"{equalizer} {voices.ROOM}".split())
        save(final_file, tones.normalized(voices.trimmed(load(final_file)), voices.LOUDNESS))
        temporary_file.unlink()

    return Step(f"voice {name}", [file], f"{words} {speaker} {inspect.getsource(voices)} {THIS_FILE}", make)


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
