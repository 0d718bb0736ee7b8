#include "ui/matchmaking/LevelInfoPanel.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "ZorvikCore/TimeService.h"
#include "services/campaigns/Level.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "ui/campaigns/EnemyInfoCell.h"
#include "ui/matchmaking/MatchTypeChoice.h"
#include "ui/matchmaking/PvpEvent.h"
#include "ui/matchmaking/PvpTeamSelect.h"
#include "widgets/CountdownText.h"

namespace matchmaking
{
REFLECT(LevelInfoView, engine::Component, Field(_titleText), Field(_descriptionText), Field(_timeLeftText),
        Field(_matchSelectDropdown), Field(_battleButton), Field(_botBattleButton), Field(_enemies),
        Field(_enemyTooltip), Method(EnterBattle), Method(EnterBotBattle))

void LevelInfoView::OnDestroyed()
{
    if (_enemyTooltip) Destroy(_enemyTooltip->Host()); // the tooltip may lie above all screens, outside the panel
}

void LevelInfoView::Show(const data::LevelDataT* level, std::optional<DateTime> end)
{
    _level = level;
    _titleText->SetText(level ? Level::GetLevelTitle(*level) : "");
    _descriptionText->SetText(level ? Level::GetLevelDescription(*level) : Translate("arena_closed"));
    const bool isAhead = end && *end > TimeService::UTCNow(); // false also while the next end isn't known yet
    SetShown(_timeLeftText, isAhead);
    if (isAhead) _timeLeftText->SetEndTime(*end);
    _matchSelectDropdown->Host()->SetActive(PvpUiUtility::CanPickMatchType()); // may have been unlocked by now
    _battleButton->SetInteractable(level);
    _botBattleButton->SetInteractable(level);
    const auto enemies = level ? campaigns::EnemiesOf(*level) : std::vector<LevelUtility::EnemySpawnData>();
    for (std::size_t i = 0; i < _enemies.size(); i++)
        _enemies[i]->InitWithEnemyData(i < enemies.size() ? &enemies[i] : nullptr, _enemyTooltip.Get());
    PvPLevelInfoLoaded::Fire(level);
}

engine::Signal<>& LevelInfoView::Ended() const
{
    return _timeLeftText->ended;
}

Task<> LevelInfoView::EnterBattle()
{
    return _level ? PvpTeamSelect::Show(_level->Id, _matchSelectDropdown->Value()) : DoneTask();
}

Task<> LevelInfoView::EnterBotBattle()
{
    return _level ? PvpTeamSelect::Show(_level->Id, true, false) : DoneTask();
}
} // namespace matchmaking
