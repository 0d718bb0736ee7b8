#pragma once
// Interpolates between two frames of the simulation, as often as the screen needs: units move and turn, projectiles
// fly, bars fill, and time passes smoothly. Everything else is as in the earlier frame.
//
//     interpolator.Init(first, second);
//     interpolator.PopulateLerpFrame(0.5f, shown);             // halfway
//     interpolator.AdvanceUpdateData(third);                   // from the second to the third
//
// The events of a frame are only in the first state that is made from it.
#include "battle/client/UpdateState.h"

namespace battle
{
class SimUpdateInterpolator
{
  public:
    void SetView(MapOfPlayer view) { _view = std::move(view); }

    bool Init(const frames::SimUpdateFrameT& frame1,
              const frames::SimUpdateFrameT& frame2); // must be the simulation's frames 1 and 2
    bool Initialized() const { return _initialized; }
    void Reset();

    void AdvanceUpdateData(const frames::SimUpdateFrameT& newUpdate);

    void PopulateLerpFrame(float share, UpdateState& result);
    void PopulateFromTargetFrame(UpdateState& result) const; // for a battle's last frame, which is shown as it is

  private:
    bool CheckInitialized() const;

    MapOfPlayer _view;
    UpdateState _base, _target;
    std::uint32_t _nextExpectedFrameNumber = 1;
    std::uint32_t _mostRecentFrameUsedAsBase = 0; // the last frame whose events were handed out
    bool _initialized = false;
};
} // namespace battle
