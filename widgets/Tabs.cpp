#include "widgets/Tabs.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

using namespace engine;

REFLECT(TabWidget, Component, Field(_onButton), Field(_offButton), Field(_disabledButton), Field(_onText),
        Field(_offText), Field(_disabledText))
REFLECT(TabViewModel, ViewModel, Prop(Title), Prop(Icon), Prop(IsSelected), Prop(TabPressedCommand))
REFLECT(TabView, UIViewBase, Field(_title))

// --- a button with a face for each state

void TabWidget::OnEnabled()
{
    _onButton->SetAction<&TabWidget::OnButtonClick>(this);
    _offButton->SetAction<&TabWidget::OffButtonClick>(this);
    if (_disabledButton) _disabledButton->SetAction<&TabWidget::DisabledButtonClick>(this);
}

ZorvikButton* TabWidget::Face(TabState state) const
{
    return (state == TabState::On ? _onButton : state == TabState::Off ? _offButton : _disabledButton).Get();
}

bool TabWidget::IsOn() const
{
    return _onButton && _onButton->Host()->ActiveSelf();
}

void TabWidget::SetTabState(TabState state)
{
    if (!Face(state)) return;
    for (const TabState each : {TabState::On, TabState::Off, TabState::Disabled})
        if (ZorvikButton* face = Face(each); face && each != state) face->Host()->SetActive(false);
    Face(state)->Host()->SetActive(true); // after the other faces, which may carry the same tag
}

void TabWidget::SetTabInfo(int index, std::string tabId)
{
    _index = index;
    _tabId = std::move(tabId);
}

void TabWidget::SetClickActions(Click onClick, Click offClick)
{
    _onClickAction = std::move(onClick);
    _offClickAction = std::move(offClick);
}

void TabWidget::OnButtonClick()
{
    if (_onClickAction)
        _onClickAction(_index, _tabId);
    else
        SetTabState(false);
}

void TabWidget::OffButtonClick()
{
    if (_offClickAction)
        _offClickAction(_index, _tabId);
    else
        SetTabState(true);
}

void TabWidget::SetText(const std::string& text)
{
    SetText(text, text);
    if (_disabledText) _disabledText->SetText(text);
}

void TabWidget::SetText(const std::string& textOn, const std::string& textOff)
{
    if (_onText) _onText->SetText(textOn);
    if (_offText) _offText->SetText(textOff);
}

// --- view models

void TabViewModel::OnCreated()
{
    SetTabPressedCommand(Command::To<&TabViewModel::OnTabPressed>(this));
    TabPressed::RegisterListener<&TabViewModel::OnTabSelected>(this);
}

TabModel* TabViewModel::Tab() const
{
    const auto* model = Model().Get<std::shared_ptr<TabModel>>();
    return model ? model->get() : nullptr;
}

void TabViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    Refresh();
}

void TabViewModel::Refresh()
{
    const TabModel* tab = Tab();
    if (!tab) return;
    SetTitle(Translate(tab->Title));
    SetIcon(tab->Icon);
    SetIsSelected(tab->IsSelected);
}

Task<> TabViewModel::OnTabPressed()
{
    if (const TabModel* tab = Tab()) TabPressed::Fire(tab->Data);
    return DoneTask();
}

void TabViewModel::OnTabSelected(const Any& data)
{
    TabModel* tab = Tab();
    if (tab) SetIsSelected(tab->IsSelected = tab->Data == data);
}

void TabView::OnInitialize()
{
    BindText("Title", _title->Host());
}
