#pragma once
// Pulses in the enemies' colour that run along their paths: before the enemies appear, and when one is selected.
//
//     BuildMapPathVisuals(levelRoot, mapView, level.ShowEndpointBoxes());      // once, when the map is there
//     ScheduleImmediatePathVisual(path, element, enemy->GetTransformMarker(data::EntityMarkers::Root));
#include "KeltoGameDataTypes/Enums.h"

namespace engine
{
class SceneObject;
}

namespace sim
{
struct Path;
}

namespace battle
{
class LevelMapView;    // battle/visuals/LevelMapView.h
class TransformMarker; // battle/client/Positions.h

void BuildMapPathVisuals(engine::SceneObject& root, const LevelMapView& map, bool showEndpointBoxes);

// Shows a pulse that runs from the marker's place on the path to the path's end.
void ScheduleImmediatePathVisual(const sim::Path& path, data::ElementSystemTypes element, const TransformMarker& start);
} // namespace battle
