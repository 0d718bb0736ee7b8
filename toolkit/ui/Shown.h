#pragma once
// Shows or hides a part that its template may lack: an object, a component's object, or several of them.
//
//     SetShown(_closeButton, data.canClose);
//     SetShown(_stunnedObjects, unit.State().IsStunned);
#include "engine/scene/SceneObject.h"

template <class T>
void SetShown(const Ref<T>& part, bool isShown)
{
    if (!part) return;
    if constexpr (std::is_same_v<T, engine::SceneObject>)
        part->SetActive(isShown);
    else
        part->Host()->SetActive(isShown);
}

template <class T>
void SetShown(const std::vector<Ref<T>>& parts, bool isShown)
{
    for (const Ref<T>& part : parts) SetShown(part, isShown);
}
