"""The pages of the illustrated rules, in every language. Each has a heading, rows of tiles with captions, and an explanation."""
from .drawing import Single, define
from .style import *

W, H = 1440, 776
FELT_TOP, FELT_HEIGHT = 118, 560  # the mat on which the tiles lie
define(
    mat=radial_gradient("#3d9a77", (0.5, "#1f7357"), "#124a38", cx=0.4, cy=0.3, r=0.85),
    matEdge=gradient("#000/.45", (0.09, "#000/0"), "#000/0"),
)
M, S, P, WIND, RED, GREEN, WHITE = 0, 9, 18, 27, 31, 32, 33  # the first kind of each suit, and the dragons


TILE, SPACE = 243, 90  # the width of a tile and of a gap, which is None in a row
UP = 100  # added to a kind if the tile is lifted


def row_width(kinds):
    return sum(SPACE if kind is None else TILE for kind in kinds)


def tiles(kinds, x, y, scale):
    """The photograph of a row, with the shadows of its groups."""
    page, row = next((page, row) for page, (_, rows, _) in enumerate(PAGES) for row, (others, _) in enumerate(rows) if others is kinds)
    foot, start, shadows = y + 348 * scale, 0, ""
    for i, kind in enumerate([*kinds, None]):
        if kind is None:
            left, width = x + row_width(kinds[:start]) * scale, row_width(kinds[start:i]) * scale
            shadows += box(left - 4, foot - 40 * scale, width + 8, 62 * scale, 20 * scale, "#001a10", opacity=0.6, filter="blur6") if width else ""
            start = i + 1
    return shadows + model(f"lessons.row{page}_{row}", x, foot - 600 * scale, row_width(kinds) * scale, 600 * scale)


HAND = [M + 1, M + 2, M + 3, P + 2, P + 3, S + 4, S + 4, S + 5, S + 6, S + 7]
READY = [M + 6, M + 7, M + 8, P, P + 1, P + 2, S + 1, S + 1, S + 1, WIND, WIND, RED, RED]

# All texts below are in these languages, in this order. Each language has a font for headings and one for other texts.
LANGUAGES = [
    ("zh-TW", BRUSH, SANS),
    ("zh-CN", "AR PL UKai CN", "Noto Sans CJK SC"),
    ("en-US", SERIF, SANS),
    ("ja", "Noto Serif CJK JP", "Noto Sans CJK JP"),
]

