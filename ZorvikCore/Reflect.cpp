#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Format.h"
#include <cstring>
#include <strings.h>

namespace
{
struct ByName
{
    std::unordered_map<std::string_view, const ClassInfo*> full;
    std::unordered_map<std::string_view, const ClassInfo*> brief; // null if several share the name
};

ByName& Classes()
{
    static ByName classes;
    return classes;
}

std::unordered_map<const ValueType*, EnumInfo>& Enums()
{
    static std::unordered_map<const ValueType*, EnumInfo> enums;
    return enums;
}

template <class T>
std::optional<std::int64_t> Whole(const ValueType& type, const void* value)
{
    if (type.size != sizeof(T)) return {};
    T number;
    std::memcpy(&number, value, sizeof number);
    return static_cast<std::int64_t>(number);
}

std::int64_t ReadWhole(const ValueType& type, const void* value)
{
    if (type.kind == ValueKind::UInt)
    {
        if (auto n = Whole<std::uint8_t>(type, value)) return *n;
        if (auto n = Whole<std::uint16_t>(type, value)) return *n;
        if (auto n = Whole<std::uint32_t>(type, value)) return *n;
        return *Whole<std::uint64_t>(type, value);
    }
    if (auto n = Whole<std::int8_t>(type, value)) return *n;
    if (auto n = Whole<std::int16_t>(type, value)) return *n;
    if (auto n = Whole<std::int32_t>(type, value)) return *n;
    return *Whole<std::int64_t>(type, value);
}

// Returns false if the number doesn't fit.
bool WriteWhole(const ValueType& type, void* to, std::int64_t number)
{
    const unsigned bits = static_cast<unsigned>(type.size) * 8;
    if (bits < 64)
    {
        const bool isUnsigned = type.kind == ValueKind::UInt;
        const std::int64_t highest = (std::int64_t(1) << (isUnsigned ? bits : bits - 1)) - 1;
        const std::int64_t lowest = isUnsigned ? 0 : -highest - 1;
        if (number < lowest || number > highest) return false;
    }
    std::memcpy(to, &number, type.size); // the lowest bytes, since all our machines are little-endian
    return true;
}

bool IsWhole(ValueKind kind)
{
    return kind == ValueKind::Int || kind == ValueKind::UInt || kind == ValueKind::Enumeration;
}

std::optional<double> ReadNumber(const ValueType& type, const void* value)
{
    switch (type.kind)
    {
    case ValueKind::Float: return *static_cast<const float*>(value);
    case ValueKind::Double: return *static_cast<const double*>(value);
    case ValueKind::Int:
    case ValueKind::UInt:
    case ValueKind::Enumeration: return static_cast<double>(ReadWhole(type, value));
    default: return {};
    }
}
} // namespace

reflection::ClassEntry::ClassEntry(const ClassInfo& info)
{
    Classes().full[info.name.full] = &info;
    const auto [place, isNew] = Classes().brief.emplace(info.name.brief, &info);
    if (!isNew) place->second = nullptr;
}

reflection::EnumEntry::EnumEntry(EnumInfo info)
{
    Enums().emplace(&info.type, std::move(info));
}

const ClassInfo* FindClass(std::string_view name)
{
    const auto& classes = Classes();
    if (const auto found = classes.full.find(name); found != classes.full.end()) return found->second;
    const auto found = classes.brief.find(name);
    return found == classes.brief.end() ? nullptr : found->second;
}

bool IsSharedByClasses(std::string_view briefName)
{
    const auto found = Classes().brief.find(briefName);
    return found != Classes().brief.end() && !found->second;
}

bool IsA(const ClassInfo& type, const ClassInfo& base)
{
    for (const ClassInfo* at = &type; at; at = at->base)
        if (at == &base) return true;
    return false;
}

const MemberInfo* FindMember(const ClassInfo& type, std::string_view name, void*& object)
{
    auto* part = static_cast<char*>(object);
    for (const ClassInfo* at = &type; at; part += at->toBase, at = at->base)
        for (const MemberInfo& member : at->members)
            if (member.name == name)
            {
                object = part;
                return &member;
            }
    return nullptr;
}

Any ReadMember(Reflected from, std::string_view name)
{
    const MemberInfo* member = FindMember(*from.type, name, from.object);
    if (!member) return {};
    if (!member->IsField()) return member->get(from.object);
    if (!member->type->copy) return {};
    return {*member->type, member->type->Copy(static_cast<char*>(from.object) + member->offset)};
}

