#include "ZorvikCore/Json.h"
#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/Words.h"
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace
{
// Returns whether an optional member has no value, and so isn't written.
bool IsAbsent(const ValueType& type, const void* value)
{
    return type.kind == ValueKind::Perhaps && type.elements->count(value) == 0;
}

const MemberInfo* FindInAnyCase(const ClassInfo& type, const std::string& name, void*& object)
{
    for (const ClassInfo* part = &type; part; part = part->base)
        for (const MemberInfo& member : part->members)
            if (member.name.size() == name.size() && ToLower(member.name) == ToLower(name))
                return FindMember(type, member.name, object);
    return nullptr;
}

Any ValueOf(const json& from)
{
    if (from.is_boolean()) return from.get<bool>();
    if (from.is_number_unsigned()) return from.get<std::uint64_t>();
    if (from.is_number_integer()) return from.get<std::int64_t>();
    if (from.is_number_float()) return from.get<double>();
    if (from.is_string()) return from.get<std::string>();
    return {};
}
} // namespace

json ToJson(const ValueType& type, const void* value)
{
    if (type.toText) return type.toText(value);
    const ElementAccess* elements = type.elements;
    void* const list = const_cast<void*>(value); // the accessors take no const pointer, since they also change values
    switch (type.kind)
    {
    case ValueKind::Bool: return *static_cast<const bool*>(value);
    case ValueKind::Float: return *static_cast<const float*>(value);
    case ValueKind::Double: return *static_cast<const double*>(value);
    case ValueKind::Text: return *static_cast<const std::string*>(value);
    case ValueKind::Enumeration: return EnumText(type, EnumNumber(type, value));
    case ValueKind::Int: return EnumNumber(type, value);
    case ValueKind::UInt: return static_cast<std::uint64_t>(EnumNumber(type, value));
    case ValueKind::Record: return ToJson(Reflected{&type.record(), list});
    case ValueKind::Perhaps: return IsAbsent(type, value) ? json() : ToJson(elements->type(), elements->at(list, 0));
    case ValueKind::List: {
        json array = json::array();
        for (std::size_t i = 0; i < elements->count(value); i++)
            array.push_back(ToJson(elements->type(), elements->at(list, i)));
        return array;
    }
    case ValueKind::Map: {
        json object = json::object();
        for (std::size_t i = 0; i < elements->count(value); i++)
            object[elements->key(value, i)] = ToJson(elements->type(), elements->at(list, i));
        return object;
    }
    case ValueKind::Object:
    case ValueKind::Other: break;
    }
    return {};
}

json ToJson(Reflected object)
{
    json written = json::object();
    const auto* part = static_cast<const char*>(object.object);
    for (const ClassInfo* type = object.type; type; part += type->toBase, type = type->base)
        for (const MemberInfo& member : type->members)
        {
            if (!member.IsField())
            {
                const Any value = member.get(part);
                if (!IsAbsent(*member.type, value.Data()))
                    written.emplace(member.name, ToJson(*member.type, value.Data()));
            }
            else if (!IsAbsent(*member.type, part + member.offset))
                written.emplace(member.name, ToJson(*member.type, part + member.offset));
        }
    return written;
}

bool JsonReader::Report(const std::string& place, std::string_view what)
{
    problems.push_back((place.empty() ? "the text" : place) + ": " + std::string(what));
    return false;
}

// Moves the reader to a member or element of the current value for as long as the Part lives.
class JsonReader::Part
{
  public:
    Part(JsonReader& reader, std::string_view member) : Part(reader)
    {
        if (_length > 0) _place += '.';
        _place += member;
    }

    Part(JsonReader& reader, std::size_t index) : Part(reader)
    {
        _place += '[';
        _place += std::to_string(index);
        _place += ']';
    }

    Part(const Part&) = delete;
    ~Part() { _place.resize(_length); }

  private:
    explicit Part(JsonReader& reader) : _place(reader._place), _length(_place.size()) {}

    std::string& _place;
    const std::size_t _length;
};

bool JsonReader::Read(const ValueType& type, void* value, const json& from, const std::string& place)
{
    _place = place;
    return ReadHere(type, value, from);
}

bool JsonReader::Read(Reflected object, const json& from, const std::string& place)
{
    _place = place;
    return ReadHere(object, from);
}

bool JsonReader::ReadMember(Reflected object, const std::string& name, const json& from, const std::string& place)
{
    _place = place;
    return ReadMemberHere(object, name, from);
}

