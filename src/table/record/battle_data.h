// BattleData: holds the match record, stores it in files and loads it. With the resume file an interrupted match can be
// continued. A replay is the same kind of record in another file.
//
// A stored match record is an encrypted serialized object, followed by a marker. It may come from another player's device, so
// its contents are checked.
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
    // The match record of the program. Tables that run without a screen have their own.
    static inline BattleData *Share = nullptr;

    std::shared_ptr<BattleDataInfo> Data; // null until a record is loaded or created

    static inline std::string folder; // for the resume file and the backup, inside the player's folder; ends with "/"
    static std::string FilePath();
    static std::string BackFilePath();
    static std::string BugReportFilePath();
    static std::string Replay_FilePath(const std::string &filename);

    // Loads the file of a bug report, the backup or the resume file. If the resume file is damaged, the backup is loaded
    // instead. If the file does not exist, nothing changes.
    void Init(bool isBugReport, bool LoadBackup);
    // If writing fails, the error is logged and the old file stays.
    bool Save() const;
    bool Save_BackupData() const;
    // Another thread writes the file, so that the game does not pause. The record is copied at once: later changes do not
    // matter.
    void saveInBackground();
    void saveBackupInBackground();
    void waitForSaving() const;                                                              // must be called before the settings with the encryption key are deleted
    bool GetResume() const { return Data && !(Data->gameFinished && Data->resultUploaded); } // there is a match to resume
    void Reset();
    void Close(); // marks the match as finished, also in the files, so that it is not resumed

    bool Replay_Save();
    void Replay_PreLoad(const std::string &filename);
    void Replay_Load(const std::string &filename);

    std::string Save_Data_For_Send() const;
    std::vector<std::string> Save_Data_List_For_Send() const;
    // Replaces the match record by a received one. If the received one is damaged, nothing changes. A text that is not a match
    // record at all means that there is no match to resume.
    void Load_Data(std::string_view server_battle_data);

    struct DecodeResult {
        std::shared_ptr<BattleDataInfo> record; // null if the text is damaged or no match record
        bool hasMarker = false;                 // without it, the text is no match record
        std::string error;
    };
    static DecodeResult decode(std::string_view text);
    static std::string encode(const BattleDataInfo &record);

private:
    using WriteFunction = bool (Files::*)(const std::string &path, std::string_view content);
    bool writeNow(WriteFunction write, const std::string &path) const;
    void writeInBackground(WriteFunction write, std::string path);
    DecodeResult load(const std::string &path); // without record and error if the file does not exist
    static std::shared_ptr<BattleDataInfo> finishedRecord();

    SavingThread saving_;
};
