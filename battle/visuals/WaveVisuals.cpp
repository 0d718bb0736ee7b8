#include "battle/visuals/WaveVisuals.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/maps_generated.h"
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "KeltoRules/PathMath.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/GameEvents.h"
#include "battle/client/GameState.h"
#include "battle/visuals/CombatFloatyService.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/VfxService.h"
#include "engine/assets/Template.h"
#include "engine/motion/Animator.h"
#include "engine/motion/ClipPlayer.h"
#include "services/GameDefs.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ResourceCache.h"

namespace battle
{
using data::EnemyWaveDataT;

static const sim::Path* FindPath(data::PathEnum id)
{
    const LevelMapView* map = The<SimViewService>().GetMapView();
    return map ? map->TryGetPathById(id) : nullptr;
}

static const data::EnemyDataT* FindEnemy(std::string_view id)
{
    return !id.empty() ? Row<SO_EnemyData>(id) : nullptr;
}

static std::vector<const EnemyWaveDataT*> WavesOf(const data::LevelCombatControllerDataT* step)
{
    if (!step || step->WaveData.Str().empty()) return {};
    return The<AbGameDataService>().GetItemList<SO_EnemyWaveData>(step->WaveData.Str(), false);
}

CombatWaveVisualsService::CombatWaveVisualsService()
{
    using This = CombatWaveVisualsService;
    ClientLevelStartEvent::RegisterListener<&This::OnCombatBegin>(this);
    ClientCombatStepAdvancedEvent::RegisterListener<&This::OnNextCombatStep>(this);
    SimTimeDeltaEvent::RegisterListener<&This::OnSimAdvanced>(this);
    ClientPlayerDamageEvent::RegisterListener<&This::OnClientPlayerDamaged>(this);
}

data::ElementSystemTypes CombatWaveVisualsService::GetElementFromSpawnId(const std::string& enemyId)
{
    const data::EnemyDataT* enemy = FindEnemy(enemyId);
    return enemy ? enemy->Element : data::ElementSystemTypes::None;
}

// Shows the paths of the first enemies before the waves begin.
void CombatWaveVisualsService::OnCombatBegin(const frames::LevelStartEventDataT&)
{
    _pathVisualScheduler.Reset();
    _overlayScheduler.Reset();
    _visualEventScheduler.Reset();
    _spawnedWaves.clear();

    const auto waves = WavesOf(The<SimViewService>().GetCombatStats().GetFirstStep());
    const auto earliest = std::ranges::min_element(waves, {}, [](const auto* wave) { return wave->SpawnTime; });
    for (const EnemyWaveDataT* wave : waves)
        if (wave->EnemyWaveDataId == (*earliest)->EnemyWaveDataId && wave->UseCountdownVisuals)
            SchedulePath(*wave, true);
}

void CombatWaveVisualsService::OnNextCombatStep(const frames::CombatStepAdvancedEventDataT& step)
{
    const auto& battle = The<SimViewService>();
    if (!battle.IsLocalPlayer(step.PlayerHandle)) return;
    _spawnedWaves.clear();
    for (const EnemyWaveDataT* wave : WavesOf(battle.GetCombatStats().GetStep(step.StepId)))
    {
        if (!wave->IgnoreWavePreview) SchedulePath(*wave, false);
        if (const std::string& overlay = wave->Overlay.Str(); !overlay.empty())
            _overlayScheduler.Schedule({.nextTime = wave->SpawnTime,
                                        .key = overlay,
                                        .fire = {this, [this, overlay](int) { ShowOverlay(overlay).Forget(); }}});
        if (const std::string& moment = wave->VisualEvent.Str(); !moment.empty())
            _visualEventScheduler.Schedule({.nextTime = wave->SpawnTime, .key = moment, .fire = [moment](int) {
                                                GameEvents::StringVisualEvent::Fire(moment);
                                            }});
    }
}

// Schedules a series of pulses, once for each path and wave.
void CombatWaveVisualsService::SchedulePath(const EnemyWaveDataT& wave, bool isInitial)
{
    if (wave.UnitSpawned.Str().empty()) return;
    const sim::Path* path = FindPath(wave.SpawnPath);
    if (!path)
    {
        Logger::Error("Can't find path", Owner::Tag10, {{"path", data::EnumNamePathEnum(wave.SpawnPath)}});
        return;
    }
    const auto restriction = path->Data->PvpPlayerRestrictionType;
    const PlayerView* player = The<SimViewService>().GetLocalPlayerView();
    if (restriction != data::PvpPlayerRestrictionTypes::NONE && player && player->PvpPlayerRestriction() != restriction)
        return;
    if (!_spawnedWaves.insert({wave.EnemyWaveDataId.Str(), wave.SpawnPath}).second) return;

    const SO_GameDefs& defs = SO_GameDefs::Current();
    const data::EnemyDataT* enemy = FindEnemy(wave.UnitSpawned.Str());
    const bool isAir = sim::Path::IsFlying(path->Id);
    const float arrival = isInitial ? defs.LEVEL_START_PATH_VISUAL_TIME : wave.SpawnTime;
    const bool standsFirst = enemy && enemy->DeployDuration > 0;
    const GameEvents::PathVisual visual{
        .path = path, .element = enemy ? enemy->Element : data::ElementSystemTypes::None, .useSimTime = true};
    _pathVisualScheduler.Schedule(
        {.nextTime =
             standsFirst ? arrival + enemy->DeployDuration : std::max(0.0f, arrival - defs.PATH_VISUAL_FORECAST_TIME),
         .interval = isAir ? defs.AIR_PATH_VISUAL_PULSE_INTERVAL : defs.PATH_VISUAL_PULSE_INTERVAL,
         .maxCount = isAir ? defs.AIR_PATH_VISUAL_PULSE_COUNT : defs.PATH_VISUAL_PULSE_COUNT,
         .key = wave.EnemyWaveDataId.Str() + std::to_string(static_cast<int>(wave.SpawnPath)),
         .fire = [visual = visual, isAir](int before) mutable {
             visual.invertOrbit = isAir && before % 2 == 1;
             GameEvents::ShowEnemyPathVisual::Fire(visual);
         }});
}

void CombatWaveVisualsService::OnSimAdvanced(float seconds)
{
    _pathVisualScheduler.AdvanceTime(seconds);
    _overlayScheduler.AdvanceTime(seconds);
    _visualEventScheduler.AdvanceTime(seconds);
}

// --- texts over the screen

// A text over the screen. It is destroyed when the flow that shows it ends.
struct OverlayInstance
{
    Ref<engine::SceneObject> object;

