"""Imports all modules that create pictures. The import creates them. Add new modules here."""
from . import awards, choices, emblems, goods, icons, kit, lessons, lists, messages, options, paper, people, press, samples, scenes, table, tiles
