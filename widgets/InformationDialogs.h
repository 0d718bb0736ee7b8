#pragma once
// Dialogs that explain something: a material and where it is found, the odds of a book, the elements.
#include "engine/scene/Component.h"
#include "widgets/GenericDialog.h"

namespace engine
{
class Image;
}
class ZorvikButton;

// A place where a material is found.
struct MaterialLocationInfo
{
    std::string TitleString;
    std::string Rarity; // how likely, in words
    std::string GoToLocation;
    std::string CampaignId; // set if the place is a level or a campaign
    bool GoToForceLocked = false;
};
std::vector<MaterialLocationInfo> ParseMatObtainInfoSting(std::string_view currencyId);

class MatLocationInfoCell : public engine::Component
{
    REFLECTED(MatLocationInfoCell)
  public:
    void Init(const MaterialLocationInfo& place);
    void Disable();

  private:
    void GoToLocation();

    Ref<ZorvikText> _levelOrCampaignTitleText, _oddsText, _goText;
    Ref<ZorvikButton> _goButton;
    std::string _goToLocation;
};

class MaterialInfoDialog : public ScreenDialogController, public engine::IFrameStep
{
    REFLECTED(MaterialInfoDialog)
  public:
    static Task<> Show(std::string materialId); // the id of a currency; ends when the dialog is gone

    Task<> OnBeginScreen(Any userData) override;
    void OnFrame() override;

  private:
    void UpdateDialog();

    Ref<ZorvikText> _title, _body, _ownText, _opensInText;
    Ref<engine::Image> _icon;
    std::vector<Ref<engine::SceneObject>> _howToObtainHideObj;
    std::vector<Ref<MatLocationInfoCell>> _matLocationInfoCells;
    std::string _owershipFormatId, _materialId;
    double _lastUpdateTime = -1;
};

class SummonRatesDialog : public ScreenDialogController
{
    REFLECTED(SummonRatesDialog)
  public:
    static Task<> Show(std::string tomeId); // ends when the dialog is open

    Task<> OnBeginScreen(Any userData) override;

  private:
    std::vector<Ref<ZorvikText>> _rgbRatesText, _ldRatesText, _combinedRates;
};

class ElementInformationDialog : public ScreenDialogController
{
    REFLECTED(ElementInformationDialog)
  public:
    static void Show();
};
