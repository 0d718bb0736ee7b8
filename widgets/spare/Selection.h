#pragma once
// Which widget is selected, for players with keys. The selection itself is that of engine::Pointers.
//
//     { "type": "PreventDeselectionGroup", "initialSelection": "@Buttons/Play" }
#include "engine/scene/Component.h"
#include <array>
#include <string>

// Keeps a widget selected when the player taps beside all of them.
class PreventDeselectionGroup : public engine::Component, public engine::IFrameStep
{
    REFLECTED(PreventDeselectionGroup)
  public:
    void OnStarted() override;
    void OnFrame() override;

  private:
    Ref<engine::SceneObject> _initialSelection, _selection;
};

// A widget's place in a round of widgets.
class TabOrderListing : public engine::Component
{
    REFLECTED(TabOrderListing)
  public:
    std::string alias;
    Ref<TabOrderListing> next, prev;
};

// Knows up to five rounds: for each object its listing, at the same place of the other list. The tab key doesn't lead
// through them yet.
class TabOrderController : public engine::Component
{
    REFLECTED(TabOrderController)
  public:
    static constexpr bool IsEnabled() { return false; }
    static bool IsTabRequested();     // the tab key went down in this frame
    static bool IsInverseRequested(); // backwards
    TabOrderListing* TryGetSelected(const engine::SceneObject* selected) const;

  private:
    std::vector<Ref<TabOrderListing>> cycleA, cycleB, cycleC, cycleD, cycleE;
    std::vector<Ref<engine::SceneObject>> goCycleA, goCycleB, goCycleC, goCycleD, goCycleE;
};
