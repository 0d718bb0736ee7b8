#include "battle/visuals/VfxService.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/ClientSimEvents.h"
#include "battle/client/TickManager.h"
#include "battle/client/TimeStreams.h"
#include "battle/visuals/CommonVfxLibrary.h"
#include "battle/visuals/VfxBinders.h"
#include "engine/assets/Template.h"
#include "engine/scene/Engine.h"
#include "engine/world/World.h"
#include "toolkit/PersistentObject.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/StartupManager.h"
#include <algorithm>

namespace battle
{
const OptionalVfxParams& OptionalVfxParams::Default()
{
    static const OptionalVfxParams params{.lifetime = -1, .timeUpdateData = {TimeMode::ClientGameTick}};
    return params;
}

TargetingInfo Following(const TransformMarker& marker, Vec3 offset)
{
    TargetingInfo target;
    target.Init(marker, offset);
    return target;
}

TargetingInfo Fixed(Vec3 point)
{
    TargetingInfo target;
    target.Init(point);
    return target;
}

struct VfxService::Effects
{
    // All copies of one template.
    struct Pool
    {
        std::string address;
        engine::Share<engine::Template> asset;
        bool isLoading = true;
        std::vector<std::unique_ptr<VisualEffectBinder>> free;
    };

    struct Effect
    {
        VfxData data;
        Pool* pool = nullptr;
        std::unique_ptr<VisualEffectBinder> binder; // null while its template is loading
        bool persistsRestart = false;
        bool isOver = false;
    };

    explicit Effects(engine::SceneObject& root) : container(&root) {}

    Ref<engine::SceneObject> container;
    std::vector<std::unique_ptr<Pool>> pools;
    std::vector<std::unique_ptr<Effect>> active; // sorted by id
    std::vector<std::unique_ptr<Effect>> free;
    std::uint32_t nextId = 0;
    bool areSeen = true;
    std::vector<std::string> loadInBackground;
    double lastBackgroundStart = -1;

    Pool* FindPool(const std::string& address)
    {
        const auto found = std::ranges::find(pools, address, &Pool::address);
        return found == pools.end() ? nullptr : found->get();
    }

    Effect* Find(VfxId id)
    {
        if (!id) return nullptr;
        const auto found =
            std::ranges::lower_bound(active, *id, {}, [](const auto& effect) { return effect->data.id; });
        return found != active.end() && (*found)->data.id == *id && !(*found)->isOver ? found->get() : nullptr;
    }

    std::unique_ptr<VisualEffectBinder> MakeCopy(const Pool& pool) const
    {
        return std::make_unique<VisualEffectBinder>(engine::Copy(*pool.asset->Root(), container.Get()));
    }

    void Begin(Effect& effect)
    {
        Pool& pool = *effect.pool;
        if (!pool.asset || !container)
        {
            Logger::Warning("Trying to process vfx creation request with no loaded asset", Owner::Tag10,
                            {{"address", pool.address}});
            effect.isOver = true;
            return;
        }
        if (pool.free.empty())
            effect.binder = MakeCopy(pool);
        else
        {
            effect.binder = std::move(pool.free.back());
            pool.free.pop_back();
        }
        effect.binder->StartEffect(effect.data);
        effect.binder->SetSeen(areSeen);
    }

    void End(Effect& effect, EndVfx how)
    {
        if (!effect.binder)
            effect.isOver = true; // it ends before it was ever seen
        else if (how == EndVfx::Immediately)
            effect.binder->EndImmediate();
        else
            effect.binder->StartEndTransition();
    }

    void ProcessTime(TimeMode mode, float seconds)
    {
        for (std::size_t i = 0; i < active.size(); i++)
            if (active[i]->binder && active[i]->data.timeUpdateData.mode == mode)
                active[i]->binder->ProcessTime(seconds);
    }

    void LateStep()
    {
        for (std::size_t i = 0; i < active.size(); i++)
        {
            Effect& effect = *active[i];
            if (effect.binder && !effect.binder->LateStep()) effect.isOver = true;
        }
        std::size_t kept = 0;
        for (auto& effect : active)
            if (effect->isOver)
                Keep(std::move(effect));
            else
                active[kept++] = std::move(effect);
        active.resize(kept);
    }

    // Keeps an effect's memory, and its copy of the template, for later effects.
    void Keep(std::unique_ptr<Effect> effect)
    {
        if (effect->binder) effect->pool->free.push_back(std::move(effect->binder));
        effect->pool = nullptr;
        effect->data.posData.clear();
        free.push_back(std::move(effect));
    }
};

// A ring that appears, stays and vanishes again.
class EntitySelectionVfxController : public Object
{
  public:
    EntitySelectionVfxController()
    {
        engine::FrameEvent::RegisterListener<&EntitySelectionVfxController::Update>(this);
        ClientUnitDestroyedEvent::RegisterListener<&EntitySelectionVfxController::HandleEntityDestroyed>(this);
    }

