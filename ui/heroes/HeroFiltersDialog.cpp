#include "ui/heroes/HeroFiltersDialog.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

namespace heroes
{
REFLECT(HeroFilterToggleWidget, engine::Component)
REFLECT(HeroFiltersDialog, ScreenDialogController)

std::string HeroFilterToggleWidget::RoleSpriteName() const
{
    return {};
}
void HeroFilterToggleWidget::AddTo(HeroFilters&) const {}
void HeroFilterToggleWidget::ShowIn(const HeroFilters&) {}
void HeroFilterToggleWidget::ResetWidget() {}
void HeroFilterToggleWidget::Refresh(bool) {}
void HeroFilterToggleWidget::OnCreated() {}

void HeroFiltersDialog::Show(HeroFilters, Callback) {}
void HeroFiltersDialog::ShowInsufficientHeroesError() {}
Task<> HeroFiltersDialog::OnBeginScreen(Any)
{
    return DoneTask();
}
} // namespace heroes
