#pragma once
// The dialog in which the player chooses which heroes a list shows.
//
//     HeroFiltersDialog::Show(_filters, HeroFiltersDialog::Callback::To<&BarracksScreen::OnFilters>(this));
//
// The callback must close the dialog if any hero passes the filters, or else call its ShowInsufficientHeroesError.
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
// The filters of a list of heroes. An empty vector lets all heroes pass.
struct HeroFilters
{
    std::vector<data::Role> roles;
    std::vector<data::SubRole> subRoles;
    std::vector<data::ElementSystemTypes> elements;

    bool LetPass(const data::HeroDataT& hero) const;
    friend bool operator==(const HeroFilters&, const HeroFilters&) = default;
};

// Highlights the button that opens the filters while any of them is set.
void ShowOnButton(const HeroFilters& filters, ThemedZorvikButton& button);

enum class HeroFilterToggleType
{
    Role,
    SubRole,
    Element
};

// A toggle in the dialog for one value, with its picture and name.
class HeroFilterToggleWidget : public engine::Component
{
    REFLECTED(HeroFilterToggleWidget)
  public:
    HeroFilterToggleType FilterType() const { return _filterType; }

    void AddTo(HeroFilters& filters) const;  // adds its value if the toggle is on
    void ShowIn(const HeroFilters& filters); // switches the toggle on if its value is among the filters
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
