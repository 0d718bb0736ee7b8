#pragma once
// The layer of the battle's screen in which elements follow something in the world: bars over units, numbers, marks. Put
// it into the screen's template, below everything else. Elements come by GamespaceUIEvents::Create.
//
//     { "name": "Gamespace", "anchors": "fill", "components": [ { "type": "GamespaceUI" } ] }
//
//     gamespace->Init();                        // when the screen begins
//     gamespace->Deinitialize();                // when it is hidden
//
// Elements are placed after the cameras have moved.
#include "engine/scene/SceneObject.h"

namespace battle
{
class GamespaceUI : public engine::Component
{
    REFLECTED(GamespaceUI)
  public:
    void Init();
    void Deinitialize();

    // From the middle of the canvas; far outside while there is no battle.
    static Vec2 WorldToCanvasPoint(Vec3 world);
};
} // namespace battle
