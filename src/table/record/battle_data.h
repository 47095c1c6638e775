// BattleData: holds the record of the match being played and turns it into files and texts and back. The resume file
// makes an interrupted match playable again; replays are the same record under another name.
//
// A stored record is the enciphered object text with a marker behind it; a text without the marker is no record. What
// is read may come from another player's device.
#pragma once

#include "base/files.h"
#include "base/saving_thread.h"
#include "table/record/battle_data_info.h"

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class BattleData {
public:
    // The one of the program; tables that play for themselves bring their own.
    static inline BattleData *Share = nullptr;

    std::shared_ptr<BattleDataInfo> Data; // none before anything was loaded or made

    static inline std::string folder; // in the player's, with a "/": a table that is opened alone keeps its match apart
    static std::string FilePath();
    static std::string BackFilePath();
    static std::string BugReportFilePath();
    static std::string Replay_FilePath(const std::string &filename);

    // From the bug-report copy, the backup or the resume file; a missing file changes nothing. The backup stands in for
    // a resume file that cannot be read.
    void Init(bool isBugReport, bool LoadBackup);
    // A failing write is in the log and leaves the old file; play goes on.
    bool Save() const;
    bool Save_BackupData() const;
    // While somebody plays, the picture does not wait for the disk: the record as it stands is written by a thread, whole
    // and after all earlier ones. So a claim is kept within milliseconds, long before the table shows it.
    void SaveSoon();
    void Save_BackupDataSoon();
    void finishSaving() const; // before the settings that encipher it go
    bool GetResume() const { return Data && !(Data->gameFinished && Data->resultUploaded); }
    void Reset();
    void Close(); // nothing is left to resume, here and in the files

    bool Replay_Save();
    void Replay_PreLoad(const std::string &filename);
    void Replay_Load(const std::string &filename);

    std::string Save_Data_For_Send() const;
    std::vector<std::string> Save_Data_List_For_Send() const;
    // Keeps the record in hand when the text is damaged.
    void Load_Data(std::string_view server_battle_data);

    // The record in a stored text: none, with the reason, for a damaged one. `marked` tells whether it is one at all.
    struct Read {
        std::shared_ptr<BattleDataInfo> record;
        bool marked = false;
        std::string error;
    };
    static Read read(std::string_view blob);
    static std::string write(const BattleDataInfo &record);

private:
    using Write = bool (Files::*)(const std::string &path, std::string_view content);
    bool writeNow(Write write, const std::string &path) const;
    void writeSoon(Write write, std::string path);
    Read load(const std::string &path); // neither record nor error when there is no file
    static std::shared_ptr<BattleDataInfo> finishedRecord();

    SavingThread saving_;
};
