#pragma once
// The dialogs that sell something, on top of any screen. Layers below open them through IShopDialogs.
#include "services/above/IShopDialogs.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/store/ShopController.h"

namespace store
{
// A dialog with one large offer, and a button that shows the heroes in it.
class ShopOfferDetailDialog : public ScreenDialogController, public IOfferHost, public engine::IFrameStep
{
    REFLECTED(ShopOfferDetailDialog)
  public:
    enum class Answer
    {
        Cancel,
        Buy,
        ShowHeroes
    };

    struct InitData
    {
        OfferRow storeOfferData = nullptr;
        std::shared_ptr<Answer> answer; // read after the dialog has closed
        DateTime timeoutAt;             // by the device's clock; no offer has such a deadline so far
    };

    static OfferDetail Show(OfferRow offer);

    Task<> OnBeginScreen(Any userData) override;
    void OnFrame() override;

    void OnOfferPressed(OfferRow) override { Close(Answer::Buy); }
    void OnOfferChanged() override { Close(Answer::Cancel); }
    bool ShowsLongSubtitles() const override { return true; }

  private:
    void OnOfferDetailButton() { Close(Answer::ShowHeroes); }
    void Close(Answer answer);

    Ref<ZorvikButton> _detailButton;
    Ref<ShopOfferCellState> _offerState;
    Ref<ZorvikText> _responseTimeoutLabel;
    InitData _initData;
    int _timeoutSeconds = 0; // the number that is shown
};

// A dialog with the offers that contain one currency.
class ShopInlineDialog : public ScreenDialogController
{
    REFLECTED(ShopInlineDialog)
  public:
    struct InitData
    {
        std::string currencyId;
        int needed = 0; // the dialog closes once the player has this amount
    };

    // Ends when this dialog and those below it have closed, except the result of a battle. Returns false if the shop is
    // locked, or has nothing to sell.
    static Task<bool> Show(InitData init);

    Task<> OnBeginScreen(Any userData) override;

  private:
    void ShowMissing();
    void OnPurchaseEnded();

    Ref<ShopController> _shopController;
    Ref<ZorvikText> _missing;
    InitData _initData;
};
} // namespace store
