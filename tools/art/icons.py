"""Icons: a few strokes on a field of 24 x 24, in pale gold so that a sprite's colour can still tint them."""
from .kit import add
from .style import *

STROKE = 'stroke="url(#goldGlyph)" stroke-width="1.9" stroke-linecap="round" stroke-linejoin="round"'


def icon(name, lines="", solid="", more="", size=72):
    add(name, size, size, group(path(lines, "none", STROKE) + (path(solid, "url(#goldGlyph)") if solid else "") + more,
                                'filter="url(#liftIcon)"'), box="0 0 24 24")


def ring(x, y, r):
    return f"M{x - r} {y}a{r} {r} 0 1 0 {2 * r} 0a{r} {r} 0 1 0 {-2 * r} 0z"


def gear(teeth=8, r=8.6, inner=6.7):
    from math import cos, pi, sin
    points = []
    for tooth in range(teeth):
        for turn, radius in ((-.3, inner), (-.19, r), (.19, r), (.3, inner)):
            angle = 2 * pi * (tooth + turn) / teeth
            points.append(f"{12 + radius * sin(angle):.2f} {12 - radius * cos(angle):.2f}")
    return "M" + "L".join(points) + "z"


# Finding the way.
icon("back", "M10.500 5.5L4 12l6.500 6.5M4.5 12H20")
icon("close", "M6 6l12 12M18 6L6 18")
icon("arrow_left", "M14.5 5L7.500 12l7 7")
icon("arrow_right", "M9.5 5l7 7-7 7")
icon("arrow_up", "M5 14.500l7-7 7 7")
icon("arrow_down", "M5 9.5l7 7 7-7")
icon("home", "M4 11.500L12 4.500l8 7M6.500 10v9h11v-9M10 19v-5h4v5")
icon("menu", "M4.500 7h15M4.5 12h15M4.5 17h15")
icon("exit", "M14 4.500H6v15h8M10.500 12H20M16.500 8.500L20 12l-3.500 3.500")
icon("plus", "M12 5v14M5 12h14")
icon("minus", "M5 12h14")
icon("check", "M5 12.500l4.500 4.500L19 7")
icon("refresh", "M19 12a7 7 0 1 1-2.200-5.100M19.300 4v4h-4")
icon("search", ring(10.5, 10.5, 5.5) + "M14.700 14.700L19.500 19.500")
icon("sort", "M7 5v14M4 16l3 3 3-3M17 19V5M14 8l3-3 3 3")
icon("filter", "M4.500 5.500h15l-6 7v6l-3-1.500v-4.500z")

# The main menu.
icon("setting", gear() + ring(12, 12, 2.8))
icon("mail", "M4 6.500h16v11H4zM4.500 7.200L12 13l7.500-5.800")
icon("shop", "M5.500 8.500h13l1 11h-15zM8.500 10.500V8a3.500 3.500 0 0 1 7 0v2.500")
icon("ranking", "M8 4.500h8v5a4 4 0 0 1-8 0zM8 6H5v1.500a3 3 0 0 0 3 3M16 6h3v1.500a3 3 0 0 1-3 3M12 13.500v3M8.500 19.500a3.500 3 0 0 1 7 0z")
icon("person", ring(12, 8.2, 3.6) + "M5 19.500a7 6 0 0 1 14 0")
icon("friends", ring(9, 8.500, 3.2) + "M3 18.500a6 5.500 0 0 1 12 0M15.500 5.700a3 3 0 0 1 0 5.600M17.500 13.500a5.500 5 0 0 1 3.500 5")
icon("group", ring(12, 7.5, 2.7) + ring(5.8, 10, 2) + ring(18.2, 10, 2) + "M7 19a5 5 0 0 1 10 0M2.800 17a3.500 3.500 0 0 1 3.700-3M21.200 17a3.500 3.500 0 0 0-3.700-3")
icon("news", "M4.500 5.500h12.500v13h-11a1.500 1.500 0 0 1-1.500-1.500zM17 9h2.500v8a1.500 1.500 0 0 1-1.500 1.500h-1.500M7.500 9h6.500M7.500 12h6.500M7.500 15h4")
icon("mission", "M6.500 4.500h11v15h-11zM9 9l1 1 1.800-2M9 14l1 1 1.800-2M14 9.200h1.500M14 14.200h1.500")
icon("gift", "M5.500 11.500h13v8h-13zM4.500 8h15v3.500h-15zM12 8v11.500M12 8c-5 0-4.500-4-2.500-4S12 8 12 8s.500-4 2.500-4S17 8 12 8")
icon("instruction", "M12 7c-2-1.500-5-1.800-8-1.500v12.500c3-.300 6 0 8 1.500 2-1.500 5-1.800 8-1.500V5.500c-3-.300-6 0-8 1.500zM12 7v12.500")
icon("replay", "M4.500 12a7.500 7.500 0 1 0 2.400-5.500M4.500 4.500v4h4M10.500 9l4.500 3-4.500 3z")
icon("record", "M5 19.500V5M5 19.500h14.500M8 15.500l3.500-4 3 2.500L19 8")
icon("calendar", "M5 6.500h14v13H5zM5 10.500h14M8.500 4.500v3.500M15.500 4.500v3.500M9 14h.010M12 14h.010M15 14h.010M9 17h.010M12 17h.010")

