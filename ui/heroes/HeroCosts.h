#pragma once
// Prices as chips: the player's balance and the price, red where he has too little.
//
//     LIST_PROPERTY(CostRecord, Cost)           // and the template binds it with "cell-hero_cost"
//
// A tapped chip tells about its currency, in dialogs more briefly. A tap on a place for a hero is for the page, which
// hears CostItemTapped.
#include "toolkit/ui/ObservableList.h"
#include "toolkit/ui/ViewModel.h"
#include "ui/heroes/HeroRecords.h"

class ZorvikText;

namespace engine
{
class Image;
}

namespace heroes
{
struct CostItemTapped : Event<CostItemTapped, const CostRecord&>
{
};

class CostViewModel : public ViewModel
{
    REFLECTED(CostViewModel)
  public:
    void OnCreated() override;
    void SetModel(const Any& cost) override; // a CostRecord

    PROPERTY(std::string, Icon)
    PROPERTY(std::string, Amount)
    PROPERTY(bool, IsFreePlace) // for a hero whom the player still has to choose

  private:
    void OnTapped();
    void ShowTooltip();

    CostRecord _cost;
};

// Tells where the first currency comes from of which the player has too little. False where he can pay all.
bool ShowWhatIsMissing(const CostRecords& costs);

// One requirement that a template names, kept current.
// No template has it so far.
class MatRequirementWidget : public engine::Component
{
    REFLECTED(MatRequirementWidget)
  public:
    enum class RequirementType
    {
        Currency,
        Level, // the highest one among the player's heroes of that id
        Evolution
    };

    using Callback = Delegate<void(MatRequirementWidget&)>;

    void Init(RequirementType type, std::string materialId, int amount, Callback onClicked);
    const std::string& MaterialId() const { return _materialId; }
    int AmountRequired() const { return _requiredAmount; }

    void OnEnabled() override;

  private:
    void SetUpCurrency();
    Task<> ShowIcon();
    void ShowAmount(int owned, const std::string& text);
    void OnCurrencyChanged(const std::string& id, int balance);
    void OnClicked();

    Ref<ZorvikText> _text;
    Ref<engine::Image> _icon;
    std::string _materialId, _tooltipName, _tooltipDesc;
    std::string _textFormat = "<color={0}>{1} / {2}</color>";
    int _requiredAmount = 0;
    Callback _onClicked;
};
} // namespace heroes
