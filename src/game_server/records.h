// The player's statistics for a game mode and a rule variant, as the server reads and writes them.
#pragma once

#include "data/records/game_mode.h"
#include "data/records/play_records.h"
#include "game_server/call.h"

db_ply_record playRecord(Call &call, GameMode mode, MJ_TYPE variant); // an empty one for a new player
void savePlayRecord(Call &call, db_ply_record &record);
std::string lineOf(const db_ply_record &record); // as the client reads it

// Rewards as mails, missions and the shop name them: balances in the profile, which the caller saves, and experience.
void giveRewards(Call &call, std::string_view rewards);
