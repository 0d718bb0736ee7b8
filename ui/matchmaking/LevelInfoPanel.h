#pragma once
// The arena's level on the arena's screen: which enemies attack, when the ranking resets, and the buttons to play.
#include "ZorvikCore/DateTime.h"
#include "engine/ui/Signal.h"
#include "toolkit/ui/Tagger.h"
#include "widgets/TooltipManager.h"
#include <optional>

class CountdownText;
class ThemedZorvikTextButton;
class ZorvikText;

namespace campaigns
{
class EnemyInfoCell;
}

namespace data
{
struct LevelDataT;
}

namespace matchmaking
{
class MatchTypeChoice;

// Fired when the panel shows the enemies of a level, or with null if the arena is closed.
struct PvPLevelInfoLoaded : Event<PvPLevelInfoLoaded, const data::LevelDataT*>
{
};

class LevelInfoView : public engine::Component
{
    REFLECTED(LevelInfoView)
  public:
    void Show(const data::LevelDataT* level, std::optional<DateTime> end); // null: the arena is closed
    engine::Signal<>& Ended() const;                                       // fires when `end` has come

    void OnDestroyed() override;

  private:
    Task<> EnterBattle();
    Task<> EnterBotBattle();

    const data::LevelDataT* _level = nullptr;
    Ref<ZorvikText> _titleText, _descriptionText;
    Ref<CountdownText> _timeLeftText;
    Ref<MatchTypeChoice> _matchSelectDropdown;
    Ref<ThemedZorvikTextButton> _battleButton, _botBattleButton;
    std::vector<Ref<campaigns::EnemyInfoCell>> _enemies;
    Ref<EnemyTooltipContainer> _enemyTooltip;
};
} // namespace matchmaking
