"""All pictures of the game: loading this module draws them. A new module of drawings is named here."""
from . import emblems, icons, kit, lessons, people, scenes, table, tiles
