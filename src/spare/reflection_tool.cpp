#include "spare/reflection_tool.h"

namespace {
constexpr std::string_view kBackingFieldSuffix = "k__BackingField";
}

bool ReflectionTool::CheckInheritance(const TypeInfo *descendant, const TypeInfo *ancestor) {
    const TypeInfo *base = descendant ? descendant->base : nullptr;
    while (base && base != ancestor)
        base = base->base;
    return base != nullptr;
}

// The first two loops determine the order of the result: static members come before the others, and public ones before private ones.
ReflectionTool::Members ReflectionTool::CollectMemberInfo(const TypeInfo &type, MemberInfo::Kind kind, bool includeStatic, bool includeInstance,
                                                          bool includePublic, bool includePrivate) {
    Members found;
    for (const bool isStatic : {true, false})
        for (const bool isPublic : {true, false})
            if ((isStatic ? includeStatic : includeInstance) && (isPublic ? includePublic : includePrivate))
                for (const MemberInfo &member : type.members)
                    if (member.kind == kind && member.isStatic == isStatic && member.isPublic == isPublic)
                        found.push_back(&member);
    return found;
}

const MemberInfo *ReflectionTool::GetMemberInfo(const TypeInfo &type, MemberInfo::Kind kind, std::string_view name, bool includeStatic, bool includeInstance) {
    const Members members = CollectMemberInfo(type, kind, includeStatic, includeInstance, true, true);
    const auto found = std::ranges::find(members, name, [](const MemberInfo *member) { return std::string_view(member->name); });
    return found == members.end() ? nullptr : *found;
}

std::vector<const TypeInfo *> ReflectionTool::GetAllSubClasses(std::span<const TypeInfo *const> module, const TypeInfo &ancestor) {
    std::vector<const TypeInfo *> found;
    for (const TypeInfo *type : module)
        if (type == &ancestor || CheckInheritance(type, &ancestor))
            found.push_back(type);
    return found;
}

bool ReflectionTool::IsBackingField(const MemberInfo &field) {
    return field.name.find(kBackingFieldSuffix) != std::string::npos;
}

std::string ReflectionTool::GetPropertyNameFromBackingField(std::string_view name) {
    name.remove_prefix(std::min(name.find_first_not_of("<>"), name.size()));
    return std::string(name.substr(0, name.find_first_of("<>")));
}

std::string ReflectionTool::GetBackingFieldNameFromProperty(std::string_view property) {
    return "<" + std::string(property) + ">" + std::string(kBackingFieldSuffix);
}
