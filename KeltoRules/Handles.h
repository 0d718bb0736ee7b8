#pragma once
// Handles name what a battle consists of: whoever refers to a unit keeps its handle and asks for the unit each time.
//
//     HandleIds<EntityHandle> ids;                                   // one for each battle
//     EntityHandle handle = ids.Next([&](EntityHandle h) { return units.Contains(h); });
//     if (handle.IsValid()) ...
//
// A handle made without an id is unset and names nothing. Ids of different kinds have nothing to do with each other.
#include <cstddef>
#include <cstdint>
#include <functional>
#include <stdexcept>

namespace sim
{
// Which uses of an unset handle are mistakes, and logged.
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

// The ids of one kind in one battle, which also go on when its level restarts. Frames carry 16 bits, so after 65,535
// they begin again and leave out those in use.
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
