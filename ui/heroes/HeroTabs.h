#pragma once
// The strip of tabs on the hero screen, all made from one template:
//
//     BadgedTabWidget& tab = _strip->AddTab("atlas-icons[skills]", "title_skills",
//                                           HeroTabs::IsBadgeEnabled::To<&HeroScreen::HasDot>(this));
//     tab.OnTabActivated.Add<&HeroScreen::OnTabActivated>(this);
//     _strip->ActivateTab(0);
//
// Tabs are identified by their place in the strip, from 0.
#include "engine/assets/Template.h"
#include "widgets/Tabs.h"
#include "widgets/ThemedZorvikToggle.h"

namespace heroes
{
class BadgedTabWidget : public engine::Component
{
    REFLECTED(BadgedTabWidget)
  public:
    using TabState = TabWidget::TabState;

    int TabIndex = 0;
    engine::Signal<int> OnTabActivated, OnTabDeactivated, OnClickedWhileDisabled;

    Task<> Initialize(std::string iconAddress, std::string localizationKey);
    void Activate();
    void Deactivate();
    void EnableBadge(bool enable);
    void SetTabState(bool on) { SetTabState(on ? TabState::On : TabState::Off); }
    void SetTabState(TabState state); // does nothing if the tab has no control for this state

    void OnCreated() override;

  private:
    void OnTabClicked(bool isOn);
    void OnDisabledClicked() { OnClickedWhileDisabled.Fire(TabIndex); }

    Ref<ThemedZorvikIconTextToggle> _toggle;
    Ref<ThemedZorvikIconTextButton> _disabled;
    Ref<engine::SceneObject> _badge;
};

class HeroTabs : public engine::Component
{
    REFLECTED(HeroTabs)
  public:
    using IsBadgeEnabled = Delegate<bool(int index)>;

    BadgedTabWidget& AddTab(std::string iconAddress, std::string localizationKey, IsBadgeEnabled isBadgeEnabled);
    int ActiveTabIndex() const { return _activeTab; } // -1 before a tab is activated
    void SetActiveTabIndex(int index) { ActivateTab(index); }
    void ActivateTab(int index); // ignores an unknown index
    void RefreshBadges();
    void Clear();

  private:
    void OnTabActivated(int index);

    engine::Share<engine::Template> _tabTemplate;
    Ref<engine::SceneObject> _tabsParent;
    std::vector<std::pair<Ref<BadgedTabWidget>, IsBadgeEnabled>> _tabs;
    int _activeTab = -1;
};
} // namespace heroes
