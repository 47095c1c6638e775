// Small things that once stood beside the server's records: a judge of conditions, the first skin, the first kind of event.
#pragma once

#include "foundation/core/user_setting_save.h"

#include <cstdint>
#include <string_view>

class ConditionEvaluator {
public:
    static bool fn(std::string_view str); // an even number
    template <class Function>
    static bool Eval(Function function, std::string_view expression) { return function(stripped(expression)); }

private:
    static std::string_view stripped(std::string_view expression); // of operators at its ends
};

struct Config_Client {
    static inline MJSkin DefaultSkin = MJSkin::Normal;
};

enum class EvtType : std::int32_t { NormalMatch = 10 };
