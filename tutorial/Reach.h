#pragma once
// Elements that lie further down a list than one can see.
//
//     if (!IsWithinReach(*button)) BringIntoView(*button);
#include "toolkit/ui/Tagger.h"

namespace tutorial
{
bool IsWithinReach(const engine::SceneObject& element); // of a finger, if nothing lies above it
void BringIntoView(const engine::SceneObject& element); // in all lists around it, at once

// Finds the element also where a list has no cell for it yet. Lists that have as many items as the last time aren't
// searched again.
class ListSearch
{
  public:
    Tagger* Find(Tag tag, const std::string& key);

  private:
    int _searched = 0; // items
};
} // namespace tutorial
