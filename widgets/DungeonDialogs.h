#pragma once
// Dungeons that are locked or closed.
//
//     DungeonClosedDialog::Show(level.CampaignId);
#include "ZorvikCore/DateTime.h"
#include "widgets/GenericDialog.h"

class ThemedZorvikTextButton;

// Sells the pass to a dungeon.
class UnlockDungeonDialog : public ScreenDialogController
{
    REFLECTED(UnlockDungeonDialog)
  public:
    static void Show(std::string campaignId);
    static std::string GetDuration(TimeSpan span); // "24 hours"

    Task<> OnBeginScreen(Any userData) override;

  private:
    void ConfirmPressed();
    Task<> Buy();

    Ref<ZorvikText> _bodyText;
    Ref<ThemedZorvikTextButton> _confirmButton;
    std::string _campaignId;
    bool _isBuying = false;
};

// Tells when a closed dungeon opens next.
namespace DungeonClosedDialog
{
struct Text
{
    std::string title, body;
};

Text GetDungeonClosedDialogText(const std::string& campaignId);
void Show(const std::string& campaignId, Delegate<void()> onDone = {});
} // namespace DungeonClosedDialog
