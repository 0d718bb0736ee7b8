#pragma once
// Scenes that are assets: each is a list of templates, whose copies become its roots.
//
//     { "Assets/Scenes/Levels/meadow": ["environment-meadow"] }                              levels.scenes.json
//
//     const LoadedScene level = co_await LoadScene("Assets/Scenes/Levels/meadow", SceneMode::Additive);
//     if (!level) ...                                        // level.error says why
//     level.scene->Roots().front()->SetActive(false);  // the object was awake until here, but never started
//     co_await UnloadScene(level.scene);
#include "engine/scene/Engine.h"

namespace engine
{
enum class SceneMode
{
    Single, // all other scenes are closed, except for the kept objects
    Additive
};

struct LoadedScene
{
    Ref<Scene> scene;
    std::string error;

    explicit operator bool() const { return static_cast<bool>(scene); }
};

// Loads a scene. Never completes within the call.
Task<LoadedScene> LoadScene(std::string address, SceneMode mode);

// Closes a scene. Objects that were moved to another scene stay. A scene that is already gone is ignored.
Task<> UnloadScene(Ref<Scene> scene);
} // namespace engine
