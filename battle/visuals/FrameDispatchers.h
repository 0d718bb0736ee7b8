#pragma once
// Effects and sounds that the simulation asks for. The views have to know the frame already.
//
//     _sounds.ProcessUpdate(frame);
//     _vfx.ProcessUpdate(frame);
#include "KeltoRules/Handles.h"
#include "SimUpdateDataTypes/records_generated.h"
#include <unordered_map>

namespace battle
{
// One for each battle.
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
