#include "ui/heroes/HeroFiltersDialog.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Words.h"
#include "services/heroes/Hero.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/FloatingMessage.h"
#include "widgets/ShowDialog.h"
#include <algorithm>

namespace heroes
{
REFLECT_ENUM(HeroFilterToggleType, Role, SubRole, Element)
REFLECT(HeroFilterToggleWidget, engine::Component, Field(_toggle), Field(_label), Field(_filterType), Field(_role),
        Field(_subRole), Field(_element))
REFLECT(HeroFiltersDialog, ScreenDialogController, Field(_confirmButton), Method(ConfirmPressed), Method(ResetPressed),
        Field(_toggles))

void ShowOnButton(const HeroFilters& filters, ThemedZorvikButton& button)
{
    button.SetTheme(filters == HeroFilters() ? "button-purple" : "button-gold");
}

bool HeroFilters::LetPass(const data::HeroDataT& hero) const
{
    const auto passes = [](const auto& wanted, auto value) {
        return wanted.empty() || std::ranges::find(wanted, value) != wanted.end();
    };
    return passes(roles, hero.Role) && passes(subRoles, hero.SubRole) && passes(elements, hero.Element);
}

// --- one value

void HeroFilterToggleWidget::OnCreated()
{
    if (!_label) return;
    _label->SetText(_filterType == HeroFilterToggleType::Role
                        ? Hero::GetRoleInlineSpriteString(_role) + " " + Hero::GetRoleString(_role)
                    : _filterType == HeroFilterToggleType::SubRole
                        ? Hero::GetSubRoleString(_subRole)
                        : "<sprite name=" + ToLower(ToText(_element)) + "> " + Hero::GetElementText(_element));
}

void HeroFilterToggleWidget::AddTo(HeroFilters& filters) const
{
    if (!_toggle || !_toggle->On()) return;
    if (_filterType == HeroFilterToggleType::Role) filters.roles.push_back(_role);
    if (_filterType == HeroFilterToggleType::SubRole) filters.subRoles.push_back(_subRole);
    if (_filterType == HeroFilterToggleType::Element) filters.elements.push_back(_element);
}

void HeroFilterToggleWidget::ShowIn(const HeroFilters& filters)
{
    const auto has = [](const auto& list, auto value) { return std::ranges::find(list, value) != list.end(); };
    Refresh(_filterType == HeroFilterToggleType::Role      ? has(filters.roles, _role)
            : _filterType == HeroFilterToggleType::SubRole ? has(filters.subRoles, _subRole)
                                                           : has(filters.elements, _element));
}

void HeroFilterToggleWidget::ResetWidget()
{
    Refresh(false);
}

void HeroFilterToggleWidget::Refresh(bool isOn)
{
    if (_toggle) _toggle->SetOnSilently(isOn);
}

// --- the dialog

struct FiltersInitData
{
    HeroFilters filters;
    HeroFiltersDialog::Callback onFiltersUpdated;
};

void HeroFiltersDialog::Show(HeroFilters filters, Callback onFiltersUpdated)
{
    ShowDialog("ui-screen-filter", FiltersInitData{std::move(filters), std::move(onFiltersUpdated)});
}

Task<> HeroFiltersDialog::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<FiltersInitData>();
    if (!data) return DoneTask();
    _onFiltersUpdated = data->onFiltersUpdated;
    for (const auto& toggle : _toggles)
        if (toggle) toggle->ShowIn(data->filters);
    return DoneTask();
}

void HeroFiltersDialog::ResetPressed()
{
    for (const auto& toggle : _toggles)
        if (toggle) toggle->ResetWidget();
}

Task<> HeroFiltersDialog::ConfirmPressed()
{
    if (!_onFiltersUpdated) return PopDialog(true);
    HeroFilters filters;
    for (const auto& toggle : _toggles)
        if (toggle) toggle->AddTo(filters);
    _onFiltersUpdated(filters, *this);
    return DoneTask();
}

void HeroFiltersDialog::ShowInsufficientHeroesError()
{
    FloatingMessage::Show(Host(), "msg_no_heroes_match", _confirmButton ? _confirmButton->Host() : nullptr);
}
} // namespace heroes
