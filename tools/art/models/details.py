"""Shapes that several models of things are made of."""
from .studio import *


def sharp(line):
    """Makes the corners of a tube sharp."""
    for knot in line.data.splines[0].bezier_points:
        knot.handle_left_type = knot.handle_right_type = "VECTOR"
    return line


def rod(r, low, high, look, **place):
    """An upright cylinder between two heights."""
    return lathe([(0, low), (0, low), (r, low), (r, low), (r, high), (r, high), (0, high), (0, high)], look, **place)
