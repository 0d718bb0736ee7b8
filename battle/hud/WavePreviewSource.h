#pragma once
// Whenever a wave begins, tells the screen the elements of the coming waves. A wave has the element of its first enemy.
#include "KeltoGameDataTypes/Enums.h"
#include "battle/client/ClientSimEvents.h"
#include "engine/scene/Component.h"
#include <map>

namespace battle
{
class WavePreviewSource : public engine::Component
{
    REFLECTED(WavePreviewSource)
  public:
    void OnCreated() override;

  private:
    void Init();
    void ReadWaves(const std::string& levelCombatId);
    void OnCombatControllerStarted(const frames::CombatControllerStartedEventDataT& data);
    void OnCombatStep(const frames::CombatStepAdvancedEventDataT& data);

    std::map<int, data::ElementSystemTypes> _elements; // element of each wave, by the number of its step
};
} // namespace battle
