#!/usr/bin/python3
"""Every sound that the game plays is baked, clips nowhere and is about as loud as the others of its kind."""
import subprocess
import sys
from pathlib import Path

BAKED = Path(__file__).parents[2] / "build" / "baked"
CALLS = "chi chi_pai pon pon_pai kan kan_open kan_hidden ron ron_2 tsumo reach ding".split()
VOICES = [f"{sex}8{call}" for sex in "mf" for call in CALLS] + ["drawgame"] + [f"{kind}{k}" for kind in ("pos", "wind", "round") for k in "1234"]
EFFECTS = "win1 win2 win3 tsumo1 tsumo2 tsumo3 tile_open tile_draw tile_select tile_hit action cancel coin button".split()
MUSIC = "MahjongOpening Common InGame LastRound LevelUp LevelDown Result Score".split()
# kind, files, loudness from and to
KINDS = [
    ("voices", [f"Voice/{name}.wav" for name in VOICES], 0.04, 0.2),
    ("effects", [f"Sound/Effect/{name}.wav" for name in EFFECTS], 0.01, 0.3),
    ("music", [f"Sound/{name}.ogg" for name in MUSIC], 0.05, 0.08),
]


def measure(path: Path) -> dict[str, float]:
    text = subprocess.run(["sox", path, "-n", "stat"], capture_output=True, text=True, check=True).stderr
    return {line.split(":")[0].strip(): float(line.split(":")[1]) for line in text.splitlines() if ":" in line}


wrong = []
for kind, files, quietest, loudest in KINDS:
    for file in files:
        if not (BAKED / file).exists():
            wrong.append(f"{file} is missing")
            continue
        found = measure(BAKED / file)
        peak, loudness = max(found["Maximum amplitude"], -found["Minimum amplitude"]), found["RMS     amplitude"]
        if peak > 0.97:
            wrong.append(f"{file} clips: {peak}")
        if not quietest <= loudness <= loudest:
            wrong.append(f"{file} is not as loud as {kind} are: {loudness}")
print("\n".join(wrong) or "all sounds are there")
sys.exit(bool(wrong))
