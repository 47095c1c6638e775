// Mails that the server writes. Their texts are templates in the player's own language.
#pragma once

#include "game_server/call.h"

enum class MailType : std::int32_t { FirstMatch = 1, Gift = 2 };

// The template's own rewards, or others. Parameters fill the gaps of title and content.
void sendMail(Call &call, std::int32_t player, MailType type, std::string rewards = {},
              const std::vector<std::string> &parameters = {});
