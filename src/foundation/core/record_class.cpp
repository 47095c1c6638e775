#include "foundation/core/record_class.h"

std::vector<std::string> RecordClass::texts(const void *record) const {
    std::vector<std::string> texts;
    for (const RecordField &field : fields_)
        texts.push_back(field.text(record));
    return texts;
}