bool Assign(const ValueType& type, void* to, const Any& value)
{
    if (value.Type() == &type)
    {
        if (type.assign) type.assign(to, value.Data());
        return type.assign != nullptr;
    }
    if (!value) return false;
    if (type.setObject && value.Type()->object) return type.setObject(to, value.Type()->object(value.Data()));
    if (const auto* text = value.Get<std::string>())
    {
        if (type.fromText) return type.fromText(to, *text);
        if (type.kind != ValueKind::Enumeration) return false;
        const auto number = EnumFromText(type, *text, false);
        return number && WriteWhole(type, to, *number);
    }
    if (IsWhole(type.kind) && IsWhole(value.Type()->kind))
        return WriteWhole(type, to, ReadWhole(*value.Type(), value.Data()));
    const auto number = ReadNumber(*value.Type(), value.Data());
    if (!number) return false;
    if (type.kind == ValueKind::Float)
        *static_cast<float*>(to) = static_cast<float>(*number);
    else if (type.kind == ValueKind::Double)
        *static_cast<double*>(to) = *number;
    else
        return false; // a fraction is never silently truncated
    return true;
}

bool WriteMember(Reflected to, std::string_view name, const Any& value)
{
    const MemberInfo* member = FindMember(*to.type, name, to.object);
    if (!member || !member->CanWrite()) return false;
    if (member->IsField()) return Assign(*member->type, static_cast<char*>(to.object) + member->offset, value);
    if (member->type == &TypeOf<Any>())
    {
        member->set(to.object, &value);
        return true;
    }
    if (value.Type() == member->type)
    {
        member->set(to.object, value.Data());
        return true;
    }
    const auto converted = member->type->Make();
    if (!converted || !Assign(*member->type, converted.get(), value)) return false;
    member->set(to.object, converted.get());
    return true;
}

const EnumInfo* FindEnum(const ValueType& type)
{
    const auto found = Enums().find(&type);
    return found == Enums().end() ? nullptr : &found->second;
}

std::int64_t EnumNumber(const ValueType& type, const void* value)
{
    return ReadWhole(type, value);
}

std::string EnumText(const ValueType& type, std::int64_t number)
{
    if (const EnumInfo* info = FindEnum(type))
        for (const auto& [name, value] : info->values)
            if (value == number) return std::string(name);
    return std::to_string(number);
}

std::optional<std::int64_t> EnumFromText(const ValueType& type, std::string_view text, bool ignoreCase)
{
    std::int64_t whole = 0;
    while (true)
    {
        const auto comma = std::min(text.find(','), text.size());
        std::string one(text.substr(0, comma));
        one.erase(0, std::min(one.find_first_not_of(' '), one.size()));
        one.erase(one.find_last_not_of(' ') + 1);

        std::optional<std::int64_t> number;
        if (const EnumInfo* info = FindEnum(type))
            for (const auto& [name, value] : info->values)
                if (name == one ||
                    (ignoreCase && name.size() == one.size() && strncasecmp(name.data(), one.data(), one.size()) == 0))
                {
                    number = value;
                    break;
                }
        if (!number)
        {
            char* end = nullptr;
            const long long parsed = std::strtoll(one.c_str(), &end, 10);
            if (one.empty() || *end) return {};
            number = parsed;
        }
        whole |= *number;
        if (comma == text.size()) return whole;
        text.remove_prefix(comma + 1);
    }
}

std::string Any::ToText() const
{
    if (!_type) return {};
    if (_type->toText) return _type->toText(_box.get());
    switch (_type->kind)
    {
    case ValueKind::Text: return *static_cast<const std::string*>(_box.get());
    case ValueKind::Bool: return *static_cast<const bool*>(_box.get()) ? "True" : "False";
    case ValueKind::Enumeration: return EnumText(*_type, ReadWhole(*_type, _box.get()));
    case ValueKind::Int: return std::to_string(ReadWhole(*_type, _box.get()));
    case ValueKind::UInt: return std::to_string(static_cast<std::uint64_t>(ReadWhole(*_type, _box.get())));
    case ValueKind::Float: return Format("{0}", *static_cast<const float*>(_box.get()));
    case ValueKind::Double: return Format("{0}", *static_cast<const double*>(_box.get()));
    case ValueKind::Perhaps:
        return _type->elements->count(_box.get())
                   ? Any(_type->elements->type(), _type->elements->type().Copy(_type->elements->at(_box.get(), 0)))
                         .ToText()
                   : std::string();
    default: return _type->name().full;
    }
}
