// TypeInfo: what a class tells of itself while the program runs. The compiler forgets it, so whoever wants to be asked
// writes it down.
#pragma once

#include <string>
#include <typeindex>
#include <vector>

struct MemberInfo {
    enum Kind { Method, Property, Field };
    Kind kind = Field;
    std::string name;
    bool isStatic = false, isPublic = true;
    std::vector<std::type_index> attributes = {};
};

struct TypeInfo {
    std::string name;
    const TypeInfo *base = nullptr;
    std::vector<MemberInfo> members = {};
    bool isAbstract = false, isSealed = false, isGenerated = false; // by the compiler
};
