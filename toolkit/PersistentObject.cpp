#include "toolkit/PersistentObject.h"
#include "engine/scene/Engine.h"

using engine::Engine, engine::SceneObject;

REFLECT(PersistentObject, engine::Component)

static void KeepWithTag(SceneObject* object, const char* tag)
{
    Engine* engine = Engine::Current();
    if (!engine || !object) return;
    object->SetTag(tag);
    engine->KeepAcrossScenes(object);
}

void PersistentObject::DontDestroy(SceneObject* object)
{
    KeepWithTag(object, TAG);
}

void PersistentObject::DontDestroyEver(SceneObject* object)
{
    KeepWithTag(object, "Untagged");
}

void PersistentObject::DestroyAll()
{
    const Engine* engine = Engine::Current();
    if (!engine) return;
    engine->Walk(engine::Inactive::Include, [](const SceneObject& object) {
        if (object.Tag() == TAG) Destroy(const_cast<SceneObject*>(&object));
    });
}
