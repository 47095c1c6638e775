"""All pictures of the game: loading this module draws them. A new module of drawings is named here."""
from . import choices, emblems, icons, kit, lessons, paper, people, scenes, table, tiles
