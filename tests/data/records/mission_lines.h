// Helpers that create mission definitions in the server's text format.
#pragma once

#include "tests/data/records/records_fixture.h"

struct MissionDefinition {
    int id = 1, type = 2; // daily missions have the type 1, achievements 2
    MissionContent content = MissionContent::FanOrPattern;
    int action = 1, stage = 1, variant = -2; // -2 stands for any variant
    std::string pattern = "-1";
    int fan = -1, need = 1;
    std::string description = {};
};

inline std::string missionLine(const MissionDefinition &d) {
    std::string line;
    for (const int number : {d.id, d.type, static_cast<int>(d.content), d.action, d.stage, d.variant})
        line += std::to_string(number) + ";";
    return line + d.pattern + ";" + std::to_string(d.fan) + ";" + std::to_string(d.need) + ";1,5;" + d.description;
}

inline void defineMissions(const std::vector<MissionDefinition> &definitions) {
    std::vector<std::string> lines;
    for (const MissionDefinition &definition : definitions)
        lines.push_back(missionLine(definition));
    db_shr_mission::Init(db_shr_mission::ParseList(ListExtension::ToCSV(lines, "#")));
}