bool JsonReader::ReadElements(const ValueType& type, void* value, const json& from)
{
    const ElementAccess& elements = *type.elements;
    bool good = true;
    if (type.kind == ValueKind::Map)
    {
        if (!from.is_object()) return ReportHere("not an object");
        elements.resize(value, 0);
        for (const auto& [key, item] : from.items())
        {
            const Part part(*this, key);
            good &= ReadHere(elements.type(), elements.put(value, key), item);
        }
        return good;
    }
    if (!from.is_array()) return ReportHere("not a list");
    elements.resize(value, from.size());
    for (std::size_t i = 0; i < from.size(); i++)
    {
        const Part part(*this, i);
        good &= ReadHere(elements.type(), elements.at(value, i), from[i]);
    }
    return good;
}

bool JsonReader::ReadHere(const ValueType& type, void* value, const json& from)
{
    if (from.is_null())
    {
        if (type.kind == ValueKind::Perhaps) type.elements->resize(value, 0);
        return true; // keeps the default
    }
    switch (type.kind)
    {
    case ValueKind::Record:
        if (type.fromText && from.is_string()) break;
        return ReadHere(Reflected{&type.record(), value}, from);
    case ValueKind::List:
    case ValueKind::Map: return ReadElements(type, value, from);
    case ValueKind::Perhaps: {
        const bool isRecord = type.elements->type().kind == ValueKind::Record;
        if (reference && from.is_string() && isRecord &&
            reference(type, value, from.get_ref<const std::string&>(), _place))
            return true;
        const bool wasAbsent = IsAbsent(type, value);
        type.elements->resize(value, 1);
        const bool isGood = ReadHere(type.elements->type(), type.elements->at(value, 0), from);
        if (!isGood && wasAbsent && !isRecord) type.elements->resize(value, 0); // records keep what fits
        return isGood;
    }
    case ValueKind::Object:
    case ValueKind::Other:
        if (type.fromText) break;
        if (&type == &TypeOf<Any>() && from.is_primitive())
        {
            *static_cast<Any*>(value) = ValueOf(from);
            return true;
        }
        if (reference && from.is_string() && reference(type, value, from.get_ref<const std::string&>(), _place))
            return true;
        return ReportHere("can't be set");
    default: break;
    }
    const auto* text = from.get_ptr<const std::string*>();
    const bool isGood = text && type.fromText ? type.fromText(value, *text) : Assign(type, value, ValueOf(from));
    return isGood || ReportHere("no " + std::string(type.kind == ValueKind::Text ? "text" : type.name().brief));
}

bool JsonReader::ReadHere(Reflected object, const json& from)
{
    if (!from.is_object()) return ReportHere("not an object");
    bool good = true;
    for (const auto& [name, item] : from.items())
    {
        const Part part(*this, name);
        good &= ReadMemberHere(object, name, item);
    }
    return good;
}

bool JsonReader::ReadMemberHere(Reflected object, const std::string& name, const json& from)
{
    const MemberInfo* member = FindMember(*object.type, name, object.object);
    if (!member && ignoresCase) member = FindInAnyCase(*object.type, name, object.object);
    if (!member)
    {
        std::vector<std::string> known;
        for (const ClassInfo* type = object.type; type; type = type->base)
            for (const MemberInfo& other : type->members) known.emplace_back(other.name);
        ReportHere("unknown" + DidYouMeanOneOf(name, known));
        return true; // peers may send members that this version doesn't know
    }
    if (member->IsField()) return ReadHere(*member->type, static_cast<char*>(object.object) + member->offset, from);
    const auto value = member->type->Make();
    if (!member->CanWrite() || !value) return ReportHere("can't be set");
    if (!ReadHere(*member->type, value.get(), from)) return false;
    member->set(object.object, value.get());
    return true;
}

std::string WriteJson(const ValueType& type, const void* value)
{
    // Invalid UTF-8 is replaced instead of failing the whole text.
    return ToJson(type, value).dump(-1, ' ', false, json::error_handler_t::replace);
}

bool ReadJson(std::string_view text, const ValueType& type, void* value, std::vector<std::string>* problems)
{
    JsonReader reader;
    const json read = json::parse(text, nullptr, false);
    const bool good = read.is_discarded() ? reader.Report({}, "no valid JSON") : reader.Read(type, value, read);
    if (problems) *problems = std::move(reader.problems);
    return good;
}
