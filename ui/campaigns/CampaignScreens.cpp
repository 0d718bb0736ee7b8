// Gives the layers below access to the campaign screens.
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "services/GameService.h"
#include "services/campaigns/Level.h"
#include "shell/above/ICampaignScreens.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/campaigns/ChallengeModeScreen.h"
#include "ui/campaigns/ChapterSelectScreen.h"
#include "ui/campaigns/LevelSelectScreen.h"
#include "ui/campaigns/TeamSelectScreen.h"

namespace campaigns
{
template <class T>
static T* CurrentScreen()
{
    return dynamic_cast<T*>(The<ScreenDirector>().GetCurrentScreen());
}

class CampaignScreens : public GameService, public ICampaignScreens
{
  public:
    CampaignScreens() { ServicesManager::Share<ICampaignScreens>(this); }

    Task<> ShowChapters(std::string campaignId, Instruction instruction) override
    {
        const auto* campaign = Level::GetCampaignData(campaignId);
        return campaign && Level::IsChallengeModeCampaign(*campaign)
                   ? ShowUnlockedRoute("ui-screen-challenge_mode", NavigationInstruction::From(campaignId))
                   : ChapterSelectScreen::Show(std::move(campaignId), std::move(instruction));
    }

    Task<> ShowLevels(std::string campaignId, Instruction instruction) override
    {
        const auto* campaign = Level::GetCampaignData(campaignId);
        if (campaign && Level::IsChallengeModeCampaign(*campaign))
            return ShowFloors(std::move(campaignId), instruction ? instruction->Dequeue() : "");
        auto* map = CurrentScreen<LevelSelectScreen>();
        if (!map || map->LevelCampaignID() != campaignId)
            return LevelSelectScreen::Show(std::move(campaignId), std::move(instruction));
        return ShowRoute(map->GetScreenConst(), std::move(instruction)); // navigates within the open map
    }

    Task<> ShowTeamSelect(std::string levelId, bool isAuto) override
    {
        return TeamSelectScreen::Show(std::move(levelId), isAuto);
    }

    void SelectLevel(const std::string& levelId, bool opens) override
    {
        const auto* level = Level::GetLevelData(levelId);
        if (auto* tower = CurrentScreen<ChallengeModeScreen>(); tower && level) tower->SelectLevel(*level);
        if (auto* map = CurrentScreen<LevelSelectScreen>()) map->PreselectLevel(levelId, opens).Forget();
    }

  private:
    Task<> ShowFloors(std::string campaignId, std::string levelId)
    {
        if (!CurrentScreen<ChallengeModeScreen>()) co_await ShowChapters(std::move(campaignId), nullptr);
        if (!levelId.empty()) SelectLevel(levelId, false);
    }
};

static const MadeForPlayer<CampaignScreens> screens;
} // namespace campaigns
