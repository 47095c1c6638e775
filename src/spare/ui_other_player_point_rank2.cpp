#include "spare/ui_other_player_point_rank2.h"

SCENE_CLASS(UI_OtherPlayerPointRank2)

void UI_OtherPlayerPointRank2::Refesh() {
    constexpr ScoreFormat kRankingFormat{PlusSign::Never, PlusSign::Never, PlusSign::Never, true};
    if (m_score)
        write(SeasonScores::fromRecord(*m_score, false), kRankingFormat);
}
