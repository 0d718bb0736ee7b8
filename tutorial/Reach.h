#pragma once
// Finds elements that are further down a list than its visible part, and scrolls to them:
//
//     if (!IsWithinReach(*button)) BringIntoView(*button);
#include "toolkit/ui/Tagger.h"

namespace tutorial
{
bool IsWithinReach(const engine::SceneObject& element); // whether it can be touched, if nothing is above it
void BringIntoView(const engine::SceneObject& element); // scrolls all lists around it, at once

// Finds an element even if its list has no cell for it yet. The lists are only searched again when their number of
// items has changed.
class ListSearch
{
  public:
    Tagger* Find(Tag tag, const std::string& key);

  private:
    int _searched = 0; // number of items at the last search
};
} // namespace tutorial
