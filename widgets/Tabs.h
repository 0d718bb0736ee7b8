#pragma once
// Rows of tabs. TabWidget is a button with a face for each state; the row's owner sets the states:
//
//     for (int i = 0; i < 3; i++)
//     {
//         _tabs[i]->SetTabInfo(i, ids[i]);
//         _tabs[i]->SetClickActions({}, TabWidget::Click::To<&Screen::OnTab>(this));
//     }
//
// If the tabs are a list of view models, their pages listen to TabPressed, whose data identifies the tab.
#include "engine/ui/Command.h"
#include "toolkit/ui/UIView.h"

class ZorvikButton;
class ZorvikText;

class TabWidget : public engine::Component
{
    REFLECTED(TabWidget)
  public:
    enum class TabState
    {
        On,
        Off,
        Disabled
    };

    using Click = Delegate<void(int index, const std::string& tabId)>;

    bool IsOn() const;
    void SetTabState(bool on) { SetTabState(on ? TabState::On : TabState::Off); }
    void SetTabState(TabState state); // ignored if there is no face for the state

    void SetTabInfo(int index, std::string tabId);
    void SetTabIndex(int index) { _index = index; }
    int Index() const { return _index; }
    const std::string& TabId() const { return _tabId; }

    // What a press of the tab does, by its face. Without an action, the tab turns itself on and off.
    void SetClickActions(Click onClick, Click offClick);
    void SetDisabledAction(Delegate<void()> onClickDisabled) { _disabledClickAction = std::move(onClickDisabled); }

    void SetText(const std::string& text);
    void SetText(const std::string& textOn, const std::string& textOff);

    void OnEnabled() override;

  private:
    ZorvikButton* Face(TabState state) const;
    void OnButtonClick();
    void OffButtonClick();
    void DisabledButtonClick() { _disabledClickAction(); }

    Ref<ZorvikButton> _onButton, _offButton, _disabledButton;
    Ref<ZorvikText> _onText, _offText, _disabledText;
    int _index = 0;
    std::string _tabId;
    Click _onClickAction, _offClickAction;
    Delegate<void()> _disabledClickAction;
};

struct TabModel
{
    std::string Title; // a key, or a plain text
    std::string Icon;
    Any Data; // identifies the tab
    bool IsSelected = false;
};

struct TabPressed : Event<TabPressed, const Any& /*the tab's data*/>
{
};

// Its Model is a std::shared_ptr<TabModel>. Every tab hears every press, so rows of tabs must not share their data.
class TabViewModel : public ViewModel
{
    REFLECTED(TabViewModel)
  public:
    void SetModel(const Any& model) override;

    PROPERTY(std::string, Title)
    PROPERTY(std::string, Icon)
    PROPERTY(bool, IsSelected)
    PROPERTY(std::shared_ptr<engine::Command>, TabPressedCommand)

    void OnCreated() override;

  protected:
    virtual void Refresh();
    virtual Task<> OnTabPressed();

  private:
    TabModel* Tab() const;
    void OnTabSelected(const Any& data);
};

class TabView : public UIView<TabViewModel>
{
    REFLECTED(TabView)
  protected:
    void OnInitialize() override;

  private:
    Ref<ZorvikText> _title;
};