    void Select(const TargetingInfo& target, float timeout)
    {
        EndCurrent();
        _target = target;
        _timeoutDuration = timeout;
        Enter(VisualStates::In);
    }

    void Deselect()
    {
        EndCurrent();
        _curVisualState = VisualStates::Inactive;
    }

  private:
    enum class VisualStates
    {
        Inactive,
        In,
        Loop,
        Out
    };

    void Enter(VisualStates state)
    {
        static const std::string none;
        const SO_CommonVfxLibrary& library = CommonVfx();
        _curVisualState = state;
        _lastPhaseStart = Clock::Seconds();
        const std::string& address = state == VisualStates::In     ? library.SelectionCircleStart
                                     : state == VisualStates::Loop ? library.SelectionCircleLoop
                                     : state == VisualStates::Out  ? library.SelectionCircleEnd
                                                                   : none;
        if (!address.empty())
            _curVfxId = The<VfxService>().Spawn(address, _target, {.timeUpdateData = {TimeMode::FrameUpdate}});
    }

    double Duration() const
    {
        if (_curVisualState != VisualStates::Loop) return 0.5;
        return _timeoutDuration < 0 ? 1e9 : std::max(0.5, _timeoutDuration - 0.5);
    }

    void Update()
    {
        if (_curVisualState == VisualStates::Inactive || Clock::Seconds() - _lastPhaseStart <= Duration()) return;
        EndCurrent();
        Enter(_curVisualState == VisualStates::In     ? VisualStates::Loop
              : _curVisualState == VisualStates::Loop ? VisualStates::Out
                                                      : VisualStates::Inactive);
    }

    // The earlier ring ends a little later than the next one begins.
    void EndCurrent()
    {
        if (_curVfxId) EndSoon(*std::exchange(_curVfxId, std::nullopt)).Forget();
    }

    Task<> EndSoon(std::uint32_t id)
    {
        co_await Delay(0.05);
        The<VfxService>().Dispose(id);
    }

    void HandleEntityDestroyed(const frames::UnitDestroyedEventDataT& death)
    {
        const sim::EntityHandle target = _target.GetEntityTarget();
        if (target.IsValid() && target == death.DestroyedEntityHandle) Deselect();
    }

