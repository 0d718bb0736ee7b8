#include "battle/hud/UnitHUDService.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/TickManager.h"
#include "battle/hud/RunningBattle.h"
#include "battle/hud/UnitOverheadUI.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "engine/assets/Template.h"
#include "services/GameDefs.h"
#include "toolkit/ui/Resources.h"

namespace battle
{
using namespace GameEvents;

constexpr int madeAhead = 10; // how many bars of each kind are made in advance

UnitHUDService::UnitHUDService(engine::SceneObject* poolRoot) : _poolRoot(poolRoot)
{
    const SO_GameDefs& defs = SO_GameDefs::Current();
    LoadTemplate(&_heroes, defs.HERO_OVERHEAD_UI).Forget();
    LoadTemplate(&_opponents, defs.OPPONENT_OVERHEAD_UI).Forget();
    LoadTemplate(&_enemies, defs.ENEMY_OVERHEAD_UI).Forget();

    ClientHeroSpawnEvent::RegisterListener<&UnitHUDService::OnHeroSpawn>(this);
    ClientEnemySpawnEvent::RegisterListener<&UnitHUDService::OnEnemySpawn>(this);
    ClientUnitDestroyedEvent::RegisterListener<&UnitHUDService::OnUnitDestroyed>(this);
    ClientLevelRestartEvent::RegisterListener<&UnitHUDService::OnLevelRestarted>(this);
    ClientSimEndEvent::RegisterListener<&UnitHUDService::OnSimEnd>(this);
    GameEvents::OnLevelScreenBegin::RegisterListener<&UnitHUDService::OnLevelScreenBegin>(this);
    OnGameTick::RegisterListener<&UnitHUDService::OnTick>(this);
    ClientUnitHealthChanged::RegisterListener<&UnitHUDService::OnHealthChanged>(this);
    ClientHeroManaChanged::RegisterListener<&UnitHUDService::OnManaChanged>(this);
    OnHitVfx::RegisterListener<&UnitHUDService::OnHit>(this);
    ClientActionBufferedEvent::RegisterListener<&UnitHUDService::OnActionBuffered>(this);
    ClientActionInterruptedEvent::RegisterListener<&UnitHUDService::OnActionInterrupted>(this);
}

UnitHUDService::~UnitHUDService() = default;

void UnitHUDService::OnDestroy()
{
    ClearAndReturnAll();
    for (Kind* kind : {&_heroes, &_opponents, &_enemies})
        for (const auto& bar : kind->unused)
            if (bar) engine::Destroy(bar->Host());
}

// --- the pools

Task<> UnitHUDService::LoadTemplate(Kind* kind, std::string address)
{
    kind->bar = co_await LoadToGroup<engine::Template>(std::move(address), "main_combat");
    if (!kind->bar || !_poolRoot) co_return;
    for (int i = 0; i < madeAhead; i++)
        if (UnitOverheadUI* bar = Make(*kind)) kind->unused.emplace_back(bar);
    for (const sim::EntityHandle handle : std::exchange(_early, {})) HandleNewUnit(handle);
}

UnitOverheadUI* UnitHUDService::Make(const Kind& kind)
{
    auto* bar = engine::Copy(*kind.bar->Root(), _poolRoot.Get())->Get<UnitOverheadUI>();
    if (bar)
        bar->Reset();
    else
        Logger::Error("the template of a unit's bar has no UnitOverheadUI", Owner::Default);
    return bar;
}

UnitOverheadUI* UnitHUDService::Take(Kind& kind)
{
    while (!kind.unused.empty())
    {
        const Ref<UnitOverheadUI> bar = kind.unused.back();
        kind.unused.pop_back();
        if (bar) return bar.Get();
    }
    return _poolRoot ? Make(kind) : nullptr;
}

void UnitHUDService::Return(sim::EntityHandle handle)
{
    const Bar* found = _bars.Find(handle);
    if (!found) return;
    const Bar bar = *found;
    _bars.Remove(handle);
    GamespaceUIEvents::Destroy::Fire(bar.element.id);
    if (!bar.ui) return;
    bar.ui->Reset();
    if (_poolRoot) bar.ui->Host()->SetParent(_poolRoot.Get(), engine::Keep::LocalPlace);
    bar.kind->unused.push_back(bar.ui);
}

void UnitHUDService::ClearAndReturnAll()
{
    _early.clear();
    while (!_bars.Empty()) Return(_bars.begin()->key);
}

// --- new units

void UnitHUDService::HandleNewUnit(sim::EntityHandle handle)
{
    IEntityView* view = Battle::Entity(handle);
    const auto* hero = dynamic_cast<const HeroGameplayView*>(view);
    if (_bars.Find(handle) || (!hero && !dynamic_cast<const EnemyGameplayView*>(view))) return;
    Kind& kind = !hero ? _enemies : Battle::IsLocalPlayers(*hero) ? _heroes : _opponents;
    if (!kind.bar)
    {
        _early.push_back(handle);
        return;
    }
    UnitOverheadUI* ui = Take(kind);
    if (!ui) return;
    if (!ui->TryBind(handle))
    {
        kind.unused.emplace_back(ui);
        return;
    }
    GamespaceUIEvents::Element element{.id = Format("unit_overhead_ui-{0}", handle.GetId()),
                                       .sceneObject = ui->Host(),
                                       .prepooled = true,
                                       .renderPriority = hero ? GamespaceUIEvents::RenderPriority::High
                                                              : GamespaceUIEvents::RenderPriority::Default};
    element.target = static_cast<const UnitGameplayView*>(view)->Overhead();
    _bars.Add(handle, Bar{ui, &kind, element});
    GamespaceUIEvents::Create::Fire(element);
}

void UnitHUDService::OnLevelScreenBegin()
{
    // Places the bars that were made before the screen existed. For the others, this changes nothing.
    for (const auto& [handle, bar] : _bars) GamespaceUIEvents::Create::Fire(bar.element);
}

// --- events

UnitOverheadUI* UnitHUDService::Find(sim::EntityHandle handle) const
{
    const Bar* bar = _bars.Find(handle);
    return bar ? bar->ui.Get() : nullptr;
}

void UnitHUDService::OnTick(float)
{
    for (const auto& [handle, bar] : _bars)
        if (bar.ui) bar.ui->UpdateVisibility();
}

void UnitHUDService::OnHealthChanged(UnitGameplayView& unit)
{
    if (UnitOverheadUI* bar = Find(unit.EntityHandle())) bar->MarkHealthDirty();
}

void UnitHUDService::OnManaChanged(HeroGameplayView& hero)
{
    if (UnitOverheadUI* bar = Find(hero.EntityHandle())) bar->MarkManaDirty();
}

void UnitHUDService::OnHit(sim::EntityHandle unit, const HitVfxColorProfile& profile)
{
    if (UnitOverheadUI* bar = Find(unit)) bar->OnHit(profile);
}

void UnitHUDService::OnActionBuffered(const frames::ActionBufferedEventDataT& data)
{
    if (UnitOverheadUI* bar = Find(data.SourceEntityHandle)) bar->OnActionBuffered();
}

void UnitHUDService::OnActionInterrupted(const frames::ActionInterruptedEventDataT& data)
{
    if (UnitOverheadUI* bar = Find(data.SourceEntityHandle)) bar->OnActionInterrupted();
}
} // namespace battle
