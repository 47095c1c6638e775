"""The spoken calls in Cantonese: what is said, by whom, and how the voice is shaped."""

CALLS = {"chi": "上", "chi_pai": "上牌", "pon": "碰", "pon_pai": "碰牌", "kan": "槓", "kan_open": "明槓", "kan_hidden": "暗槓",
         "ron": "食糊", "ron_2": "食大糊", "tsumo": "自摸", "reach": "報聽", "ding": "叮"}
TABLE = {"drawgame": "流局",
         **{f"wind{k + 1}": f"{wind}風圈" for k, wind in enumerate("東南西北")},
         **{f"round{k + 1}": f"第{number}局" for k, number in enumerate("一二三四")},
         **{f"pos{k + 1}": f"{wind}位" for k, wind in enumerate("東南西北")}}
# Pitch, speed and the shape that sox gives: warmer, closer, in a small room.
SPEAKERS = {"m": (32, 165, "bass +4 treble -3 pitch -60"), "f": (72, 172, "bass +2 treble -4 pitch 150"), "table": (52, 150, "bass +3 treble -4 pitch 40")}
ROOM = "highpass 90 compand 0.01,0.2 6:-60,-40,-12 -4 -90 0.05 reverb 12 40 40 gain -n -4"
