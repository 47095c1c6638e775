#include "table/table_services.h"

#include <utility>

namespace {

TableServices none;
TableServices *inUse = &none;

} // namespace

TableServices &TableServices::current() {
    return *inUse;
}

TableServices *TableServices::setCurrent(TableServices *services) {
    return std::exchange(inUse, services ? services : &none);
}
