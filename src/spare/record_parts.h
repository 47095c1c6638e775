// Small parts of older versions: the evaluation of conditions, the default tile design, and the types of events.
#pragma once

#include "foundation/core/user_setting_save.h"

#include <cstdint>
#include <string_view>

class ConditionEvaluator {
public:
    static bool fn(std::string_view str); // returns whether the text is an even number
    template <class Function>
    static bool Eval(Function function, std::string_view expression) { return function(withoutOperators(expression)); }

private:
    static std::string_view withoutOperators(std::string_view expression); // removes operators at both ends
};

struct Config_Client {
    static inline MJSkin DefaultSkin = MJSkin::Normal;
};

enum class EvtType : std::int32_t { NormalMatch = 10 };
