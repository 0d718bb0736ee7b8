#include "battle/hud/WavePreviewSource.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/runtime/WaveSpawnAnalysis.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "ZorvikCore/StandardParser.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/RunningBattle.h"

namespace battle
{
using namespace GameEvents;

REFLECT(WavePreviewSource, engine::Component)

void WavePreviewSource::OnCreated()
{
    OnLevelScreenBegin::RegisterListener<&WavePreviewSource::Init>(this);
    ClientCombatControllerStartedEvent::RegisterListener<&WavePreviewSource::OnCombatControllerStarted>(this);
    ClientCombatStepAdvancedEvent::RegisterListener<&WavePreviewSource::OnCombatStep>(this);
}

void WavePreviewSource::Init()
{
    if (const GameplayLevelData* level = Battle::Level()) ReadWaves(level->LevelCombatId());
}

void WavePreviewSource::OnCombatControllerStarted(const frames::CombatControllerStartedEventDataT& data)
{
    if (Battle::IsLocalPlayer(data.PlayerHandle)) ReadWaves(data.LevelCombatId);
}

static int ToNumber(const std::string& stepId)
{
    int number = 0;
    StandardParser::ParseInt(stepId, number);
    return number;
}

void WavePreviewSource::ReadWaves(const std::string& levelCombatId)
{
    _elements.clear();
    const data::LevelDataT* level = Battle::Game().GetLevelData();
    if (!level) return;
    const auto enemies = WaveSpawnAnalysis::GetEnemiesUsedInCombatController(
        The<GameDataService>(), The<AbGameDataService>(), level->Id, levelCombatId, {});
    for (const auto& [stepId, rows] : enemies.wavesByStepId)
        for (const data::EnemyWaveDataT* row : rows)
            if (const auto* enemy = Row<SO_EnemyData>(row->UnitSpawned))
            {
                _elements.emplace(ToNumber(stepId), enemy->Element); // does nothing if the step already has an element
                break;
            }
}

void WavePreviewSource::OnCombatStep(const frames::CombatStepAdvancedEventDataT& data)
{
    if (!Battle::IsLocalPlayer(data.PlayerHandle)) return;
    const auto now = _elements.lower_bound(ToNumber(data.StepId));
    std::vector<data::ElementSystemTypes> coming;
    for (auto wave = now; wave != _elements.end(); ++wave) coming.push_back(wave->second);
    EnemyWavePreviewAttribute::Fire(coming);
    EnemyWavePreviewNumber::Fire(static_cast<int>(_elements.size() - coming.size()) + 1);
}
} // namespace battle
