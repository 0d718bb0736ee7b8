#pragma once
// Tells the screen the elements of the coming waves, each time that a wave begins. A wave has that of its first enemy.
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

    std::map<int, data::ElementSystemTypes> _elements; // by step
};
} // namespace battle
