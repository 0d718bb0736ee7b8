#include "battle/visuals/EntityViewManager.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "SimUpdateDataTypes/EnumConversion.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameState.h"
#include "battle/client/Positions.h"
#include "battle/client/TickManager.h"
#include "battle/client/TimeStreams.h"
#include "battle/client/UpdateState.h"
#include "battle/visuals/GameplayEntityViewFactory.h"
#include "battle/visuals/SimViewService.h"
#include "engine/scene/Engine.h"
#include <unordered_map>

namespace battle
{
template <class View>
using ViewsByHandle = std::unordered_map<sim::EntityHandle, Ref<View>>;

struct EntityViewManager::Views
{
    ViewsByHandle<EnemyGameplayView> enemies;
    ViewsByHandle<HeroGameplayView> heroes; // only those in play
    ViewsByHandle<GadgetView> gadgets;
    ViewsByHandle<RuneView> runes;
    std::vector<Ref<PlayerView>> players; // with all their heroes, in play or not
    std::unordered_map<sim::EntityHandle, Vec3> lastPositions;

    PlayerView* PlayerOf(sim::PlayerHandle handle) const
    {
        for (const auto& player : players)
            if (player && player->Handle() == handle) return player.Get();
        return nullptr;
    }
};

template <class View>
static View* Find(const ViewsByHandle<View>& views, sim::EntityHandle handle)
{
    if (!handle.IsValid()) return nullptr;
    const auto found = views.find(handle);
    return found == views.end() ? nullptr : found->second.Get();
}

EntityViewManager::EntityViewManager() : _views(std::make_unique<Views>())
{
    using This = EntityViewManager;
    engine::FrameEvent::RegisterListener<&This::OnFrame>(this);
    OnGameTick::RegisterListener<&This::OnTick>(this);
    TimeStreamAdvancedEvent::RegisterListener<&This::OnTimeStreams>(this);
    ClientLevelRestartEvent::RegisterListener<&This::OnRestart>(this);
    ClientSimEndEvent::RegisterListener<&This::OnSimEnd>(this);
    ClientUnitDestroyedEvent::RegisterListener<&This::OnUnitDestroyed>(this);
    ClientUnitInvisChangedEvent::RegisterListener<&This::OnInvisChanged>(this);
    ClientActionPrepEvent::RegisterListener<&This::OnActionPrep>(this);
    ClientActionBufferedEvent::RegisterListener<&This::OnActionBuffered>(this);
    ClientActionWindupEvent::RegisterListener<&This::OnActionWindup>(this);
    ClientActionInterruptedEvent::RegisterListener<&This::OnActionInterrupted>(this);
}

EntityViewManager::~EntityViewManager() = default;

HeroGameplayView* EntityViewManager::TryGetHeroView(sim::EntityHandle handle) const
{
    return Find(_views->heroes, handle);
}

EnemyGameplayView* EntityViewManager::TryGetEnemyView(sim::EntityHandle handle) const
{
    return Find(_views->enemies, handle);
}

GadgetView* EntityViewManager::TryGetGadgetView(sim::EntityHandle handle) const
{
    return Find(_views->gadgets, handle);
}

RuneView* EntityViewManager::TryGetRuneView(sim::EntityHandle handle) const
{
    return Find(_views->runes, handle);
}

IEntityView* EntityViewManager::TryGetEntityView(sim::EntityHandle handle) const
{
    if (auto* enemy = TryGetEnemyView(handle)) return enemy;
    if (auto* hero = TryGetHeroView(handle)) return hero;
    if (auto* gadget = TryGetGadgetView(handle)) return gadget;
    return TryGetRuneView(handle);
}

const TransformMarker* EntityViewManager::TryGetEntityViewBone(sim::EntityHandle handle,
                                                               data::EntityMarkers marker) const
{
    const IEntityView* view = TryGetEntityView(handle);
    return view ? &view->GetTransformMarker(marker) : nullptr;
}

std::optional<Vec3> EntityViewManager::TryGetEntityLastPos(sim::EntityHandle handle) const
{
    if (!handle.IsValid()) return {};
    if (const IEntityView* view = TryGetEntityView(handle)) return view->GetPosition();
    const auto found = _views->lastPositions.find(handle);
    return found == _views->lastPositions.end() ? std::nullopt : std::optional(found->second);
}

void EntityViewManager::SetupHeroViews(PlayerView& player)
{
    _views->players.push_back(&player);
}

// --- updates from frames

static void LogFailure(std::string_view message, LogFields fields = {})
{
    Logger::Exception(std::current_exception(), message, Owner::Tag10, fields);
}

void EntityViewManager::AddEnemy(const frames::EnemySpawnInitDataT& spawned)
{
    if (TryGetEnemyView(spawned.EntityHandle))
    {
        Logger::Console("Spawn data sent for unit view, even though one exists already");
        return;
    }
    const auto* enemy = Row<SO_EnemyData>(spawned.UnitId);
    if (!enemy) throw std::out_of_range("there is no such enemy");
    if (EnemyGameplayView* view = The<GameplayEntityViewFactory>().CreateEnemyView(spawned, *enemy))
        _views->enemies[spawned.EntityHandle] = view;
}

void EntityViewManager::AddHero(const frames::HeroSpawnInitDataT& spawned)
{
    const PlayerView* player = _views->PlayerOf(spawned.PlayerHandle);
    HeroGameplayView* view = player ? player->GetHeroView(spawned.HeroUniqueId) : nullptr;
    if (!view) throw std::out_of_range("nobody has such a hero");
    view->SetHeroInPlay({spawned.EntityHandle,
                         spawned.TimeHandle,
                         {spawned.TileXCoord, spawned.TileYCoord},
                         frames::Convert(spawned.SpawnFacing)});
    _views->heroes[spawned.EntityHandle] = view;
}

// Puts the view of a rune or gadget into play. The view exists already, as these are on the map from the beginning.
template <class View, class Spawned>
static void PutIntoPlay(ViewsByHandle<View>& views, View* view, const Spawned& spawned, std::string_view kind,
                        void (View::*setInPlay)(sim::EntityHandle, sim::TimeStreamHandle))
{
    if (!view)
        Logger::Console("Cannot set " + std::string(kind) + " in play - does not exist on tile");
    else if (Find(views, spawned.EntityHandle))
        Logger::Console("Spawn data sent for " + std::string(kind) + " view, even though one exists already");
    else
    {
        (view->*setInPlay)(spawned.EntityHandle, spawned.TimeHandle);
        views[spawned.EntityHandle] = view;
    }
}

void EntityViewManager::AddSpawned(const frames::SimUpdateFrameT& frame)
{
    for (const auto& spawned : frame.EnemySpawnInitDataItems) try
        {
            AddEnemy(spawned);
        }
        catch (const std::exception&)
        {
            LogFailure("Error in EntityViewManager.CheckForSpawnedEnemies", {{"enemy_id", spawned.UnitId}});
        }
    for (const auto& spawned : frame.HeroSpawnInitDataItems) AddHero(spawned);
    const LevelMapView* map = The<SimViewService>().GetMapView();
    if (!map) return;
    for (const auto& spawned : frame.GadgetSpawnInitDataItems)
        PutIntoPlay(_views->gadgets, map->GetGadgetOnTile({spawned.TileXCoord, spawned.TileYCoord}), spawned, "gadget",
                    &GadgetView::SetNewGadgetInPlay);
    for (const auto& spawned : frame.RuneSpawnInitDataItems)
        PutIntoPlay(_views->runes, map->GetRuneOnTile({spawned.TileXCoord, spawned.TileYCoord}), spawned, "rune",
                    &RuneView::SetNewRuneInPlay);
}

void EntityViewManager::RemoveMissingUnits(const frames::SimUpdateFrameT& frame)
{
    auto& factory = The<GameplayEntityViewFactory>();
    for (const auto& left : frame.UnitLeftPlayEventDataItems)
    {
        if (HeroGameplayView* hero = TryGetHeroView(left.EntityHandle))
        {
            _views->lastPositions[left.EntityHandle] = hero->GetPosition();
            hero->RemoveHeroFromPlay();
            _views->heroes.erase(left.EntityHandle);
        }
        if (EnemyGameplayView* enemy = TryGetEnemyView(left.EntityHandle))
        {
            _views->lastPositions[left.EntityHandle] = enemy->GetPosition();
            factory.ReturnView(*enemy);
            _views->enemies.erase(left.EntityHandle);
        }
    }
}

void EntityViewManager::UpdateHeroes(const UpdateState& update)
{
    for (const auto& state : update.DeployedHeroState)
        if (HeroGameplayView* hero = TryGetHeroView(state.EntityHandle))
            hero->UpdateInPlayHero(state);
        else
            Logger::Error("Received deployed hero frame update for hero that isn't being tracked.", Owner::Tag10);

    for (const auto& changed : update.BaseFrame.ActionSlotChangedBindingEventDataItems)
        if (HeroGameplayView* hero = TryGetHeroView(changed.AffectedEntity))
            hero->NotifyActionBindingChanged(frames::Convert(changed.AffectedSlot), changed.NewActionDataId);

    if (_views->players.empty() || !_views->players.front()) return;
    const PlayerView& localPlayer = *_views->players.front().Get();
    for (const auto& state : update.UndeployedHeroState)
        if (HeroGameplayView* hero = localPlayer.GetHeroView(state.HeroUniqueId))
        {
            if (!hero->IsInPlay()) hero->UpdateOutOfPlayHero(state);
        }
        else if (!update.BaseFrame.UndeployedHeroStateChangedEventDataItems.empty()) // not logged in every frame
            Logger::Error("ProcessUndeployedHeroFrameData HeroViewNotFound.", Owner::Tag10,
                          {{"heroUniqueId", state.HeroUniqueId.ToText()}});
}

void EntityViewManager::ProcessUpdate(const UpdateState& update)
try
{
    const frames::SimUpdateFrameT& frame = update.BaseFrame;
    AddSpawned(frame);
    RemoveMissingUnits(frame);
    for (const auto& state : update.EnemyStateData)
        if (EnemyGameplayView* enemy = TryGetEnemyView(state.EntityHandle)) enemy->UpdateInPlayUnit(state.State);
    UpdateHeroes(update);
    for (const auto& state : frame.GadgetFrameStateItems)
        if (GadgetView* gadget = TryGetGadgetView(state.EntityHandle))
            gadget->UpdateGadget(frames::Convert(state.GadgetActionState), state.CooldownPercent);
    for (const auto& changed : frame.HeroRuntimeModificationDataItems)
        if (const PlayerView* player = _views->PlayerOf(changed.PlayerHandle))
            if (HeroGameplayView* hero = player->GetHeroView(changed.HeroUniqueId))
                hero->UpdateProg(changed.Level, changed.Asc, changed.Evo, changed.Skill);
}
catch (const std::exception&)
{
    LogFailure("Error in EntityViewManager.ProcessUpdate");
}

// --- notifying the views

// Calls `call` with the heroes of all teams, in play or not, and with the enemies.
template <class F>
void EntityViewManager::EachUnit(F&& call) const
{
    for (const auto& player : _views->players)
        if (player)
            for (const HeroUniqueId& id : player->GetHeroUniqueIds())
                if (HeroGameplayView* hero = player->GetHeroView(id)) call(*hero);
    for (const auto& [handle, enemy] : _views->enemies)
        if (enemy) call(*enemy.Get());
}

UnitGameplayView* EntityViewManager::FindUnit(sim::EntityHandle handle) const
{
    if (auto* enemy = TryGetEnemyView(handle)) return enemy;
    return TryGetHeroView(handle);
}

// Animates units in game time while the simulation doesn't move them: a hero being placed, and all units once the
// battle is over.
void EntityViewManager::OnFrame()
{
    const auto& game = The<IGame>();
    const auto seconds = static_cast<float>(MainLoop::FrameTime());
    if (_hasSimEnded || game.InGameEndedState())
        EachUnit([&](UnitGameplayView& unit) {
            unit.Animate(seconds);
            if (_hasSimEnded) unit.UpdateLook(seconds);
        });
    else if (HeroGameplayView* placed = game.SelectedPlayerEntity())
        placed->Animate(seconds);
}

void EntityViewManager::OnTimeStreams(const DeltaTimeContainer& times)
{
    const auto& game = The<IGame>();
    const HeroGameplayView* placed = game.SelectedPlayerEntity();
    if (_hasSimEnded || game.InGameEndedState()) return;
    EachUnit([&](UnitGameplayView& unit) {
        if (unit.IsInPlay() && &unit != placed) unit.Animate(times.GetDeltaTime(unit.TimestreamHandle()));
    });
}

void EntityViewManager::OnTick(float seconds)
{
    EachUnit([&](UnitGameplayView& unit) {
        if (!unit.IsInPlay()) return;
        if (!_hasSimEnded) unit.UpdateLook(seconds);
        unit.OnTick(seconds);
    });
}

void EntityViewManager::OnRestart(const frames::LevelRestartEventDataT&)
{
    _hasSimEnded = false;
    EachUnit([](UnitGameplayView& unit) { unit.OnRestart(); });
}

void EntityViewManager::OnSimEnd(const frames::SimEndEventDataT&)
{
    _hasSimEnded = true;
    EachUnit([](UnitGameplayView& unit) { unit.OnSimEnd(); });
}

void EntityViewManager::OnUnitDestroyed(const frames::UnitDestroyedEventDataT& death)
{
    if (auto* unit = FindUnit(death.DestroyedEntityHandle)) unit->OnUnitDeath(death);
}

void EntityViewManager::OnInvisChanged(const frames::UnitInvisChangedEventDataT& change)
{
    if (auto* unit = FindUnit(change.SourceEntityHandle)) unit->OnInvisChanged(change.IsInvis);
}

void EntityViewManager::OnActionPrep(const frames::ActionPrepEventDataT& action)
{
    if (auto* hero = TryGetHeroView(action.SourceEntityHandle))
        hero->OnActionPrep(frames::Convert(action.ActionSlotId));
}

void EntityViewManager::OnActionBuffered(const frames::ActionBufferedEventDataT& action)
{
    if (auto* hero = TryGetHeroView(action.SourceEntityHandle))
        hero->OnActionBuffered(frames::Convert(action.ActionSlotId));
}

void EntityViewManager::OnActionWindup(const frames::ActionWindupEventDataT& action)
{
    if (auto* hero = TryGetHeroView(action.SourceEntityHandle))
        hero->OnActionWindup(frames::Convert(action.ActionSlotId));
}

void EntityViewManager::OnActionInterrupted(const frames::ActionInterruptedEventDataT& action)
{
    if (auto* hero = TryGetHeroView(action.SourceEntityHandle))
        hero->OnActionInterrupted(frames::Convert(action.ActionSlotId));
}

// --- the end

void EntityViewManager::RestartLevel()
{
    for (const auto& [handle, hero] : _views->heroes)
        if (hero) hero->RemoveHeroFromPlay();
    auto& factory = The<GameplayEntityViewFactory>();
    for (const auto& [handle, enemy] : _views->enemies)
        if (enemy) factory.ReturnView(*enemy.Get());
    _views->heroes.clear();
    _views->enemies.clear();
    _views->lastPositions.clear();
}

void EntityViewManager::Dispose()
{
    const auto disposeAll = [](const auto& views) {
        for (const auto& [handle, view] : views)
            if (view) view->Dispose();
    };
    for (const auto& player : _views->players)
        if (player)
            for (HeroGameplayView* hero : player->GetViewList()) hero->Dispose();
    disposeAll(_views->gadgets);
    disposeAll(_views->enemies);
    disposeAll(_views->runes);
    *_views = {};
}
} // namespace battle
