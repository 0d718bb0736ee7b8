#include "battle/visuals/VfxBinders.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/TickManager.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/SimViewService.h"
#include "engine/effects/ParticleSystem.h"
#include "engine/effects/Trails.h"
#include "engine/motion/Animator.h"
#include "engine/world/Chance.h"
#include "shell/AudioManager.h"

namespace battle
{
using engine::Reach;

template <class T>
static std::vector<Ref<T>> PartsOf(const engine::SceneObject& copy)
{
    const auto parts = copy.GetInChildren<T>(engine::Inactive::Include);
    return {parts.begin(), parts.end()};
}

VisualEffectBinder::VisualEffectBinder(engine::SceneObject* copy)
    : _copy(copy), _particleSystems(PartsOf<engine::ParticleSystem>(*copy)),
      _animators(PartsOf<engine::Animator>(*copy)), _binders(PartsOf<VfxBinder>(*copy))
{
    for (const auto& system : _particleSystems) system->Pause();
    for (const auto& animator : _animators) animator->SetManual(true);
    for (const auto& binder : _binders) binder->Setup();
    copy->SetActive(false);
}

VisualEffectBinder::~VisualEffectBinder()
{
    engine::Destroy(_copy.Get());
}

// Calls `call` with each component that still exists.
template <class T, class F>
static void Each(const std::vector<Ref<T>>& parts, F&& call)
{
    for (const auto& part : parts)
        if (part) call(*part.Get());
}

void VisualEffectBinder::Place()
{
    _copy->SetPosition(_data->posData.front().GetPosition());
    _copy->SetRotation(_data->GetRotation());
}

void VisualEffectBinder::StartEffect(VfxData& data)
{
    _data = &data;
    _delayTime = _elapsedTime = 0;
    _state = VisualEffectStates::Active;
    if (!_copy) return;
    Place();
    Each(_particleSystems, [](auto& system) { system.Clear(Reach::Alone); });
    Each(_binders, [this](VfxBinder& binder) { binder.StartBinder(*_data); });
}

void VisualEffectBinder::SetSeen(bool isSeen)
{
    _isSeen = isSeen;
    if (_copy && _state != VisualEffectStates::Sleeping && !IsWaiting()) _copy->SetActive(isSeen);
}

void VisualEffectBinder::ProcessTime(float seconds)
{
    if (_state == VisualEffectStates::Sleeping || !_copy) return;
    if (IsWaiting())
    {
        _delayTime += seconds;
        if (_delayTime <= _data->delay) return;
        seconds = _delayTime - _data->delay;
        _copy->SetActive(_isSeen);
        Each(_particleSystems, [](auto& system) { system.Restart(Reach::Alone); });
    }
    _elapsedTime += seconds;
    Each(_particleSystems, [seconds](auto& system) { system.Advance(seconds); });
    Each(_animators, [seconds](auto& animator) { animator.Step(seconds); });
}

bool VisualEffectBinder::LateStep()
{
    if (_state == VisualEffectStates::Sleeping || !_copy) return false;
    if (IsWaiting()) return true;
    Place();
    Each(_binders, [this](VfxBinder& binder) { binder.UpdateBinder(*_data, _elapsedTime); });
    if (_state == VisualEffectStates::EndTransition)
    {
        bool isComplete = true;
        Each(_binders, [&isComplete](VfxBinder& binder) { isComplete = isComplete && binder.EndTransitionComplete(); });
        if (isComplete) EndImmediate();
    }
    else if (_data->lifetime > 0 && _elapsedTime > _data->lifetime)
        StartEndTransition();
    return _state != VisualEffectStates::Sleeping;
}

void VisualEffectBinder::StartEndTransition()
{
    if (_state == VisualEffectStates::Sleeping) return;
    if (IsWaiting()) return EndImmediate(); // the effect was never seen
    Each(_binders, [](VfxBinder& binder) { binder.StartEndTransition(); });
    _state = VisualEffectStates::EndTransition;
}

void VisualEffectBinder::EndImmediate()
{
    Each(_particleSystems, [](auto& system) { system.Clear(Reach::Alone); });
    Each(_binders, [](VfxBinder& binder) { binder.EndImmediate(); });
    if (_copy) _copy->SetActive(false);
    _state = VisualEffectStates::Sleeping;
    _data = nullptr;
}

// --- components

class VfxBinder_CamShake : public VfxBinder
{
    REFLECTED(VfxBinder_CamShake)
  public:
    void StartBinder(const VfxData&) override { _fired = false; }

