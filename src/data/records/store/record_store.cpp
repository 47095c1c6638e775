#include "data/records/store/record_store.h"

#include "data/records/level_info.h"
#include "data/records/store/stamps.h"

#include <algorithm>

namespace {

auto isFor(std::int32_t gamemode, std::int32_t mj_type) {
    return [=](const db_ply_record &record) { return record.GameMode == gamemode && record.MJ_Type == mj_type; };
}

auto isOf(std::int32_t mj_type, std::int32_t pattern) {
    return [=](const db_ply_fanlist &row) { return row.MJ_Type == mj_type && row.Pattern == pattern; };
}

bool isFreePlay(const SinglePlayResult &match) {
    return match.singleGameModeType == SingleGameModeType::Free;
}

// The level that is shown stays one above a level that was lost in part.
void moveLevel(db_ply_record &record, std::int32_t exp, bool isProtected) {
    LevelInfo info(record.Level, record.ExpAtLevel);
    const std::int32_t change = info.AddExp(exp, isProtected);
    record.Level = info.Level;
    record.ExpAtLevel = info.ExpAtLevel;
    if (change > 0)
        record.UpperLevel = record.Level;
    else if (change < 0)
        record.UpperLevel = record.Level + (record.ExpAtLevel > 0);
    if (record.ExpAtLevel == 0)
        record.UpperLevel = std::min(record.UpperLevel, record.Level);
}

void addExperience(db_ply_record &record, const SinglePlayResult &match, std::int32_t place) {
    std::int32_t exp = db_ply_record::CheckExpGet(record, match.gameMode, match.singleGameModeType, match.onlineGameModeType,
                                                  ExpGainTable::ExpGain(record.Level, place));
    if (match.leading == -1)
        exp = std::min(exp, 0); // who leaves a match gains nothing
    moveLevel(record, exp, match.gameMode == GameMode::Single && isFreePlay(match));
}

void addHands(db_ply_record &record, const SinglePlayResult &match) {
    addWrapping(record.Round, 4);
    addWrapping(record.Tsumo, match.Tsumo);
    addWrapping(record.Ron, match.Ron);
    addWrapping(record.Lose, match.Lose);
    for (const std::int32_t fan : match.fanRecord) {
        record.Max_Fan = std::max(record.Max_Fan, fan);
        addWrapping(record.Total_Fan, fan);
    }
    record.Max_Point = std::max(record.Max_Point, match.point);
    addWrapping(record.Total_Point, match.point);
}

void addPlace(db_ply_record &record, std::int32_t place) {
    if (place == 1)
        addWrapping(record.Win_in_a_row, 1);
    else
        record.Win_in_a_row = 0;
    record.Max_Win_in_a_row = std::max(record.Max_Win_in_a_row, record.Win_in_a_row);
    constexpr std::int32_t db_ply_record::*kPlaces[] = {&db_ply_record::Leading_1, &db_ply_record::Leading_2,
                                                        &db_ply_record::Leading_3, &db_ply_record::Leading_4};
    if (place >= 1 && place <= 4)
        addWrapping(record.*kPlaces[place - 1], 1);
    record.Last_8_Result = (record.Last_8_Result.empty() ? "" : record.Last_8_Result.substr(1)) + std::to_string(place);
}

} // namespace

void RecordStore::UpdateRecordWithBattleData_Single(const SinglePlayResult &info) {
    const auto mj_type = static_cast<std::int32_t>(info.mjType);
    const auto record = GetRecord(static_cast<std::int32_t>(info.gameMode), mj_type);
    const std::int32_t place = info.leading == -1 ? 4 : info.leading;
    addExperience(*record, info, place);
    addWrapping(record->Gameplayed, 1);
    if (isFreePlay(info))
        addWrapping(record->Gameplayed_Free, 1);
    addHands(*record, info);
    addPlace(*record, place);
    UpdateFanList(info.patternRecord, mj_type);
}

void RecordStore::SetRecord(std::shared_ptr<db_ply_record> record) {
    const auto fits = isFor(record->GameMode, record->MJ_Type);
    replaceRow(records, std::move(record), fits);
}

std::shared_ptr<db_ply_record> RecordStore::GetRecord(std::int32_t gamemode, std::int32_t mj_type) {
    return findOrAddRow(records, isFor(gamemode, mj_type), gamemode, mj_type);
}

std::shared_ptr<db_ply_record> RecordStore::GetMaxRecord() const {
    const auto highest = std::max_element(records.begin(), records.end(),
                                          [](const auto &a, const auto &b) { return a->Total_Exp < b->Total_Exp; });
    return highest == records.end() ? nullptr : *highest;
}

std::int32_t RecordStore::GetMaxRecordLevel() const {
    std::int32_t level = 0;
    for (const auto &record : records)
        level = std::max(level, record->Level);
    return level;
}

std::int32_t RecordStore::GetTotalFreePlayed() const {
    std::int32_t games = 0;
    for (const auto &record : records)
        addWrapping(games, record->Gameplayed_Free);
    return games;
}

void RecordStore::UpdateFanList(const Rows<db_ply_fanlist> &list) {
    for (const auto &row : list)
        replaceRow(fanlists, row, isOf(row->MJ_Type, row->Pattern));
}

void RecordStore::UpdateFanList(const std::vector<std::int32_t> &patterns, std::int32_t mj_type) {
    for (const std::int32_t pattern : patterns) {
        auto row = GetFanList(mj_type, pattern);
        if (!row) {
            row = fanlists.emplace_back(std::make_shared<db_ply_fanlist>());
            row->MJ_Type = mj_type;
            row->Pattern = pattern;
        }
        addWrapping(row->Freq, 1);
    }
}

std::shared_ptr<db_ply_fanlist> RecordStore::GetFanList(std::int32_t mj_type, std::int32_t index) const {
    return findRow(fanlists, isOf(mj_type, index));
}

Rows<db_ply_fanlist> RecordStore::GetFanList(std::int32_t mj_type) const {
    return findRows(fanlists, [=](const db_ply_fanlist &row) { return row.MJ_Type == mj_type; });
}
