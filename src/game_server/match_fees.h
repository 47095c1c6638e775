// A match costs what the game says, even if the operator has changed the fee since the player signed in. The game does not send the fee, but
// each request contains the session that the game got when it signed in. So the session names the fees of that time, for an advanced match and
// for a season match: "250x300x", followed by a digest that only the server can compute. A modified game cannot invent lower fees.
#pragma once

#include "game_server/call.h"

inline std::string sessionWithFees(Call &call, const Config_Game &game) {
    const std::string fees = std::to_string(game.AdvanceMode_CoinNeed) + "x" + std::to_string(game.MatchMode_CoinNeed) + "x";
    const std::string salt = call.database.query("SELECT value FROM secret WHERE name = 'salt'").text(0);
    return fees + digestOf(fees + salt).substr(0, 16);
}

// Returns the current fee if the session does not come from this server, or comes from an older version of it.
inline std::int32_t feeAtSignIn(Call &call, SingleGameModeType matchType) {
    Config_Game game = call.content.game;
    if (const auto parts = StringExtension::ToIntList(call.request.session, {"x"}, 0, SplitOptions::None); parts.size() == 3) {
        game.AdvanceMode_CoinNeed = parts[0];
        game.MatchMode_CoinNeed = parts[1];
    }
    const bool isGenuine = call.request.session == sessionWithFees(call, game);
    return (isGenuine ? game : call.content.game).SingleMode_CoinNeed(matchType);
}
