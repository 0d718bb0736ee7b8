#include "widgets/ErrorableCheckboxConfirmWidget.h"
#include "engine/scene/SceneObject.h"
#include "toolkit/ui/ZorvikButton.h"
#include <algorithm>

using Widget = ErrorableCheckboxConfirmWidget;
REFLECT(Widget, engine::Component, Field(_toggles), Field(_errorPanel), Field(_undeadButton), Field(_dismissButton),
        Prop(NeedsTicks))

void Widget::OnCreated()
{
    for (const auto& toggle : _toggles)
        if (toggle) toggle->changed.Add<&Widget::OnToggled>(this);
    if (_errorPanel) _errorPanel->SetActive(false);
    if (_dismissButton) _dismissButton->SetAction<&Widget::Dismiss>(this);
    auto* button = _undeadButton.Get();
    if (!button) return;
    const auto action = [this]<auto M>() {
        return ButtonAction(this, [this] {
            (this->*M)();
            return DoneTask();
        });
    };
    button->SetIsButtonDisabledDelegate(Delegate<bool()>::To<&Widget::IsButtonDisabled>(this));
    button->SetDisabledButtonAction(action.operator()<&Widget::OnDisabledButtonPress>());
    button->SetNormalButtonAction(action.operator()<&Widget::OnNormalButtonPress>());
    button->Show(true);
}

bool Widget::IsButtonDisabled() const
{
    return _needsTicks && !std::ranges::all_of(_toggles, [](const auto& toggle) { return !toggle || toggle->On(); });
}

void Widget::SetNeedsTicks(bool needsTicks)
{
    _needsTicks = needsTicks;
    OnToggled(true);
}

void Widget::OnToggled(bool)
{
    if (_undeadButton) _undeadButton->Refresh();
    if (_errorPanel) _errorPanel->SetActive(false);
}

void Widget::OnDisabledButtonPress()
{
    if (_errorPanel) _errorPanel->SetActive(true);
}

void Widget::OnNormalButtonPress()
{
    _confirmed.Set(true);
}

void Widget::Dismiss()
{
    _dismissButton->Host()->SetActive(false);
}
