#pragma once
// Reads and writes the fields of records. The code for whole records is generated from the schemas.
#include "SimUpdateDataTypes/records_generated.h"
#include "SimUpdateDataTypes/schema/update_generated.h"
#include <algorithm>
#include <concepts>
#include <cstring>
#include <stdexcept>

namespace frames
{
using flatbuffers::Offset;
using flatbuffers::String;
using flatbuffers::Vector;

// Limits what a hostile frame can make us copy: its tables may share one long text or list, and so exhaust the memory.
struct Input
{
    std::size_t bytesLeft;

    void Take(std::size_t bytes)
    {
        if (bytes > bytesLeft) throw std::length_error("A frame holds more than it can");
        bytesLeft -= bytes;
    }
};

template <class T>
void Read(Input&, T from, T& to)
{
    to = from;
}

template <class Id, class Kind, sim::UnsetUse use>
void Read(Input&, Id from, sim::Handle<Kind, use>& to)
{
    to = sim::Handle<Kind, use>(static_cast<std::uint32_t>(from));
}

inline void Read(Input& in, const String* from, std::string& to)
{
    if (from) in.Take(from->size());
    to = from ? from->string_view() : std::string_view();
}

// An invalid hero id is read as unset, so that only its own record is unusable.
inline void Read(Input& in, const String* from, HeroUniqueId& to)
{
    if (from) in.Take(from->size());
    if (!from || !HeroUniqueId::FromText(from->string_view(), to)) to = {};
}

inline void Read(Input&, const Vec3* from, ::Vec3& to)
{
    to = {from->X(), from->Y(), from->Z()};
}

inline void Read(Input&, const Vec4* from, Quat& to)
{
    to = {from->X(), from->Y(), from->Z(), from->W()};
}

template <class Table, class Record>
void Read(Input& in, const Table* from, Record& to)
{
    Read(in, *from, to);
}

template <class Table, class Record>
void Read(Input& in, const Table* from, std::optional<Record>& to)
{
    to.reset();
    if (from) Read(in, *from, to.emplace());
}

template <class Element, class List>
void Read(Input& in, const Vector<Element>* from, List& to)
{
    if (from) in.Take(from->size() * sizeof(Element));
    to.resize(from ? from->size() : 0);
    for (flatbuffers::uoffset_t i = 0; i < to.size(); i++) Read(in, from->Get(i), to[i]);
}

struct Output
{
    flatbuffers::FlatBufferBuilder builder;
    std::vector<Offset<void>> items; // the items of the lists that are being written
};

template <class T>
    requires(std::is_arithmetic_v<T> || std::is_enum_v<T>)
T Write(Output&, T from)
{
    return from;
}

// An id as it is written: with 16 or 32 bits, depending on its field.
struct WrittenId
{
    std::uint32_t id;

    template <class Id>
    operator Id() const
    {
        if (id > std::numeric_limits<std::underlying_type_t<Id>>::max())
            throw std::overflow_error("The id " + std::to_string(id) + " is too large for a frame");
        return static_cast<Id>(id);
    }
};

template <class Kind, sim::UnsetUse use>
WrittenId Write(Output&, sim::Handle<Kind, use> from)
{
    return {from.IsValid() ? from.GetId() : 0};
}

template <class Struct>
struct WrittenStruct
{
    Struct value;
    operator const Struct*() const { return &value; }
};

inline WrittenStruct<Vec3> Write(Output&, ::Vec3 from)
{
    return {Vec3(from.x, from.y, from.z)};
}

inline WrittenStruct<Vec4> Write(Output&, const Quat& from)
{
    return {Vec4(from.x, from.y, from.z, from.w)};
}

inline Offset<String> Write(Output& to, const std::string& from)
{
    return to.builder.CreateString(from);
}

inline Offset<String> Write(Output& to, const HeroUniqueId& from)
{
    return Write(to, from.ToText().Str());
}

template <class Record>
auto Write(Output& to, const std::optional<Record>& from) -> decltype(Write(to, *from))
{
    return from ? Write(to, *from) : 0;
}

template <class T>
struct WrittenList
{
    Output& to;
    const std::vector<T>& from;

    template <class Element>
    operator Offset<Vector<Element>>() const
    {
        Element* elements = nullptr;
        const auto written = to.builder.CreateUninitializedVector(from.size(), &elements);
        std::ranges::transform(from, elements, [this](const T& element) -> Element { return Write(to, element); });
        return written;
    }
};

template <class T>
WrittenList<T> Write(Output& to, const std::vector<T>& from)
{
    return {to, from};
}

template <class Record>
Offset<void> WriteItem(Output& to, const Record& from, Offset<void>&)
{
    return Write(to, from).o;
}

// Fast path: crowds walk, so most of a frame is positions. Records that begin at an aligned offset have the same
// layout, so they are copied, which is much faster than building each one.
template <std::same_as<UnitPositionChangedEventDataT> Record>
Offset<void> WriteItem(Output& to, const Record& from, Offset<void>& lastAlike)
{
    struct
    {
        std::int32_t toLayout;
        std::uint16_t padding, entity, x, z;
    } table;
    const auto size = to.builder.GetSize();
    const bool isAlike = from.EntityHandle.IsValid() && from.X && from.Z && size % sizeof table.toLayout == 0;
    if (!isAlike) return Write(to, from).o;
    if (lastAlike.IsNull()) return lastAlike = Write(to, from).o;
    std::memcpy(&table, to.builder.GetCurrentBufferPointer() + size - lastAlike.o, sizeof table);
    const auto written = static_cast<flatbuffers::uoffset_t>(size + sizeof table);
    table.toLayout -= static_cast<std::int32_t>(written - lastAlike.o);
    table.entity = static_cast<std::uint16_t>(EntityId(Write(to, from.EntityHandle)));
    table.x = from.X;
    table.z = from.Z;
    to.builder.PushBytes(reinterpret_cast<const std::uint8_t*>(&table), sizeof table);
    return lastAlike = written;
}

// Writes a list, unless it is empty.
template <class Record>
auto Write(Output& to, const Items<Record>& from) -> Offset<Vector<decltype(Write(to, from[0]))>>
{
    if (from.empty()) return 0;
    const std::size_t first = to.items.size();
    Offset<void> lastAlike;
    for (const Record& record : from)
    {
        const auto item = WriteItem(to, record, lastAlike);
        to.items.push_back(item);
    }
    // Writes the offsets directly, since the builder would check the capacity for each one. An offset is relative to
    // its own position; positions count from the end.
    flatbuffers::uoffset_t* ways = nullptr;
    const auto written = to.builder.CreateUninitializedVector(from.size(), &ways);
    auto here = written.o;
    for (std::size_t i = first; i < to.items.size(); i++)
    {
        here -= sizeof here;
        *ways++ = here - to.items[i].o;
    }
    to.items.resize(first);
    return written.o;
}
} // namespace frames
