#pragma once
// Pulses in the enemies' colour that run along their paths before they come.
//
//     BuildMapPathVisuals(levelRoot, mapView, level.ShowEndpointBoxes());      // once, when the map is there
//     ScheduleImmediatePathVisual(path, element, enemy->GetTransformMarker(data::EntityMarkers::Root));
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Delegate.h"
#include "engine/world/WorldRenderer.h"

namespace engine
{
class Animator;
}

namespace sim
{
struct Path;
}

namespace battle
{
class LevelMapView;    // battle/client/LevelMapView.h
class TransformMarker; // battle/client/Positions.h

void BuildMapPathVisuals(engine::SceneObject& root, const LevelMapView& map, bool showEndpointBoxes);

// A pulse from the marker's place on the path to its end.
void ScheduleImmediatePathVisual(const sim::Path& path, data::ElementSystemTypes element, const TransformMarker& start);

// A line along a path, which its animator fills: the clip of the state "PathAnimActive" moves `Progress` and ends with
// the event "OnFinishedAnim".
// No template has it so far.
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
} // namespace battle
