#pragma once
// Objects that survive a change of scene. DestroyAll destroys them together when the game ends or restarts.
//
//     PersistentObject::DontDestroy(screenRoot);
#include "engine/scene/Component.h"

class PersistentObject : public engine::Component
{
    REFLECTED(PersistentObject)
  public:
    static constexpr const char* TAG = "DONT_DESTROY_ON_LOAD";

    void OnStarted() override { DontDestroy(Host()); }

    static void DontDestroy(engine::SceneObject* object);
    static void DontDestroyEver(engine::SceneObject* object); // DestroyAll doesn't find it either
    static void DestroyAll();
};