# The heading, the rows of tiles with their captions, and the explanation at the bottom.
PAGES = [
    (
        ("目標", "目标", "The goal", "目標"),
        [
            (
                [M, M + 1, M + 2, None, P + 4, P + 5, P + 6],
                ("四組牌", "四组牌", "Four sets", "面子四つ"),
            ),
            ([S + 7, S + 7, S + 7, None, RED, RED, RED], None),
            ([WIND, WIND], ("加一對眼", "加一对将", "and one pair", "雀頭一つ")),
        ],
        (
            "最先湊齊四組牌和一對眼的人，就贏了這一局。",
            "最先凑齐四组牌和一对将的人，就赢了这一局。",
            "Whoever first completes four sets and a pair wins the round.",
            "面子四つと雀頭を最初にそろえた人の和了です。",
        ),
    ),
    (
        ("牌的種類", "牌的种类", "The tiles", "牌の種類"),
        [
            ([*range(M, M + 9)], ("萬子", "万子", "Characters", "萬子")),
            ([*range(S, S + 9)], ("索子", "条子", "Bamboo", "索子")),
            ([*range(P, P + 9)], ("筒子", "筒子", "Dots", "筒子")),
            (
                [*range(WIND, WIND + 4), None, RED, GREEN, WHITE],
                ("風牌與三元牌", "风牌与三元牌", "Winds and dragons", "風牌と三元牌"),
            ),
        ],
        (
            "每種牌有四張。有些玩法還有八張花牌，摸到就亮出來，再補一張。",
            "每种牌有四张。有些玩法还有八张花牌，摸到就亮出来，再补一张。",
            "There are four of each. Some rules add eight flowers: show them and draw again.",
            "どの牌も四枚ずつ。花牌が八枚入るルールでは、引いたら見せて、もう一枚引きます。",
        ),
    ),
    (
        ("三種牌組", "三种牌组", "The sets", "三種類の面子"),
        [
            (
                [S + 3, S + 4, S + 5],
                ("順子：同花色三張相連", "顺子：同花色三张相连", "Chow: three in a row, one suit", "順子：同じ種類で続く三枚"),
            ),
            ([P + 1, P + 1, P + 1], ("刻子：三張相同", "刻子：三张相同", "Pung: three alike", "刻子：同じ牌を三枚")),
            ([GREEN, GREEN, GREEN, GREEN], ("槓子：四張相同", "杠子：四张相同", "Kong: four alike", "槓子：同じ牌を四枚")),
        ],
        (
            "風牌和三元牌只能組成刻子或槓子。",
            "风牌和三元牌只能组成刻子或杠子。",
            "Winds and dragons only form pungs and kongs.",
            "風牌と三元牌で作れるのは、刻子と槓子だけです。",
        ),
    ),
    (
        ("輪到你時", "轮到你时", "Your turn", "あなたの番"),
        [
            ([*HAND, WIND + 3, RED, RED, None, P + 4], ("摸一張牌", "摸一张牌", "Draw one tile", "一枚引いて")),
            ([*HAND, WIND + 3 + UP, RED, RED, None, P + 4], ("打一張牌", "打一张牌", "and discard one", "一枚捨てる")),
        ],
        (
            "按住要打的牌，牌會升起，放開就打出去。",
            "按住要打的牌，牌会升起，放开就打出去。",
            "Touch a tile to lift it, let go to discard it.",
            "牌に触れると持ち上がり、指を離すと捨てます。",
        ),
    ),
    (
        ("吃、碰、槓", "吃、碰、杠", "Claiming a discard", "チー・ポン・カン"),
        [
            (
                [P + 5, P + 7, None, P + 6],
                ("吃：只能吃上家打出的牌", "吃：只能吃上家打出的牌", "Chow: only from the player before you", "チー：上家の捨て牌だけ"),
            ),
            (
                [WHITE, WHITE, None, WHITE],
                ("碰：任何人打出的牌", "碰：任何人打出的牌", "Pung: from anyone", "ポン：だれの捨て牌でも"),
            ),
            (
                [S + 8, S + 8, S + 8, None, S + 8],
                ("槓：之後補一張牌", "杠：之后补一张牌", "Kong: then draw another tile", "カン：もう一枚引けます"),
            ),
        ],
        (
            "能用的按鈕會出現。不想要就按「過」。",
            "能用的按钮会出现。不想要就按“过”。",
            "Only the buttons you can use appear. Press Pass when you would rather not.",
            "使えるボタンが出ます。いらなければ「パス」を押しましょう。",
        ),
    ),
    (
        ("食糊", "胡牌", "Winning", "和了"),
        [
            (
                [*READY, None, None, None, RED],
                ("別人打出的牌可以食糊", "别人打出的牌可以胡", "Win on another player's discard", "ほかの人の捨て牌で和了：ロン"),
            ),
            (
                [*READY, None, RED],
                ("自己摸到也可以食糊：自摸", "自己摸到也可以胡：自摸", "or on a tile that you draw yourself", "自分で引いて和了：ツモ"),
            ),
        ],
        (
            "牌型越難得，番數越高，贏得也越多。要食糊，番數得夠。",
            "牌型越难得，番数越高，赢得也越多。要胡牌，番数得够。",
            "Rarer patterns are worth more. A hand needs enough fan to win.",
            "珍しい役ほど翻数が高く、得点も増えます。翻が足りないと和了できません。",
        ),
    ),
]

# Other explanations for players who use keys, by the index of the page. UI_Tutorial chooses between the two pictures.
EXPLANATIONS_FOR_KEYS = {
    3: (
        "按左右鍵選牌，按確定鍵或 Enter 打出去。",
        "按左右键选牌，按确认键或 Enter 打出去。",
        "The left and right keys choose a tile; OK or Enter discards it.",
        "左右キーで牌を選び、決定ボタンかEnterで捨てます。",
    ),
}


