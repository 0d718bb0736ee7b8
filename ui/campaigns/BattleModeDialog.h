#pragma once
// The choice of a battle mode: the story, dungeons, the tower, or other players. Closed modes are marked.
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "widgets/NavigationController.h"

class ThemedZorvikTextButton;

namespace campaigns
{
class BattleModeDialog : public ScreenDialogController,
                         public INavigatable,
                         public IHasNavigationController,
                         public ITutorialLoader
{
    REFLECTED(BattleModeDialog)
  public:
    static Task<> Show(Instruction instruction);

    Task<bool> TryNavigate(std::string key, Instruction instruction) override; // a mode, open or closed: "dungeon"
    Tag GetBackButtonTag() const override { return Tag::BattleMode_BackButton; }
    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }

    Task<> WillBeginScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;

  private:
    using Object = Ref<engine::SceneObject>;

    static void ShowMode(const Object& available, const Object& locked, bool isAvailable);
    void ShowPvp();
    Task<> CheckTutorial();

    Task<> OnStoryCampaignButton();
    Task<> OnDungeonButton();
    Task<> OnEquipmentDungeonButton();
    Task<> OnChallengeButton();
    Task<> OnPvpButton();
    Task<> OnQuickBattleButton() { return NavigationController::OnQuickBattleButton(); }

    Ref<ZorvikButton> _pvpButton;
    Ref<ThemedZorvikTextButton> _quickBattleButton;
    Object _availableDungeonRoot, _lockedDungeonRoot, _availableEquipmentDungeonRoot, _lockedEquipmentDungeonRoot,
        _availableChallengeModeRoot, _lockedChallengeModeRoot, _availablePvpRoot, _lockedPvpRoot;
    Ref<ZorvikText> _lockedChallengeModeText;
};
} // namespace campaigns
