#pragma once
// The layer of the battle's screen whose elements follow something in the world: bars over units, numbers, marks. Put
// it into the screen's template, below everything else. Elements are added by GamespaceUIEvents::Create.
//
//     { "name": "Gamespace", "anchors": "fill", "components": [ { "type": "GamespaceUI" } ] }
//
//     gamespace->Init();                        // when the screen begins
//     gamespace->Deinitialize();                // when it is hidden
//
// Elements are placed after the cameras have moved. The template can name a parent for each priority:
// "defaultPriority", "lowPriority", "highPriority". Otherwise this object is the parent.
#include "battle/client/GameEvents.h"
#include "engine/scene/SceneObject.h"

namespace battle
{
class GamespaceUI : public engine::Component
{
    REFLECTED(GamespaceUI)
  public:
    void Init();
    void Deinitialize();

    // Returns a point relative to the middle of the canvas, or one far outside it while there is no battle.
    static Vec2 WorldToCanvasPoint(Vec3 world);

  private:
    struct Element
    {
        std::string id;
        Ref<engine::SceneObject> object;
        TargetingInfo target;
        bool prepooled;
    };

    void Register(const GamespaceUIEvents::Element& request);
    void Unregister(const std::string& id);
    void HandleCleanup() { _elements.clear(); }
    void PlaceAll();
    static void Place(const Element& element);
    engine::SceneObject* GetAttachmentTransform(GamespaceUIEvents::RenderPriority priority) const;

    Ref<engine::SceneObject> _defaultPriority, _lowPriority, _highPriority;
    Ref<engine::SceneObject> _screenParent;
    std::vector<Element> _elements;
};
} // namespace battle
