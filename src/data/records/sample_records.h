// Creates records with random content, for use without a server.
#pragma once

#include "data/records/record_codec.h"

std::string randomSampleText(int length);

// Creates the records and calls initialize(record, index) for each of them.
template <class Record, class Initialize>
RecordList<Record> createSampleRecords(int count, Initialize initialize) {
    RecordList<Record> records;
    for (int index = 0; index < count; ++index)
        initialize(*records.emplace_back(std::make_shared<Record>()), index);
    return records;
}