def words_width(words, size):
    return sum(size * (0.53 if letter < "\u2000" else 1) for letter in words)


def long_rows(rows, language):
    """Two long rows with their captions below. The longer one is as wide as the mat."""
    scale = min(1290 / max(row_width(kinds) for kinds, _ in rows), 0.46)
    space = FELT_HEIGHT / 2
    top = lambda i: FELT_TOP + i * space + (space - 372 * scale - 66) / 2 + 6
    return "".join(
        tiles(kinds, (W - row_width(kinds) * scale) / 2, top(i), scale)
        + text(caption[language], W / 2, top(i) + 372 * scale + 50, 42, "#fff0d0", LANGUAGES[language][2])
        for i, (kinds, caption) in enumerate(rows)
    )


def hand_and_pair(rows, language):
    """Four sets in two lines, and a larger pair on their right."""
    (upper, words), (lower, _), (pair, pair_words) = rows
    scale, large = 0.54, 0.75
    left = (W - row_width(upper) * scale - 96 - row_width(pair) * large) / 2
    right = left + row_width(upper) * scale + 96
    below = lambda caption, x, width: text(caption[language], x + width / 2, FELT_TOP + FELT_HEIGHT - 34, 42, "#fff0d0", LANGUAGES[language][2])
    return (
        tiles(upper, left, FELT_TOP + 36, scale)
        + tiles(lower, left, FELT_TOP + 256, scale)
        + tiles(pair, right, FELT_TOP + 108, large)
        + below(words, left, row_width(upper) * scale)
        + below(pair_words, right, row_width(pair) * large)
    )


def short_rows(rows, language):
    """Rows with their captions on the right."""
    space = (FELT_HEIGHT - 24) / len(rows)
    scale = (space - 24) / 372
    wide = max(row_width(kinds) for kinds, _ in rows) * scale + 52
    left = (W - wide - max(words_width(caption[language], 40) for _, caption in rows)) / 2
    return "".join(
        tiles(kinds, left, FELT_TOP + 24 + i * space, scale)
        + text(caption[language], left + wide, FELT_TOP + 24 + i * space + 190 * scale + 14, 40, "#fff0d0", LANGUAGES[language][2], text_anchor="start")
        for i, (kinds, caption) in enumerate(rows)
    )


def page(heading, rows, closing, language):
    half = words_width(heading[language], 64) / 2 + 40
    ornament = lambda side: at(W / 2 + side * half, 62, line("M0 0H220", "#a9823f", 2.5) + path("M0 -9L9 0L0 9L-9 0z", "#a9823f"), flip=(side, 1))
    return (
        text(heading[language], W / 2, 84, 64, "#8f2414", LANGUAGES[language][1], 0.8)
        + ornament(1)
        + ornament(-1)
        + box(14, FELT_TOP + 8, W - 28, FELT_HEIGHT, 26, "#3a2008", filter="blur6", opacity=0.6)
        + box(10, FELT_TOP, W - 20, FELT_HEIGHT, 26, "mat")
        + box(10, FELT_TOP, W - 20, FELT_HEIGHT, 26, "matEdge")
        + outline(12, FELT_TOP + 2, W - 24, FELT_HEIGHT - 4, 24, "gold", 5)
        + (hand_and_pair if len(rows[-1][0]) == 2 else short_rows if len(rows) > 2 else long_rows)(rows, language)
        + text(closing[language], W / 2, H - 30, min(38, 1340 / words_width(closing[language], 1)), "#4a2c17", LANGUAGES[language][2], 0.3)
    )


for language, (code, _, _) in enumerate(LANGUAGES):
    for number, (heading, rows, closing) in enumerate(PAGES):
        Single(f"Tutorial/{code}{number}.png", W, H, page(heading, rows, closing, language))
        if number in EXPLANATIONS_FOR_KEYS:
            Single(f"Tutorial/{code}{number}_keys.png", W, H, page(heading, rows, EXPLANATIONS_FOR_KEYS[number], language))
