#!/usr/bin/python3
"""Checks that the baked sounds do not clip, that sounds of the same kind are similarly loud, and that music can be repeated without a
click. The tests of foundation/ui check that all sounds exist."""
import re
import subprocess
import sys
from pathlib import Path

import numpy as np

BAKED = Path(__file__).parents[2] / "build" / "baked"
WINDOW = 2205  # samples in 50 ms
LOUDNESS_RANGES = {  # of the loudest window
    "Voice/*.wav": (0.17, 0.3),  # they are baked with equal perceived loudness, which this simple measurement only approximates
    "Sound/Effect/*.wav": (0.05, 0.35),
    "Sound/*.ogg": (0.12, 0.4),
}


def samples(path: Path) -> np.ndarray:
    raw = subprocess.run(["sox", path, "-t", "s16", "-r", "44100", "-c", "2", "-"], capture_output=True, check=True).stdout
    return np.frombuffer(raw, "<i2").reshape(-1, 2) / 32768


def find_errors(path: Path, min_loudness: float, max_loudness: float):
    sound = samples(path)
    if np.abs(sound).max() > 0.97:
        yield "clips"
    windows = sound[: len(sound) // WINDOW * WINDOW].reshape(-1, WINDOW * 2)
    loudness = np.sqrt((windows**2).mean(1)).max()
    if not min_loudness < loudness < max_loudness:
        yield f"has loudness {loudness:.2f}, expected {min_loudness} to {max_loudness}"
    if path.suffix == ".ogg":
        comments = subprocess.run(["soxi", "-a", path], capture_output=True, check=True, text=True).stdout
        start, length = (int(re.search(f"{name}=(\\d+)", comments)[1]) for name in ("LOOPSTART", "LOOPLENGTH"))
        # At the end of the loop, the game continues at its start. The samples around both points must be the same.
        difference = sound[start - 1 : start + 1] - sound[start + length - 1 : start + length + 1]
        if np.abs(difference).max() > 0.002:
            yield f"clicks when it is repeated, because the samples differ by {np.abs(difference).max():.3f}"
        if len(sound) < 60 * 44100:
            yield "is shorter than a minute"


sounds = {path: limits for pattern, limits in LOUDNESS_RANGES.items() for path in sorted(BAKED.glob(pattern))}
errors = [f"{path.relative_to(BAKED)} {error}" for path, limits in sounds.items() for error in find_errors(path, *limits)]
print("\n".join(errors) or f"no errors in {len(sounds)} sounds")
sys.exit(1 if errors or not sounds else 0)
