#pragma once
// The arena's level on the arena's screen: which enemies attack, how long the event lasts, and the ways in.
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

// The panel shows the enemies of this level; of none while the arena is closed.
struct PvPLevelInfoLoaded : Event<PvPLevelInfoLoaded, const data::LevelDataT*>
{
};

class LevelInfoView : public engine::Component
{
    REFLECTED(LevelInfoView)
  public:
    void Show(const data::LevelDataT* level, std::optional<DateTime> end); // without a level the arena is closed
    engine::Signal<>& Ended() const;                                       // fires when the end has come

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
