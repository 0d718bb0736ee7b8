#pragma once
// Keeps a widget selected, and holds the tab order, for keyboard players. The selection is that of engine::Pointers.
//
//     { "type": "PreventDeselectionGroup", "initialSelection": "@Buttons/Play" }
#include "engine/scene/Component.h"
#include <array>
#include <string>

// Keeps a widget selected when the player taps outside all of them.
class PreventDeselectionGroup : public engine::Component, public engine::IFrameStep
{
    REFLECTED(PreventDeselectionGroup)
  public:
    void OnStarted() override;
    void OnFrame() override;

  private:
    Ref<engine::SceneObject> _initialSelection, _selection;
};

// A widget's place in a tab cycle.
class TabOrderListing : public engine::Component
{
    REFLECTED(TabOrderListing)
  public:
    std::string alias;
    Ref<TabOrderListing> next, prev;
};

// Holds up to five tab cycles: an object and its listing have the same index in both lists. The tab key doesn't use
// them yet.
class TabOrderController : public engine::Component
{
    REFLECTED(TabOrderController)
  public:
    static constexpr bool IsEnabled() { return false; }
    static bool IsTabRequested();     // the tab key was pressed in this frame
    static bool IsInverseRequested(); // backwards
    TabOrderListing* TryGetSelected(const engine::SceneObject* selected) const;

  private:
    std::vector<Ref<TabOrderListing>> cycleA, cycleB, cycleC, cycleD, cycleE;
    std::vector<Ref<engine::SceneObject>> goCycleA, goCycleB, goCycleC, goCycleD, goCycleE;
};