    explicit OverlayInstance(engine::SceneObject* instance) : object(instance)
    {
        GameEvents::ArcadeTextInstantiatedEvent::Fire(*instance);
    }

    OverlayInstance(const OverlayInstance&) = delete;

    ~OverlayInstance()
    {
        if (!object) return;
        GameEvents::ArcadeTextWillBeDestroyedEvent::Fire(*object.Get());
        engine::Destroy(object.Get());
    }
};

static float LengthOfMovement(const engine::SceneObject& object)
{
    float length = 0;
    if (const auto* animator = object.Get<engine::Animator>(); animator && animator->Controller())
        for (const auto& clip : animator->Controller()->Clips()) length += clip->Length();
    if (const auto* player = object.Get<engine::ClipPlayer>())
        for (const auto& clip : player->Clips())
            if (clip) length += clip->Length();
    return length;
}

Task<> CombatWaveVisualsService::ShowOverlay(std::string address)
{
    constexpr const char* group = "screen_overlays";
    const auto loaded = co_await The<ResourceCache>().LoadAssetToGroup<engine::Template>(address, group);
    if (!loaded)
    {
        Logger::Error("An overlay failed to load", Owner::Tag10, {{"address", address}});
        co_return;
    }
    {
        const OverlayInstance instance(engine::Copy(*loaded->Root()));
        instance.object->SetActive(true);
        co_await GameDelay(LengthOfMovement(*loaded->Root()));
    }
    The<ResourceCache>().RemoveAssetFromGroup(address, group);
}

// --- matches

void CombatWaveVisualsService::OnClientPlayerDamaged(const frames::PlayerDamageEventDataT& damage)
{
    const auto& game = The<IGame>();
    const auto& view = The<SimViewService>();
    if (!game.IsPvp() || view.IsCatchingUp() || view.IsLocalPlayer(damage.PlayerHandle)) return;
    const sim::Path* path = FindPath(frames::Convert(damage.PathEnum));
    if (path)
        The<CombatFloatyService>().Request(FloatyStyle::Battle,
                                           Translate("floaty_cp_reward", game.GetGameplayLevelData()->CpRewardOnLeak()),
                                           Fixed(path->Points.back() + Vec3{0, 0.5f, 0}), {.size = 30, .lifetime = 7});
}

static constexpr float killSentLifetime = 10;

CombatPvpVisualsService::CombatPvpVisualsService()
{
    ClientEnemySpawnEvent::RegisterListener<&CombatPvpVisualsService::OnEnemySpawned>(this);
    ClientUnitDestroyedEvent::RegisterListener<&CombatPvpVisualsService::OnUnitDestroyed>(this);
}

void CombatPvpVisualsService::OnEnemySpawned(const frames::EnemySpawnInitDataT& spawned)
{
    const bool isSeen = spawned.IsKillSent && !The<SimViewService>().IsCatchingUp();
    const sim::Path* path = isSeen ? FindPath(frames::Convert(spawned.PathId)) : nullptr;
    if (path)
        The<VfxService>().Spawn("vfx_killSent_reSpawn",
                                Fixed(path->Points.front() + sim::PathMath::GetStartDirection(path->Points) * 0.5f),
                                {.lifetime = killSentLifetime});
}

// An enemy killed by a hero goes over to the opponent, unless it came from there.
void CombatPvpVisualsService::OnUnitDestroyed(const frames::UnitDestroyedEventDataT& death)
{
    auto& view = The<SimViewService>();
    if (death.DestroyType != frames::DestroyType::KilledInCombat || view.IsCatchingUp()) return;
    const EntityViewManager& views = view.GetEntityViewManager();
    const EnemyGameplayView* enemy = views.TryGetEnemyView(death.DestroyedEntityHandle);
    if (!enemy || !FindPath(enemy->State().PathId) || !views.TryGetHeroView(death.KillerEntityHandle)) return;
    constexpr int firstReceiving = 100;
    if (std::abs(static_cast<int>(enemy->State().PathId)) >= firstReceiving) return;
    The<VfxService>().Spawn("vfx_killSent_death", Fixed(enemy->GetPosition()), {.lifetime = killSentLifetime});
}
} // namespace battle
