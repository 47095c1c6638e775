// TypeInfo: describes a class and its members at run time. C++ has no such information, so it has to be written by hand.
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
    bool isAbstract = false, isSealed = false, isGenerated = false; // isGenerated: by the compiler
};
