#pragma once
// These classes play the effects and sounds that the simulation requests. Update the views from the frame first.
//
//     _sounds.ProcessUpdate(frame);
//     _vfx.ProcessUpdate(frame);
#include "KeltoRules/Handles.h"
#include "SimUpdateDataTypes/records_generated.h"
#include <unordered_map>

namespace battle
{
// Made for each battle.
class SimToClientVfxDispatcher
{
  public:
    void ProcessUpdate(const frames::SimUpdateFrameT& frame);

  private:
    void SpawnVfx(const frames::VfxStartDataT& data);

    std::unordered_map<sim::SimVfxCallHandle, std::uint32_t> _simToClientMap;
};

class SimToClientSoundDispatcher
{
  public:
    void ProcessUpdate(const frames::SimUpdateFrameT& frame);
};
} // namespace battle
