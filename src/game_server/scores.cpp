#include "game_server/scores.h"

#include "game_server/times.h"
#include "table/record/match_bounds.h"

#include <algorithm>

LatestScores::LatestScores(bool isZungJung, std::string_view scores, std::int32_t matches) : matches(matches) {
    window_.IsZungJung = isZungJung;
    Pieces pieces(scores, ";");
    for (int i = 0; i < ScoreWindow::kAllSlots; ++i) {
        const auto piece = pieces.next();
        window_.slot(i) = piece ? StringExtension::ToInt32(*piece, kNoScore) : kNoScore;
    }
}

void LatestScores::push(std::int32_t score) {
    for (int i = 1; i < ScoreWindow::kPlainSlots; ++i)
        window_.slot(i - 1) = window_.slot(i);
    window_.slot(ScoreWindow::kPlainSlots - 1) = score;
}

void LatestScores::enter(std::int32_t score) {
    const int played = matches++;
    if (played < slots()) {
        window_.slot(played) = score;
        return;
    }
    if (!window_.IsZungJung)
        return push(score);
    constexpr int kRound = 4;
    const int place = played % kRound;
    for (int i = place; i < kRound; ++i)
        window_.slot(ScoreWindow::kSlots + i) = i == place ? score : kNoScore;
    if (place == kRound - 1)
        for (int i = kRound; i < ScoreWindow::kAllSlots; ++i)
            window_.slot(i - kRound) = window_.slot(i);
}

double LatestScores::total() const { return window_.IsZungJung ? window_.GetTotalScore_ZungJung() : window_.GetTotalScore(); }

std::string LatestScores::text() const {
    std::string text;
    for (int i = 0; i < fields(); ++i)
        (text += i ? ";" : "") += window_.slot(i) == kNoScore ? std::string(kNoScoreMark) : std::to_string(window_.slot(i));
    return text;
}

// A match that was left is never refused: its points are made such that several of them can be added.
std::int32_t scoreOf(MJ_TYPE variant, std::int32_t points) {
    const auto divider = ScoreWindow::PointDividerMap.find(variant);
    return std::clamp(points, -kMostPoints, kMostPoints) / (divider == ScoreWindow::PointDividerMap.end() ? 1 : divider->second);
}

void bookScore(Call &call, std::int32_t event, MJ_TYPE variant, std::int32_t score, bool ranksEarly) {
    std::string scores;
    std::int32_t matches = 0, stamp = 0;
    double best = kNoScore;
    if (const Row row =
            call.database.find("SELECT scores, matches, stamp, ifnull(best, ?) FROM score WHERE event = ? AND player = ?",
                               kNoScore, event, call.id())) {
        scores = row.text(0);
        matches = row.integer(1);
        stamp = row.integer(2);
        best = row.real(3);
    }
    LatestScores sheet(variant == MJ_TYPE::ZUNGJUNG, scores, matches);
    if (!sheet.isFull())
        best = kNoScore; // a total of fewer matches makes room for the next one
    sheet.enter(score);
    if ((sheet.isFull() || ranksEarly) && sheet.total() > best) {
        best = sheet.total();
        stamp = stampOf(call.now);
    }
    call.database.change(
        "INSERT OR REPLACE INTO score (event, player, mode, variant, best, matches, stamp, scores) VALUES (?, ?, 0, ?, nullif(?, ?), ?, ?, ?)",
        event, call.id(), variant, best, kNoScore, sheet.matches, stamp, sheet.text());
}

std::string placeIn(Call &call, std::int32_t event) {
    return call.places.placeIn(
        "event " + std::to_string(event),
        call.database.find("SELECT best, stamp FROM score WHERE event = ? AND player = ? AND best IS NOT NULL", event, call.id()),
        [&](const Standing &from, std::int64_t skipped) {
            return call.database.find("SELECT best, stamp FROM score WHERE event = ? AND best IS NOT NULL AND (best, stamp) <= (?, ?) "
                                      "ORDER BY best DESC, stamp DESC LIMIT -1 OFFSET ?",
                                      event, from.score, from.stamp, skipped);
        });
}
