#include "spare/record_parts.h"

#include "foundation/core/string_extension.h"
#include "foundation/core/text_encoding.h"

bool ConditionEvaluator::fn(std::string_view str) {
    return StringExtension::ToInt32(str, 0) % 2 == 0;
}

std::string_view ConditionEvaluator::withoutOperators(std::string_view expression) {
    return trimmed(expression, " |&^!");
}
