// What the help screens list: scoring patterns with a title, an explanation, an example hand and what they are worth.
// InstructionData has every pattern of every variant, InstructionData_Zorqa those that the table asks for.
#pragma once

#include "foundation/core/language.h"
#include "rules/tile.h"

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

struct InstructionDataItem {
    std::string id; // "CANTON012"
    std::string key_title, key_content; // in the language that the list was made for
    std::string pattern; // the example hand, "123m55z"
    int fan = 0;
};
using InstructionList = std::vector<std::shared_ptr<const InstructionDataItem>>;

// The lists that a builder has made, by language. Each builder has its own.
template <class Builder>
class InstructionLists {
public:
    using ByLanguage = std::map<LanguageEnum, InstructionList>;
    static inline ByLanguage InstructionDataList_Korvane, InstructionDataList_Canton, InstructionDataList_Rule,
        InstructionDataList_Taiwan, InstructionDataList_TW16, InstructionDataList_ZungJung;
    static inline std::map<LanguageEnum, std::string> fan_unit_string;
    static inline std::set<LanguageEnum> LoadedLanguages;

    // A variant's patterns; those of the house variant for one that the help does not know.
    static ByLanguage &listsOf(MJ_TYPE type) {
        switch (type) {
        case MJ_TYPE::CANTON: return InstructionDataList_Canton;
        case MJ_TYPE::TAIWAN: return InstructionDataList_Taiwan;
        case MJ_TYPE::ZUNGJUNG: return InstructionDataList_ZungJung;
        case MJ_TYPE::TW16: return InstructionDataList_TW16;
        default: return InstructionDataList_Korvane;
        }
    }
    static bool knows(MJ_TYPE type) { return type == MJ_TYPE::Korvane || &listsOf(type) != &InstructionDataList_Korvane; }
};

class InstructionData : public InstructionLists<InstructionData> {
public:
    static LanguageEnum language(); // the player's
    // Makes the lists of the language that the words are in, once.
    static void Init(LanguageEnum lang);
    static std::string GetReferencePattern(MJ_TYPE type, int index); // rows count from 1
    static int GetReferenceFan(MJ_TYPE type, int index);
    // A pattern's name in the current language. A number that is no variant stands for that of the call before.
    static std::string GetReferencePattern_Name(MJ_TYPE mjtype, int id);

private:
    static inline MJ_TYPE mjtype_forPatternName = MJ_TYPE::None;
};

class InstructionData_Zorqa : public InstructionLists<InstructionData_Zorqa> {
public:
    static void Init(LanguageEnum) {} // there is nothing to make before the table asks
    // Forgets all lists and makes one of these patterns, in their order.
    static void setList(const std::vector<Pattern> &inputList, MJ_TYPE mj_type);
};
