#pragma once
// Introduces an enemy that appears for the first time, or a rune: the panel slides in, and out again after a few
// seconds. Its template binds the properties.
#include "battle/client/ClientSimEvents.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/TileObjectViews.h"
#include "toolkit/ui/ViewModel.h"

namespace battle
{
enum class GameState : std::int32_t;

class IncomingEnemyTooltip : public ViewModel, public engine::IFrameStep
{
    REFLECTED(IncomingEnemyTooltip)
  public:
    // With `fixedDuration`, neither Timeout nor another call for the same enemy changes how long the panel is shown.
    void TryShowEnemyInfo(const EnemyGameplayView& enemy, bool fixedDuration);
    void TryShowRuneInfo(const RuneView& rune);
    void Timeout(); // hides the panel, unless its duration is fixed

    void OnCreated() override;
    void OnFrame() override;

    PROPERTY(std::string, Avatar)
    PROPERTY(std::string, ElementIcon)
    PROPERTY(std::string, BuffIcon)
    PROPERTY(bool, HasElement)
    PROPERTY(bool, HasBuff)
    PROPERTY(std::string, Title)
    PROPERTY(std::string, Description)
    PROPERTY(std::string, CounterTip)
    PROPERTY(bool, HasCounterTip)

  private:
    void Show(const IEntityView& view, std::string shown, bool fixedDuration);
    void Play(const char* state); // "in" or "out"

    std::string _shown; // kind and id of the enemy or rune on the panel; empty if the panel is hidden
    double _shownSince = 0;
    bool _fixedDuration = false;
};

// Shows the element of the current wave, or of a later one.
class WaveAttributePreview : public ViewModel
{
    REFLECTED(WaveAttributePreview)
  public:
    void OnCreated() override;

    PROPERTY(bool, IsShown)
    PROPERTY(std::string, ElementIcon)
    PROPERTY(std::string, Label)
    PROPERTY(std::string, WaveNumber)

  private:
    void OnAttributes(const std::vector<data::ElementSystemTypes>& elements);
    void OnNumber(int wave);
    void OnLevelRestarted(const frames::LevelRestartEventDataT&);
    void OnStateChanged(GameState old, GameState now);
    void Show(bool isShown);

    int _index = 0; // which wave: 0 is the current one
    std::vector<data::ElementSystemTypes> _attributes;
};
} // namespace battle
