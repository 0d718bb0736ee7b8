#include "ui/heroes/HeroTabs.h"
#include "ZorvikCore/Logger.h"
#include "engine/motion/ClipPlayer.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include <stdexcept>

using namespace engine;

namespace heroes
{
REFLECT(BadgedTabWidget, Component, Field(_toggle), Field(_disabled), Field(_badge))
REFLECT(HeroTabs, Component, Field(_tabTemplate), Field(_tabsParent), Prop(ActiveTabIndex))

// --- a tab

void BadgedTabWidget::OnCreated()
{
    if (_toggle) _toggle->SetOnTabClickedAction(Delegate<void(bool)>::To<&BadgedTabWidget::OnTabClicked>(this));
    if (_disabled) _disabled->SetAction<&BadgedTabWidget::OnDisabledClicked>(this);
}

Task<> BadgedTabWidget::Initialize(std::string iconAddress, std::string localizationKey)
{
    const auto icon = co_await LoadForWidget<Sprite>(Host(), std::move(iconAddress), "ui_menus");
    const auto dress = [&](const auto& control) {
        if (!control) return;
        control->SetSprite(icon);
        control->SetLocalizedString(localizationKey);
    };
    dress(_toggle);
    dress(_disabled);
}

void BadgedTabWidget::Activate()
{
    if (_toggle) _toggle->SetOn(true);
}

void BadgedTabWidget::Deactivate()
{
    if (_toggle) _toggle->SetOn(false);
}

void BadgedTabWidget::EnableBadge(bool enable)
{
    SetShown(_badge, enable);
}

void BadgedTabWidget::SetTabState(TabState state)
{
    const bool isDisabled = state == TabState::Disabled;
    if (isDisabled ? !_disabled : !_toggle) return;
    SetShown(_toggle, !isDisabled);
    SetShown(_disabled, isDisabled);
    if (!isDisabled) _toggle->SetOn(state == TabState::On);
}

void BadgedTabWidget::OnTabClicked(bool isOn)
{
    if (auto* player = Host()->Get<ClipPlayer>()) player->Play(isOn ? "tab-hero-on" : "tab-hero-off");
    (isOn ? OnTabActivated : OnTabDeactivated).Fire(TabIndex);
}

// --- all of them

BadgedTabWidget& HeroTabs::AddTab(std::string iconAddress, std::string localizationKey, IsBadgeEnabled isBadgeEnabled)
{
    if (!_tabTemplate) throw std::invalid_argument("Tabs are made from a template");
    if (!_tabsParent)
    {
        Logger::Warning("Tabs have no parent", Owner::Default, {{"strip", Host()->Name()}});
        _tabsParent = Host();
    }
    auto& tab = Copy(*_tabTemplate->Root(), _tabsParent.Get())->Need<BadgedTabWidget>();
    tab.OnTabActivated.Add<&HeroTabs::OnTabActivated>(this);
    tab.TabIndex = static_cast<int>(_tabs.size());
    tab.Initialize(std::move(iconAddress), std::move(localizationKey)).Forget();
    _tabs.emplace_back(&tab, std::move(isBadgeEnabled));
    return tab;
}

void HeroTabs::ActivateTab(int index)
{
    if (index < 0 || index == _activeTab || index >= std::ssize(_tabs)) return;
    _tabs[static_cast<std::size_t>(index)].first->Activate();
    _activeTab = index;
}

void HeroTabs::OnTabActivated(int index)
{
    _activeTab = index;
    for (const auto& [tab, _] : _tabs)
        if (tab->TabIndex == index)
            tab->Activate(); // needed for presses by a tutorial, which don't switch the toggle
        else
            tab->Deactivate();
}

void HeroTabs::RefreshBadges()
{
    for (const auto& [tab, isBadgeEnabled] : _tabs) tab->EnableBadge(isBadgeEnabled(tab->TabIndex));
}

void HeroTabs::Clear()
{
    for (const auto& [tab, _] : _tabs) Destroy(tab->Host());
    _tabs.clear();
}
} // namespace heroes
