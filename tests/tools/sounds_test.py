#!/usr/bin/python3
"""What is baked clips nowhere, is about as loud as the others of its kind, and music has no seam where it starts over.
That every sound the game asks for is there, the tests of foundation/ui see to."""
import re
import subprocess
import sys
from pathlib import Path

import numpy as np

BAKED = Path(__file__).parents[2] / "build" / "baked"
WINDOW = 2205  # 50 ms
KINDS = {  # the loudest moment, from and to
    "Voice/*.wav": (0.17, 0.3), # evened as ears hear them, which is not quite this
    "Sound/Effect/*.wav": (0.05, 0.35),
    "Sound/*.ogg": (0.12, 0.4),
}


def samples(path: Path) -> np.ndarray:
    raw = subprocess.run(["sox", path, "-t", "s16", "-r", "44100", "-c", "2", "-"], capture_output=True, check=True).stdout
    return np.frombuffer(raw, "<i2").reshape(-1, 2) / 32768


def faults(path: Path, quietest: float, loudest: float):
    sound = samples(path)
    if np.abs(sound).max() > 0.97:
        yield "clips"
    moments = sound[: len(sound) // WINDOW * WINDOW].reshape(-1, WINDOW * 2)
    loudness = np.sqrt((moments**2).mean(1)).max()
    if not quietest < loudness < loudest:
        yield f"is {loudness:.2f} loud, not {quietest} to {loudest}"
    if path.suffix == ".ogg":
        notes = subprocess.run(["soxi", "-a", path], capture_output=True, check=True, text=True).stdout
        start, length = (int(re.search(f"{name}=(\\d+)", notes)[1]) for name in ("LOOPSTART", "LOOPLENGTH"))
        # What would have come next must be what comes after the jump.
        difference = sound[start - 1 : start + 1] - sound[start + length - 1 : start + length + 1]
        if np.abs(difference).max() > 0.002:
            yield f"jumps where it starts over, by {np.abs(difference).max():.3f}"
        if len(sound) < 60 * 44100:
            yield "is over too soon"


found = {path: limits for pattern, limits in KINDS.items() for path in sorted(BAKED.glob(pattern))}
wrong = [f"{path.relative_to(BAKED)} {fault}" for path, limits in found.items() for fault in faults(path, *limits)]
print("\n".join(wrong) or f"{len(found)} sounds are right")
sys.exit(1 if wrong or not found else 0)
