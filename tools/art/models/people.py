"""The players' portraits, and friends who meet."""
from .figure import *

TAN, BROWN = "#f2a67e", "#a5653c"  # skins
HER = dict(lashes=True, lips="#c23a30")


def man0(**place):
    return person(cloth="#23406e", **place)


def man1(**place):
    return person(
        skin="#e8a070", style="parted", colour="#3a1c0e", smile="calm", cloth="#7a2c22", shape=0.93, tilt=(0, -4, -6), wears=glasses(gold()), **place,
    )


def man2(**place):
    return person(
        style="bald", colour="#e9e4dc", brows="kind", eyes="closed", wear="crossed", cloth="#4d5b63", trim=lacquer("#2f3b40"), shape=0.97,
        tilt=(0, -3, 4), beard=full_beard, **place,
    )


def man3(**place):
    return person(
        skin=BROWN, style="curly", brows="kind", wear="crossed", cloth="#1f6a58", trim=lacquer("#d9a13c"), shape=0.95, tilt=(0, 3, -6),
        beard=moustache, **place,
    )


def man4(**place):
    return person(
        style="tousled", colour="#6a3516", eyes="closed", brows="high", smile="laugh", cloth="#3b7a4a", shape=1.04, tilt=(0, -6, 5), **place,
    )


def man5(**place):
    return person(
        skin=TAN, style="tousled", smile="smirk", brows="high", gaze=0.6, cloth="#a3261c", tilt=(0, 5, 8), wears=skullcap("#1c2740", lacquer()),
        **place,
    )


def woman0(**place):
    return person(**HER, style="buns", wear="qipao", cloth="#d98a1f", trim=lacquer(), shape=1.02, tilt=(0, -4, -5), **place)


def woman1(**place):
    return person(
        **HER, skin=TAN, style="long", colour="#4a1f0e", smile="smirk", gaze=-0.7, wear="crossed", cloth="#5f7fb0", trim=lacquer("#a82c20"),
        shape=0.94, tilt=(0, 5, -6), **place,
    )


def woman2(**place):
    return person(**HER, style="bob", colour="#191222", cloth="#2d6a8a", tilt=(0, -3, 6), wears=glasses(lacquer("#7a1a14")), **place)


def woman3(**place):
    return person(
        **HER, skin=BROWN, style="bun", smile="laugh", wear="crossed", cloth="#e0902a", trim=lacquer("#7a1a3a"), shape=0.98, tilt=(0, 4, 5),
        wears=earrings(gold()), **place,
    )


def woman4(**place):
    return person(
        **HER, style="plait", colour="#8a3f18", eyes="closed", smile="laugh", wear="qipao", cloth="#2f7d62", shape=0.98, tilt=(0, -6, 4),
        wears=[blossom(-48, 0.62, 0.27)], **place,
    )


def woman5(**place):
    return person(
        **HER, style="bun", colour="#d5d0ca", brows="kind", wear="qipao", cloth="#6a4690", shape=1.03, tilt=(0, 3, -5),
        wears=[*glasses(gold()), *earrings(jade())], **place,
    )


def friends():
    man4(at=(1.36, 1.2, -1.42), turn=(0, 0, 10))
    woman5(at=(3.78, 1.2, -1.72), turn=(0, 0, -10))
    return woman0(at=(2.66, -0.6, -3.42), frame=5.2)
