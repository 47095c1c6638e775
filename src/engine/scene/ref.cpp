#include "engine/scene/ref.h"

#include <vector>

namespace {

struct SlotTable {
    std::vector<std::uint32_t> generations{0}; // by slot; slot 0 is never used
    std::vector<std::uint32_t> freeSlots;
};

SlotTable &slotTable() {
    static SlotTable table;
    return table;
}

} // namespace

// Takes a slot of the table through which references find out whether this object still exists. A slot that was used before
// already has a new generation, so that references to its earlier object stay null.
Referable::Referable() {
    SlotTable &table = slotTable();
    if (table.freeSlots.empty()) {
        slot_ = static_cast<std::uint32_t>(table.generations.size());
        table.generations.push_back(1); // the first generation of this slot
    } else {
        slot_ = table.freeSlots.back();
        table.freeSlots.pop_back();
    }
}

Referable::ReferenceId Referable::referenceId() const {
    return slot_ ? ReferenceId{slot_, slotTable().generations[slot_]} : ReferenceId{};
}

bool Referable::isAlive(ReferenceId id) {
    return id.slot && slotTable().generations[id.slot] == id.generation;
}

void Referable::invalidateReferences() {
    if (!slot_)
        return;
    SlotTable &table = slotTable();
    ++table.generations[slot_]; // existing references hold the previous generation
    table.freeSlots.push_back(slot_);
    slot_ = 0;
}
