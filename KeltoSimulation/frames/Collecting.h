#pragma once
// Fills a part of an update frame: if it fails, it is logged and left out, and the players get the rest.
//
//     CollectOrLeaveOut([&] { frame.UnitEvadeEventDataItems.Add() = {unit.GetEntityHandle()}; });
//
// The assigned value is evaluated before the record is added, so no record is left half filled.
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Numbers.h"

namespace sim
{
template <class Part>
void CollectOrLeaveOut(Part part, std::string_view error = "A part of the update frame is left out")
{
    try
    {
        part();
    }
    catch (...)
    {
        Logger::Exception(std::current_exception(), error, Owner::Tag10);
    }
}

// Compares numbers with those that were last sent. Returns the number to send: -1 if it hasn't changed.
class Changes
{
  public:
    int operator()(int now, int before)
    {
        _any |= now != before;
        return now == before ? -1 : now;
    }

    float operator()(float now, float before)
    {
        _any |= now != before;
        return ApproxEqual(now, before) ? -1 : now;
    }

    bool Any() const { return _any; }

  private:
    bool _any = false;
};
} // namespace sim
