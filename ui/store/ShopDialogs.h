#pragma once
// The dialogs that sell something, over whatever screen is there. Layers below ask for them by IShopDialogs.
#include "services/above/IShopDialogs.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/store/ShopController.h"

namespace store
{
// One offer, large, with a button that shows the heroes in it.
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
        std::shared_ptr<Answer> answer; // read when the dialog has gone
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
    int _timeoutSeconds = 0; // the shown seconds
};

// The offers that bring one currency.
class ShopInlineDialog : public ScreenDialogController
{
    REFLECTED(ShopInlineDialog)
  public:
    struct InitData
    {
        std::string currencyId;
        int needed = 0; // with so much of it, the player goes on with what he was at
    };

    // Ends when the player has left this dialog, and the dialogs below it. False if there was nothing to sell.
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