    void UpdateBinder(const VfxData&, float vfxTime) override
    {
        if (vfxTime > ShakeDelay && !std::exchange(_fired, true)) OnCamShake::Fire(ShakeStrength, nullptr);
    }

    float ShakeDelay = 0; // seconds
    float ShakeStrength = 1;

  private:
    bool _fired = false;
};

class VfxBinder_Sound : public VfxBinder
{
    REFLECTED(VfxBinder_Sound)
  public:
    void StartBinder(const VfxData& data) override
    {
        const auto* battle = ServicesManager::Get<SimViewService>();
        if (battle && battle->IsCatchingUp()) return;
        const float pitch = engine::Engine::Current()->Part<engine::Chance>().Between(0.92f, 1.08f);
        The<AudioManager>().PlaySFX(Sound, Volume, pitch, data.delay);
    }

    std::string Sound;
    float Volume = 1;
};

class VfxBinder_MultiPosition : public VfxBinder
{
    REFLECTED(VfxBinder_MultiPosition)
  public:
    void UpdateBinder(const VfxData& data, float) override
    {
        for (std::size_t i = 0; i < std::min(data.posData.size(), TransformToBind.size()); i++)
            if (TransformToBind[i]) TransformToBind[i]->SetPosition(data.posData[i].GetPosition());
    }

    std::vector<Ref<engine::SceneObject>> TransformToBind;
};

// Draws a trail between the effect's first two positions.
class VfxBinder_WeaponTrail : public VfxBinder
{
    REFLECTED(VfxBinder_WeaponTrail)
  public:
    void Setup() override { _weaponTrail = Host()->Get<engine::WeaponTrail>(); }

    void StartBinder(const VfxData& data) override
    {
        if (!_weaponTrail || !_weaponTrail->Start() || !_weaponTrail->End())
        {
            Logger::Info("StartPoint or EndPoint missing for Weapon Trail: " + data.assetAddress, Owner::Tag10);
            return;
        }
        UpdateBinder(data, 0);
        _weaponTrail->Activate();
    }

    void UpdateBinder(const VfxData& data, float) override
    {
        auto* trail = _weaponTrail.Get();
        if (data.posData.size() != 2 || !trail || !trail->Start() || !trail->End()) return;
        trail->Start()->SetPosition(data.posData[0].GetPosition());
        trail->End()->SetPosition(data.posData[1].GetPosition());
    }

    void StartEndTransition() override
    {
        if (_weaponTrail) _weaponTrail->FadeOut(EndFadeDuration);
        if (const auto* ticks = ServicesManager::Get<TickManager>()) _endTriggerTime = ticks->TimeSinceStartup();
    }

    bool EndTransitionComplete() const override
    {
        const auto* ticks = ServicesManager::Get<TickManager>();
        return !ticks || ticks->TimeSinceStartup() - _endTriggerTime > EndFadeDuration;
    }

    void EndImmediate() override
    {
        if (_weaponTrail) _weaponTrail->Deactivate();
    }

    float EndFadeDuration = 0.15f; // seconds

  private:
    Ref<engine::WeaponTrail> _weaponTrail;
    float _endTriggerTime = 0; // in the battle's time
};

REFLECT(VfxBinder, engine::Component)
REFLECT(VfxBinder_CamShake, VfxBinder, Field(ShakeDelay), Field(ShakeStrength))
REFLECT(VfxBinder_Sound, VfxBinder, Field(Sound), Field(Volume))
REFLECT(VfxBinder_MultiPosition, VfxBinder, Field(TransformToBind))
REFLECT(VfxBinder_WeaponTrail, VfxBinder, Field(EndFadeDuration))
} // namespace battle
