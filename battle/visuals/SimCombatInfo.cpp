#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/runtime/WaveSpawnAnalysis.h"
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/GameEvents.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include <ranges>

namespace battle
{
void SimCombatInfo::Init(const std::string& levelId)
{
    _levelId = levelId;
    const auto& abGameData = The<AbGameDataService>();
    _totalEnemyCount =
        WaveSpawnAnalysis::CountEnemiesUsedInFirstCombatController(The<GameDataService>(), abGameData, levelId);
    if (const auto level = LevelUtility::GetGameplayLevelData(levelId, abGameData, true))
        InitCombatController(level->LevelCombatId());
    ClientUnitDestroyedEvent::RegisterListener<&SimCombatInfo::OnUnitDestroyed>(this);
    ClientCombatStepAdvancedEvent::RegisterListener<&SimCombatInfo::OnStepAdvanced>(this);
    ClientCombatControllerStartedEvent::RegisterListener<&SimCombatInfo::OnCombatControllerStarted>(this);
}

void SimCombatInfo::InitCombatController(const std::string& levelCombatId)
{
    _levelCombatId = levelCombatId;
    _curStepId.clear();
    _steps = The<AbGameDataService>().GetItemList<SO_LevelCombatControllerData>(levelCombatId);
}

void SimCombatInfo::RestartLevel()
{
    _killedEnemies = _leakedEnemies = 0;
    _curStepId.clear();
}

SimCombatInfo::Step SimCombatInfo::GetStep(std::string_view stepId) const
{
    for (const Step step : std::views::reverse(_steps)) // if several share an id, the last one counts
        if (step->StepId == stepId) return step;
    return nullptr;
}

std::string SimCombatInfo::GetFinalStepId() const
{
    return _steps.empty() ? std::string() : _steps.back()->StepId.Str();
}

static bool IsLocalPlayer(sim::PlayerHandle player)
{
    return The<SimViewService>().IsLocalPlayer(player);
}

// In sudden death, other waves replace those of the level.
void SimCombatInfo::OnCombatControllerStarted(const frames::CombatControllerStartedEventDataT& started)
{
    if (IsLocalPlayer(started.PlayerHandle) && started.LevelCombatId != _levelCombatId)
        InitCombatController(started.LevelCombatId);
}

bool SimCombatInfo::IsSuddenDeath() const
{
    const auto level = LevelUtility::GetGameplayLevelData(_levelId, The<AbGameDataService>(), true);
    return level && level->IsPvp() && level->SuddenDeathLevelCombatId() == _levelCombatId;
}

void SimCombatInfo::OnStepAdvanced(const frames::CombatStepAdvancedEventDataT& step)
{
    if (!IsLocalPlayer(step.PlayerHandle)) return;
    _curStepId = step.StepId;
    Logger::Info("SimCombatInfo.OnStepAdvanced", Owner::Tag10, {{"ID", step.StepId}}, ReportingMethod::LocalOnly);
}

void SimCombatInfo::OnUnitDestroyed(const frames::UnitDestroyedEventDataT& destroyed)
{
    auto& view = The<SimViewService>();
    if (!view.GetEntityViewManager().TryGetEnemyView(destroyed.DestroyedEntityHandle)) return;
    const auto tell = [&](AffectedPlayer player) {
        GameEvents::ClientPlayerEnemyDestroyed::Fire(player, frames::Convert(destroyed.DestroyType),
                                                     _killedEnemies + _leakedEnemies, _totalEnemyCount);
    };
    if (destroyed.DestroyType == frames::DestroyType::Leaked)
    {
        _leakedEnemies++;
        tell(AffectedPlayer::Local);
    }
    if (const auto* killer = view.GetEntityViewManager().TryGetHeroView(destroyed.KillerEntityHandle))
    {
        const bool isMine = view.IsLocalPlayer(killer->State().OwningPlayerHandle);
        if (isMine) _killedEnemies++;
        tell(isMine ? AffectedPlayer::Local : AffectedPlayer::Other);
    }
}
} // namespace battle