# Things to set and to do.
icon("sound", "M4.500 9.500H8l4.500-4v13l-4.500-4H4.500zM15.500 9a4 4 0 0 1 0 6M18 6.500a8 8 0 0 1 0 11")
icon("sound_off", "M4.500 9.500H8l4.500-4v13l-4.500-4H4.500zM16 9.500l4.500 5M20.500 9.500L16 14.500")
icon("music", ring(7, 17, 2.5) + ring(16.5, 15, 2.5) + "M9.500 17V6.500L19 4.500V15")
icon("language", ring(12, 12, 8) + "M4 12h16M12 4c-5 5-5 11 0 16M12 4c5 5 5 11 0 16")
icon("skin", "M6.500 4.500h11v15h-11zM9.500 4.500v15M13.500 9.500h.010M13.500 14.500h.010")
icon("lock", "M5.500 10.500h13v9h-13zM8.500 10.500V8a3.500 3.500 0 0 1 7 0v2.500M12 14v2")
icon("unlock", "M5.500 10.500h13v9h-13zM8.500 10.500V8a3.500 3.500 0 0 1 6.800-1M12 14v2")
icon("link", "M10 14l4-4M11 7.500l2-2a3.900 3.900 0 0 1 5.500 5.500l-2 2M13 16.500l-2 2A3.900 3.900 0 0 1 5.500 13l2-2")
icon("copy", "M9 9h10.500v10.500H9zM15 9V4.500H4.500V15H9")
icon("edit", "M5 19l.700-3.700L16 5l3 3L8.700 18.300zM13.500 7.500l3 3")
icon("trash", "M5 7h14M9.500 7V4.500h5V7M6.500 7l1 12.500h9L17.500 7M10.500 10.500v6M13.500 10.500v6")
icon("share", ring(6.5, 12, 2) + ring(17, 6, 2) + ring(17, 18, 2) + "M8.300 11l7-4M8.300 13l7 4")
icon("save", "M5 5h11.500L19 7.500V19H5zM8 5v4.500h7V5M8 19v-6h8v6")
icon("chat", "M4.500 5.500h15v10.500H11l-4 3.500v-3.500H4.500zM8.500 10.700h.010M12 10.700h.010M15.500 10.700h.010")
icon("bug", "M8 10a4 4 0 0 1 8 0v5a4 4 0 0 1-8 0zM12 10v9M9 7L7 4.500M15 7l2-2.500M8 11H4.500M8 15H4.500M16 11h3.500M16 15h3.500M8.500 18L6 20M15.500 18l2.500 2")
icon("clock", ring(12, 12, 7.5) + "M12 7.500V12l3 2")
icon("info", ring(12, 12, 8) + "M12 11v5.500M12 7.800h.010")
icon("help", ring(12, 12, 8) + "M9.500 9.700a2.500 2.500 0 1 1 3.500 2.300c-.800.400-1 .900-1 1.700M12 16.600h.010")
icon("warning", "M12 4.500L20.500 19h-17zM12 10v4.500M12 16.800h.010")
icon("star", solid="M12 3.500l2.600 5.500 6 .800-4.400 4.200 1.100 6L12 17l-5.300 3 1.100-6L3.400 9.800l6-.800z")
icon("star_empty", "M12 4.500l2.300 4.800 5.200.700-3.800 3.700.900 5.200L12 16.400l-4.600 2.500.900-5.200L4.500 10l5.200-.700z")
icon("heart", solid="M12 20C5 15 3 11.500 3 8.500a4.500 4.500 0 0 1 9-1 4.500 4.500 0 0 1 9 1c0 3-2 6.500-9 11.500z")
icon("phone", "M8 3.500h8v17H8zM11 17.500h2")
icon("door", "M6 20V4h12v16M4 20h16M14.500 12h.010")
icon("key", ring(8, 15.500, 3.500) + "M10.500 13L18.500 5M15.500 8l2.500 2.500")
icon("video", "M4.500 7h10.500v10H4.500zM15 11l4.500-3v8L15 13z")
icon("vibrate", "M8.500 5h7v14h-7zM5.500 8.500v7M18.500 8.500v7M3 10.500v3M21 10.500v3")

# The replay's controls.
icon("btn_pause", "M9 6.500v11M15 6.500v11")
icon("btn_continue", solid="M8 5.500l10.500 6.500L8 18.500z")
for speed in (2, 3, 4):
    icon(f"btn_{speed}x", more=text(f"{speed}×", 12, 16.500, 13, "url(#goldGlyph)", SANS, .4))
