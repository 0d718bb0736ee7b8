#pragma once
// Builds any schema's table, with a value in each field and two entries in each list, so that one test covers them all.
//
//     const auto bytes = FilledTable(*gamemsg::QuestTypeTable());
#include <cstdint>
#include <flatbuffers/minireflect.h>
#include <gtest/gtest.h>
#include <string>
#include <vector>

namespace filledtable
{
using namespace flatbuffers;

template <class F>
void WithNumber(ElementaryType type, int value, F use)
{
    switch (type)
    {
    case ET_BOOL: return use(std::uint8_t(1));
    case ET_CHAR: return use(std::int8_t(value));
    case ET_UCHAR: return use(std::uint8_t(value));
    case ET_SHORT: return use(std::int16_t(value));
    case ET_USHORT: return use(std::uint16_t(value));
    case ET_INT: return use(std::int32_t(value));
    case ET_UINT: return use(std::uint32_t(value));
    case ET_LONG: return use(std::int64_t(value));
    case ET_FLOAT: return use(float(value));
    default: FAIL() << "no schema has fields of type " << type;
    }
}

inline uoffset_t FilledStruct(FlatBufferBuilder& builder, const TypeTable& type)
{
    builder.StartStruct(alignof(float));
    for (int i = int(type.num_elems); i > 0; i--) builder.PushElement(float(i));
    return builder.EndStruct();
}

inline Offset<void> Filled(FlatBufferBuilder& builder, const TypeTable& type)
{
    const auto isReserved = [&](unsigned i) { return std::string_view(type.names[i]).starts_with("Reserved"); };
    const auto isStruct = [&](const TypeCode& code) {
        return code.base_type == ET_SEQUENCE && type.type_refs[code.sequence_ref]()->st == ST_STRUCT;
    };
    const auto part = [&](const TypeCode& code, unsigned i) {
        return code.base_type == ET_STRING
                   ? Offset<void>(builder.CreateString("the text of field " + std::to_string(i)).o)
                   : Filled(builder, *type.type_refs[code.sequence_ref]());
    };
    std::vector<Offset<void>> parts(type.num_elems);
    for (unsigned i = 0; i < type.num_elems; i++)
    {
        const auto code = type.type_codes[i];
        const bool isPart = (code.base_type == ET_STRING || code.base_type == ET_SEQUENCE) && !isStruct(code);
        if (isPart && code.is_repeating)
            parts[i] = builder.CreateVector(std::vector{part(code, i), part(code, i + 1)}).o;
        else if (isPart)
            parts[i] = part(code, i);
        else if (code.is_repeating)
            WithNumber(ElementaryType(code.base_type), int(i + 1),
                       [&](auto value) { parts[i] = builder.CreateVector(std::vector{value, value}).o; });
    }
    const auto start = builder.StartTable();
    for (unsigned i = 0; i < type.num_elems; i++)
    {
        if (isReserved(i)) continue;
        const auto code = type.type_codes[i];
        const auto slot = FieldIndexToOffset(voffset_t(i));
        if (!parts[i].IsNull())
            builder.AddOffset(slot, parts[i]);
        else if (isStruct(code))
            builder.AddStructOffset(slot, FilledStruct(builder, *type.type_refs[code.sequence_ref]()));
        else
            WithNumber(ElementaryType(code.base_type), int(i + 1),
                       [&](auto value) { builder.AddElement(slot, value, decltype(value)()); });
    }
    return builder.EndTable(start);
}
} // namespace filledtable

inline std::vector<std::uint8_t> FilledTable(const flatbuffers::TypeTable& type)
{
    flatbuffers::FlatBufferBuilder builder;
    builder.Finish(filledtable::Filled(builder, type));
    const auto bytes = builder.GetBufferSpan();
    return {bytes.begin(), bytes.end()};
}
