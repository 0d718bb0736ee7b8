#pragma once
// Shows all effects of the game. The caller says which effect, where, for how long, and in whose time:
//
//     const TargetingInfo target = Following(view->GetTransformMarker(data::EntityMarkers::HitLocation));
//     _stun = vfx->Spawn("vfx_stun", target);                                // until it is disposed
//     vfx->Spawn("vfx_hit", Fixed(place), {.lifetime = 1, .timeUpdateData = {TimeMode::ClientGameTick}});
//     vfx->Dispose(_stun, EndVfx::Softly);
//
// An effect is a copy of a template. If its target disappears, the effect stays at the last position. If its template
// is still loading, it appears as soon as possible.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Services.h"
#include "battle/client/Positions.h"
#include <optional>
#include <string>
#include <vector>

namespace engine
{
class SceneObject;
class Template;
} // namespace engine

namespace frames
{
struct SimEndEventDataT;
}

namespace battle
{
class DeltaTimeContainer;
class EntitySelectionVfxController;

TargetingInfo Following(const TransformMarker& marker, Vec3 offset = {});
TargetingInfo Fixed(Vec3 point);

enum class TimeMode
{
    FrameUpdate,    // game time: goes on while the battle is paused
    ClientGameTick, // the battle's pace
    Timestream      // the time of a unit or skill
};

struct TimeUpdateData
{
    TimeMode mode = TimeMode::FrameUpdate;
    sim::TimeStreamHandle timeHandle = {};
};

struct OptionalVfxParams
{
    float lifetime = 0;                          // seconds; 0 or less: until it is disposed
    const TransformMarker* dynamicRot = nullptr; // the effect turns with this marker
    Quat staticRot = {};                         // used without `dynamicRot`
    float delay = 0;                             // seconds
    TimeUpdateData timeUpdateData = {};
    const std::vector<TargetingInfo>* additionalTargets = nullptr; // such as the tip of a weapon; the list is copied

    static const OptionalVfxParams& Default(); // the effect runs in the battle's time
};

enum class EndVfx
{
    Softly, // first lets the parts fade out that can, such as the trail of a weapon
    Immediately
};

using VfxId = std::optional<std::uint32_t>; // empty: there is no effect

class VfxService : public Service
{
  public:
    explicit VfxService(engine::SceneObject& container);
    ~VfxService() override;

    VfxId Spawn(const std::string& address, const TargetingInfo& target,
                const OptionalVfxParams& params = OptionalVfxParams::Default());
    void Dispose(VfxId id, EndVfx how = EndVfx::Softly); // ignored if the effect has ended already

    bool IsActive(VfxId id) const; // returns whether it hasn't ended yet

    void MarkPersistThroughLevelRestart(VfxId id);
    void DisposeLevelVfx(); // call this when the level restarts: disposes of all effects but the marked ones
    void DisposeAllImmediate();
    void SetActiveLevelVfx(bool isActive); // hides them all, or shows them again

    // Shows a ring around the target, for `timeoutSeconds`. If that is negative, the ring stays until it is stopped.
    void PlaySelectionVfx(const TargetingInfo& target, float timeoutSeconds);
    void StopSelectionVfx();

    void Clear(); // drops templates and copies too: call it before their assets are released
    void LoadInBackground(std::string address);

    engine::SceneObject* GetVfxContainer() const;

    void OnDestroy() override;

  private:
    struct Effects;

    void Load(const std::string& address);
    Task<> LoadFromCache(std::string address);
    void FinishLoading(const std::string& address, std::shared_ptr<const engine::Template> loaded);
    void OnFrame();
    void OnTick(float seconds);
    void OnTimeStreams(const DeltaTimeContainer& times);
    void OnSimEnd(const frames::SimEndEventDataT&);
    void OnCamerasMoved();

    std::unique_ptr<Effects> _effects;
    Owned<EntitySelectionVfxController> _selectionVfx;
    int _clearings = 0; // templates that were loading before a Clear are dropped
};
} // namespace battle
