#pragma once
// Dialogs about dungeons that are locked or closed, and about levels that can't start.
//
//     DungeonClosedDialog::Show(level.CampaignId);
//     if (reply->Result != StartBattleResult::Started) ExplainBattleRefusal(level, reply->Result);
#include "ZorvikCore/DateTime.h"
#include "widgets/GenericDialog.h"

class ThemedZorvikTextButton;

namespace data
{
struct LevelDataT;
}

namespace gamemsg
{
enum class StartBattleResult : std::int8_t;
}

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

// Says when a closed dungeon opens next.
namespace DungeonClosedDialog
{
struct Text
{
    std::string title, body;
};

Text GetDungeonClosedDialogText(const std::string& campaignId);
void Show(const std::string& campaignId, Delegate<void()> onDone = {});
} // namespace DungeonClosedDialog

// Says why the server refuses a battle: what the player lacks, or that a dungeon has closed.
void ExplainBattleRefusal(const data::LevelDataT& level, gamemsg::StartBattleResult reason);
