#include "ZorvikCore/Delegate.h"
#include "engine/motion/Animator.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/WorldRenderer.h"

namespace battle
{
// Shows a line along a path, which fills as the animator plays: the clip of the state "PathAnimActive" moves
// `Progress`, and ends with the event "OnFinishedAnim".
class PathAnimatorHandle : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(PathAnimatorHandle)
  public:
    using Finished = Delegate<void(PathAnimatorHandle&)>;

    void OnCreated() override;
    void OnLateFrame() override;

    void Init(Finished onFinished, const Color& color);
    void SetLength(float length) { _pathLength = length; }
    void SetAirborne(bool isAirborne) { _isAirPath = isAirborne; }
    void OnFinishedAnim(); // calls back once

    float Progress = 0;

  private:
    Ref<engine::Animator> _animator;
    Ref<engine::WorldRenderer> _renderer;
    engine::Values _block;
    float _pathLength = 0;
    bool _isAirPath = false;
    Color _color;
    Finished _onFinished;
};

REFLECT(PathAnimatorHandle, engine::Component, Field(Progress), Method(OnFinishedAnim))

void PathAnimatorHandle::OnCreated()
{
    _animator = Host()->Get<engine::Animator>();
    _renderer = Host()->Get<engine::WorldRenderer>();
}

void PathAnimatorHandle::Init(Finished onFinished, const Color& color)
{
    _onFinished = std::move(onFinished);
    _color = color;
    if (_animator) _animator->Play("PathAnimActive");
}

void PathAnimatorHandle::OnLateFrame()
{
    _block.Set("_Progress", Progress);
    _block.Set("_PathLength", _pathLength);
    _block.Set("_Color", _color);
    if (_renderer) _renderer->SetBlock(_block);
}

void PathAnimatorHandle::OnFinishedAnim()
{
    if (const auto onFinished = std::exchange(_onFinished, {})) onFinished(*this);
}
} // namespace battle
