"""Photographs a model: blender --background --factory-startup --python photograph.py -- MODEL FILE [SAMPLES [SIZE]]

MODEL is a function of a module in this folder, such as goods.bag. SIZE replaces that of its view, for a quick look.
"""
import importlib
import sys
from pathlib import Path

import bpy

sys.dont_write_bytecode = True
sys.path.insert(0, str(Path(__file__).resolve().parents[2]))
from art.models import studio  # noqa: E402

bpy.ops.wm.read_factory_settings(use_empty=True)
model, file, *quality = sys.argv[sys.argv.index("--") + 1 :]
samples, size = [*map(int, quality), 0, 0][:2]
name, function = model.split(".")
module = importlib.import_module(f"art.models.{name}")
view = getattr(module, function)() or studio.View()
view.size = size or view.size
getattr(module, "shoot", studio.shoot)(view, file, samples or 32)  # large scenes have a camera and light of their own
