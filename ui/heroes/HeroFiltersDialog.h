#pragma once
// Chooses which heroes a list shows.
//
//     HeroFiltersDialog::Show(_filters, HeroFiltersDialog::Callback::To<&Barracks::OnFilters>(this));
//
// The callback closes the dialog if some hero is left, or calls its ShowInsufficientHeroesError.
#include "KeltoGameDataTypes/Enums.h"
#include "engine/ui/Controls.h"
#include "widgets/GenericDialog.h"

class ThemedZorvikButton;

namespace data
{
struct HeroDataT;
}

namespace heroes
{
// An empty list lets all heroes pass.
struct HeroFilters
{
    std::vector<data::Role> roles;
    std::vector<data::SubRole> subRoles;
    std::vector<data::ElementSystemTypes> elements;

    bool LetPass(const data::HeroDataT& hero) const;
    friend bool operator==(const HeroFilters&, const HeroFilters&) = default;
};

// Lights the button that leads to the filters while these hide some hero.
void ShowOnButton(const HeroFilters& filters, ThemedZorvikButton& button);

enum class HeroFilterToggleType
{
    Role,
    SubRole,
    Element
};

// One value in the dialog: its picture and name.
class HeroFilterToggleWidget : public engine::Component
{
    REFLECTED(HeroFilterToggleWidget)
  public:
    HeroFilterToggleType FilterType() const { return _filterType; }

    void AddTo(HeroFilters& filters) const;  // if the toggle is on
    void ShowIn(const HeroFilters& filters); // the toggle is on if its value is among the filters
    void ResetWidget();
    void Refresh(bool isOn);

    void OnCreated() override;

  private:
    Ref<engine::Toggle> _toggle;
    Ref<ZorvikText> _label;
    HeroFilterToggleType _filterType{};
    data::Role _role{};
    data::SubRole _subRole{};
    data::ElementSystemTypes _element{};
};

class HeroFiltersDialog : public ScreenDialogController
{
    REFLECTED(HeroFiltersDialog)
  public:
    using Callback = Delegate<void(const HeroFilters&, HeroFiltersDialog&)>;

    static void Show(HeroFilters filters, Callback onFiltersUpdated);
    void ShowInsufficientHeroesError();

    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> ConfirmPressed();
    void ResetPressed();

    Ref<ZorvikButton> _confirmButton;
    std::vector<Ref<HeroFilterToggleWidget>> _toggles;
    Callback _onFiltersUpdated;
};
} // namespace heroes
