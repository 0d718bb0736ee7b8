#pragma once
// The screen that PvpTeamSelect opens.
#include "services/above/ITutorialLoader.h"
#include "toolkit/screens/ScreenController.h"
#include "ui/matchmaking/PvpTeamSelect.h"
#include "ui/matchmaking/TeamSelectViewModel.h"

class ThemedZorvikTextButton;
class ZorvikText;

namespace matchmaking
{
class MatchTypeChoice;

class PVPTeamSelectViewModel : public TeamSelectViewModel
{
    REFLECTED(PVPTeamSelectViewModel)
  public:
    bool ForceAi = false;
    bool PlayRemote = true; // play a match from the queue, not a battle on this device

    void OnCreated() override;

    PvPMatchType MatchType() const;

  private:
    CurrencyPair BattleCurrency() const override;
    bool SkipCurrencyCheck() const override { return MatchType() == PvPMatchType::PrivateMatch; }
    Task<> OnBattleStart() override;
    Task<> StartAiBattle();
    void OnMatchCodeEntered(const std::string& code) { _matchCode = code; }

    std::string _matchCode; // the last code that was typed, as the default
    Ref<MatchTypeChoice> _matchTypes;
};

class PVPTeamSelectScreenController : public ScreenController, public ITutorialLoader
{
    REFLECTED(PVPTeamSelectScreenController)
  public:
    struct InitData
    {
        std::string levelId;
        bool forceAi = false, playRemote = true;
        PvPMatchType matchType = PvPMatchType::QuickMatch;
    };

    Task<> OnPreloadScreen(Any userData) override;
    Task<> OnBeginScreen(Any userData) override;
    void ScreenDidAppear(bool isFirstAppearance) override;

    std::string TutorialScreen() const override { return GetScreenConst(); }
    ForceEndTutorialStyles TutorialStyle() const override { return ForceEndTutorialStyles::NonCombat; }
    bool SkipTutorialCheck() const override;

  private:
    void ShowButton();

    Ref<PVPTeamSelectViewModel> _viewModel;
    Ref<MatchTypeChoice> _matchTypes;
    Ref<ThemedZorvikTextButton> _battleButton;
    Ref<ZorvikText> _title;
};
} // namespace matchmaking
