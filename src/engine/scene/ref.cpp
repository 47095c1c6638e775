#include "engine/scene/ref.h"

#include <vector>

namespace {

// Slot 0 is never given out. A slot's number goes up when its holder ends, so that old references miss.
struct Lives {
    std::vector<std::uint32_t> numbers{0};
    std::vector<std::uint32_t> free;
};

Lives &lives() {
    static Lives table;
    return table;
}

} // namespace

Referable::Referable() {
    Lives &table = lives();
    if (table.free.empty()) {
        slot_ = static_cast<std::uint32_t>(table.numbers.size());
        table.numbers.push_back(1);
    } else {
        slot_ = table.free.back();
        table.free.pop_back();
    }
}

Referable::ReferenceId Referable::referenceId() const {
    return slot_ ? ReferenceId{slot_, lives().numbers[slot_]} : ReferenceId{};
}

bool Referable::isAlive(ReferenceId life) {
    return life.slot && lives().numbers[life.slot] == life.number;
}

void Referable::invalidateReferences() {
    if (!slot_)
        return;
    Lives &table = lives();
    ++table.numbers[slot_];
    table.free.push_back(slot_);
    slot_ = 0;
}
