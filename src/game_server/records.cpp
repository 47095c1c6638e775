#include "game_server/records.h"

#include "data/records/level_info.h"
#include "game_server/times.h"

std::string lineOf(const db_ply_record &record) { return db_ply_record::lineForm().print(&record); }

db_ply_record playRecord(Call &call, GameMode mode, MJ_TYPE variant) {
    db_ply_record record;
    record.PLY_ID = call.id();
    record.GameMode = mode;
    record.MJ_Type = variant;
    if (const Row row =
            call.database.find("SELECT line FROM record WHERE player = ? AND mode = ? AND variant = ?", call.id(), mode, variant))
        record.SetFromNetString(row.text(0));
    return record;
}

// The client reads the level from the total, so the total follows each change of it.
void savePlayRecord(Call &call, db_ply_record &record) {
    record.Total_Exp = LevelInfo::GetAccumExp(record.Level) + record.ExpAtLevel;
    const std::int32_t stamp = stampOf(call.now);
    call.database.change("INSERT INTO record (player, mode, variant, experience, stamp, line) VALUES (?1, ?2, ?3, ?4, ?5, ?6) "
                         "ON CONFLICT DO UPDATE SET stamp = iif(experience = ?4, stamp, ?5), experience = ?4, line = ?6",
                         call.id(), record.GameMode, record.MJ_Type, record.Total_Exp, stamp, lineOf(record));
    // The best one of all may be this one, or may have been.
    call.database.change(
        "UPDATE player SET (experience, mode, variant, stamp) = "
        "(SELECT experience, mode, variant, stamp FROM record WHERE player = ?1 ORDER BY experience DESC, stamp DESC LIMIT 1) "
        "WHERE id = ?1 AND (experience < ?2 OR (mode = ?3 AND variant = ?4))",
        call.id(), record.Total_Exp, record.GameMode, record.MJ_Type);
}

namespace {

void giveExperience(Call &call, const Attachment &reward) {
    const auto extra = [&](std::size_t at) {
        return at < reward.ExtraParameters.size() ? StringExtension::ToInt32(reward.ExtraParameters[at], 0) : 0;
    };
    db_ply_record record = playRecord(call, kindOf<GameMode>(extra(0)), kindOf<MJ_TYPE>(extra(1)));
    LevelInfo level(record.Level, record.ExpAtLevel);
    const std::int32_t change = level.AddExp(reward.Amount);
    record.Level = level.Level;
    record.ExpAtLevel = level.ExpAtLevel;
    if (change != 0)
        record.UpperLevel = record.Level + (change < 0);
    savePlayRecord(call, record);
}

} // namespace

void giveRewards(Call &call, std::string_view rewards) {
    constexpr std::int32_t kHints =
        static_cast<std::int32_t>(CurrencyType::Advice01) - static_cast<std::int32_t>(AttachmentType::Advice01);
    for (const auto &reward : Attachment::ParseList(rewards)) {
        if (reward->Type == AttachmentType::Gold)
            call.player.profile.AddAmount_Gold(false, reward->Amount);
        else if (reward->Type == AttachmentType::Exp)
            giveExperience(call, *reward);
        else // coins and hints stand in the same order in both numberings
            call.player.profile.AddAmount(static_cast<CurrencyType>(static_cast<std::int32_t>(reward->Type) + kHints),
                                          reward->Amount);
    }
}