    VisualStates _curVisualState{};
    VfxId _curVfxId;
    TargetingInfo _target;
    double _lastPhaseStart = 0;
    double _timeoutDuration = -1; // negative: no timeout
};

VfxService::VfxService(engine::SceneObject& container) : _effects(std::make_unique<Effects>(container))
{
    engine::FrameEvent::RegisterListener<&VfxService::OnFrame>(this);
    engine::CamerasMovedEvent::RegisterListener<&VfxService::OnCamerasMoved>(this);
    OnGameTick::RegisterListener<&VfxService::OnTick>(this);
    TimeStreamAdvancedEvent::RegisterListener<&VfxService::OnTimeStreams>(this);
    ClientSimEndEvent::RegisterListener<&VfxService::OnSimEnd>(this);
    ServicesManager::Set<HitVfxDispatcher>(Make<HitVfxDispatcher>());
}

VfxService::~VfxService() = default;

void VfxService::OnDestroy()
{
    Clear();
    ServicesManager::Delete<HitVfxDispatcher>();
}

engine::SceneObject* VfxService::GetVfxContainer() const
{
    return _effects->container.Get();
}

// --- effects

VfxId VfxService::Spawn(const std::string& address, const TargetingInfo& target, const OptionalVfxParams& params)
{
    if (address.empty() || !target.IsValid()) return std::nullopt;
    auto& effects = *_effects;
    if (effects.free.empty()) effects.free.push_back(std::make_unique<Effects::Effect>());
    effects.active.push_back(std::move(effects.free.back()));
    effects.free.pop_back();

    Effects::Effect& effect = *effects.active.back();
    VfxData& data = effect.data;
    data.id = effects.nextId++;
    data.posData.push_back(target);
    if (params.additionalTargets)
        data.posData.insert(data.posData.end(), params.additionalTargets->begin(), params.additionalTargets->end());
    data.dynamicRot.Reset();
    if (params.dynamicRot) data.dynamicRot.Init(*params.dynamicRot);
    data.staticRot = params.staticRot;
    data.delay = params.delay;
    data.lifetime = params.lifetime;
    data.timeUpdateData = params.timeUpdateData;
    data.assetAddress = address;
    effect.persistsRestart = effect.isOver = false;

    if (!effects.FindPool(address)) Load(address);
    effect.pool = effects.FindPool(address);
    if (!effect.pool->isLoading) effects.Begin(effect);
    return data.id;
}

void VfxService::Dispose(VfxId id, EndVfx how)
{
    if (auto* effect = _effects->Find(id)) _effects->End(*effect, how);
}

bool VfxService::IsActive(VfxId id) const
{
    return _effects->Find(id) != nullptr;
}

void VfxService::MarkPersistThroughLevelRestart(VfxId id)
{
    if (auto* effect = _effects->Find(id)) effect->persistsRestart = true;
}

void VfxService::DisposeLevelVfx()
{
    for (const auto& effect : _effects->active)
        if (!effect->persistsRestart) _effects->End(*effect, EndVfx::Softly);
}

void VfxService::DisposeAllImmediate()
{
    for (const auto& effect : _effects->active) _effects->End(*effect, EndVfx::Immediately);
    _effects->LateStep();
}

void VfxService::SetActiveLevelVfx(bool isActive)
{
    _effects->areSeen = isActive;
    for (const auto& effect : _effects->active)
        if (effect->binder) effect->binder->SetSeen(isActive);
}

void VfxService::PlaySelectionVfx(const TargetingInfo& target, float timeoutSeconds)
{
    if (!_selectionVfx) _selectionVfx = Make<EntitySelectionVfxController>();
    _selectionVfx->Select(target, timeoutSeconds);
}

void VfxService::StopSelectionVfx()
{
    if (_selectionVfx) _selectionVfx->Deselect();
}

// --- templates

void VfxService::Load(const std::string& address)
{
    _effects->pools.emplace_back(std::make_unique<Effects::Pool>())->address = address;
    auto& cache = The<ResourceCache>();
    if (cache.IsLoaded(address))
        FinishLoading(address, cache.GetResource<engine::Template>(address));
    else
        LoadFromCache(address).Forget();
}

Task<> VfxService::LoadFromCache(std::string address)
{
    const int clearings = _clearings;
    engine::Share<engine::Template> loaded;
    loaded = co_await The<ResourceCache>().LoadAssetToGroup<engine::Template>(address, "main_combat");
    if (clearings == _clearings) FinishLoading(address, std::move(loaded));
}

void VfxService::FinishLoading(const std::string& address, engine::Share<engine::Template> loaded)
{
    constexpr std::size_t madeAhead = 3;
    Effects::Pool& pool = *_effects->FindPool(address);
    pool.asset = std::move(loaded);
    pool.isLoading = false;
    while (pool.asset && _effects->container && pool.free.size() < madeAhead)
        pool.free.push_back(_effects->MakeCopy(pool));
    for (std::size_t i = 0; i < _effects->active.size(); i++)
        if (auto& effect = *_effects->active[i]; effect.pool == &pool && !effect.binder && !effect.isOver)
            _effects->Begin(effect);
}

void VfxService::Clear()
{
    _selectionVfx.reset();
    _clearings++;
    DisposeAllImmediate();
    _effects->pools.clear();
    _effects->areSeen = true; // in menus, effects are seen even if the battle had hidden them
}

void VfxService::LoadInBackground(std::string address)
{
    _effects->loadInBackground.push_back(std::move(address));
}

// --- time

void VfxService::OnFrame()
{
    _effects->ProcessTime(TimeMode::FrameUpdate, static_cast<float>(MainLoop::FrameTime()));

    // Loads one template at a time, so that frames stay short.
    auto& waiting = _effects->loadInBackground;
    if (waiting.empty() || Clock::Seconds() - _effects->lastBackgroundStart <= 0.05) return;
    const std::string address = std::move(waiting.front());
    waiting.erase(waiting.begin());
    if (_effects->FindPool(address)) return;
    _effects->lastBackgroundStart = Clock::Seconds();
    Load(address);
}

void VfxService::OnTick(float seconds)
{
    _effects->ProcessTime(TimeMode::ClientGameTick, seconds);
}

void VfxService::OnTimeStreams(const DeltaTimeContainer& times)
{
    auto& active = _effects->active;
    for (std::size_t i = 0; i < active.size(); i++)
        if (const auto& time = active[i]->data.timeUpdateData; time.mode == TimeMode::Timestream && active[i]->binder)
            active[i]->binder->ProcessTime(times.GetDeltaTime(time.timeHandle));
}

// The time streams stand still from now on: their effects switch to the battle's time.
void VfxService::OnSimEnd(const frames::SimEndEventDataT&)
{
    for (const auto& effect : _effects->active)
        if (effect->data.timeUpdateData.mode == TimeMode::Timestream)
            effect->data.timeUpdateData = {TimeMode::ClientGameTick};
}

void VfxService::OnCamerasMoved()
{
    _effects->LateStep();
}

static Task<TaskResult> MakeVfxService()
{
    auto* scene = engine::Engine::Current()->ActiveScene();
    engine::SceneObject* root = scene->AddRoot(Make<engine::SceneObject>("vfxRoot"));
    PersistentObject::DontDestroy(root);
    ServicesManager::Set<VfxService>(Make<VfxService>(*root));
    return DoneTask(TaskResult::Success());
}

static const StartStep step{"VfxService", &MakeVfxService, {.after = {"GameData"}}};
} // namespace battle
