#pragma once
// Handles identify the objects of a battle: to refer to a unit, keep its handle and look the unit up each time.
//
//     HandleIds<EntityHandle> ids;                                   // one for each battle
//     EntityHandle handle = ids.Next([&](EntityHandle h) { return units.Contains(h); });
//     if (handle.IsValid()) ...
//
// A handle made without an id is unset and refers to nothing. Ids of different kinds are unrelated.
#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>

namespace sim
{
// The uses of an unset handle that are logged as mistakes.
enum class UnsetUse
{
    Allowed,
    NoId,
    NoComparison,
    Neither
};

void ReportUnsetHandle();

template <class Kind, UnsetUse use>
class Handle
{
  public:
    constexpr Handle() = default;
    constexpr explicit Handle(std::uint32_t id) : _id(id) {}

    constexpr bool IsValid() const { return _id != 0; }

    std::uint32_t GetId() const
    {
        if constexpr (use == UnsetUse::NoId || use == UnsetUse::Neither) Check();
        return _id;
    }

    friend bool operator==(Handle a, Handle b) { return a.Compared() == b.Compared(); }

    struct Hash
    {
        std::size_t operator()(Handle handle) const { return handle.Compared(); }
    };

  private:
    std::uint32_t Compared() const
    {
        if constexpr (use == UnsetUse::NoComparison || use == UnsetUse::Neither) Check();
        return _id;
    }

    void Check() const
    {
        if (!IsValid()) ReportUnsetHandle();
    }

    std::uint32_t _id = 0;
};

using EntityHandle = Handle<struct EntityKind, UnsetUse::NoId>;
using PlayerHandle = Handle<struct PlayerKind, UnsetUse::Neither>; // one side of the battle
using ProjectileHandle = Handle<struct ProjectileKind, UnsetUse::Allowed>;
using SimVfxCallHandle = Handle<struct SimVfxCallKind, UnsetUse::Allowed>;     // a started effect, to stop it later
using SkillContextHandle = Handle<struct SkillContextKind, UnsetUse::Allowed>; // one execution of a skill
using SkillHandle = Handle<struct SkillKind, UnsetUse::NoComparison>;
using TimeStreamHandle = Handle<struct TimeStreamKind, UnsetUse::Allowed>;

// The time stream that every battle has; the others have ids from 2.
inline constexpr TimeStreamHandle MAIN_SIM_HANDLE(1);

// Hands out the ids of one kind of handle in a battle; they continue when its level restarts. Frames only have 16 bits
// for an id, so ids wrap after 65,535, and skip those in use.
template <class H>
class HandleIds
{
  public:
    explicit HandleIds(std::uint16_t first = 1) : _first(first), _next(first) {}

    template <class IsInUse>
    H Next(IsInUse isInUse)
    {
        for (int tries = 0; tries <= UINT16_MAX; tries++)
        {
            const H handle(_next);
            _next = _next == UINT16_MAX ? _first : _next + 1;
            if (!isInUse(handle)) return handle;
        }
        throw std::length_error("All handles are in use");
    }

  private:
    std::uint16_t _first;
    std::uint16_t _next;
};
} // namespace sim

template <class Kind, sim::UnsetUse use>
struct std::hash<sim::Handle<Kind, use>> : sim::Handle<Kind, use>::Hash
{
};
