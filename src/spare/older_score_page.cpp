#include "spare/older_score_page.h"

SCENE_CLASS(UI_OtherPlayerPointRank2)

void UI_OtherPlayerPointRank2::Refesh() {
    constexpr ScoreForm kRow{Plus::Never, Plus::Never, Plus::Never, true};
    if (m_score)
        write(SeasonScores::of(*m_score, false), kRow);
}
