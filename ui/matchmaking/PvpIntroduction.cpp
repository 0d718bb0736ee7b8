#include "ui/matchmaking/PvpIntroduction.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoNetworking/game/battles_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Reflect.h"
#include "battle/game/GameplayLoadingService.h"
#include "services/Mark.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/heroes/HeroService.h"
#include "services/rewards/LevelLoot.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/DungeonDialogs.h"
#include "widgets/Navigation.h"

using battle::GameplayLoadingService;
using battle::LevelLoadData;
using gamemsg::StartBattleResult;

namespace matchmaking
{
REFLECT(PvpIntroductionViewModel, ViewModel, Prop(Title), Prop(Description), Prop(ItemTitle), Prop(ItemDescription),
        Prop(Sprite), Read(Rewards), Prop(BattleCommand))
REFLECT(PvpIntroductionDialogController, ScreenDialogController, Field(_model))

// Opens the introduction for a tutorial, whose instruction names the level.
static Task<> ShowLevel(Instruction instruction)
{
    co_await PvpIntroductionDialogController::Show(instruction ? instruction->Dequeue() : "");
}

static const Route route{"ui-screen-pvp_introduction", &ShowLevel, {.reachedFrom = Route::Buttons}};

static constexpr std::size_t mostRewards = 3;

Task<> PvpIntroductionViewModel::FetchData(std::string levelId)
{
    SetTitle(Translate("pvp_introduction_title"));
    SetDescription(Translate("pvp_introduction_desc"));
    SetBattleCommand(engine::Command::To<&PvpIntroductionViewModel::OnBattleCommand>(this));
    _levelData = Level::GetLevelData(levelId);
    if (!_levelData) co_return;
    SetSprite(_levelData->BossIconOverride);
    SetItemTitle(Translate(_levelData->TitleId));
    SetItemDescription(Translate(_levelData->Description));
    const auto loot = co_await LevelLoot::GetLevelPotentialRewardsDisplayData(_levelData);
    if (!loot) co_return;
    std::vector<std::shared_ptr<RewardModel>> rewards;
    for (const LootDisplayData& one : loot->GetAllCollapsedAndSorted(false))
        if (rewards.size() < mostRewards)
            rewards.push_back(
                RewardModel::FromLootReward(LootReward(one.GetLootType(), one.GetLootId(), one.GetTotalAmount())));
    Rewards()->Assign(std::move(rewards));
}

Task<> PvpIntroductionViewModel::OnBattleCommand()
{
    if (_levelData && !_processingBattleStart) StartBattle().Forget();
    return DoneTask();
}

Task<> PvpIntroductionViewModel::StartBattle()
{
    const Mark processing(_processingBattleStart);
    const auto team = The<HeroService>().GetDefaultTeam();
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(); // the player can't leave while paying for a battle
    const auto reply = co_await The<WorldService>().StartBattle(_levelData->Id, false, {});
    if (reply->Result == StartBattleResult::Started)
    {
        The<WorldService>().StoreMultiplayerInfo(_levelData->Id, team ? team->Id : std::string(), true);
        GameplayLoadingService::LoadAndPlayLevel(LevelLoadData::LocalLoad(_levelData->Id, std::vector<HeroUniqueId>(),
                                                                          reply->BattleId, false,
                                                                          sim::GameMode::PlayerVsPlayer))
            .Forget();
    }
    else
    {
        if (reply->Result != StartBattleResult::ErrorNotEnoughCurrency)
            Logger::Error("PvP Intro Start Battle Issue", Owner::Default,
                          {{"Result", std::string(ToText(reply->Result))}});
        ExplainBattleRefusal(*_levelData, reply->Result);
    }
}

Task<bool> PvpIntroductionDialogController::Show(std::string levelId)
{
    co_await The<ScreenDirector>().PushDialogWithAddress("ui-screen-pvp_introduction", false, std::move(levelId));
    co_return true;
}

Task<> PvpIntroductionDialogController::WillBeginScreen(Any userData)
{
    const auto* levelId = userData.Get<std::string>();
    return _model->FetchData(levelId ? *levelId : "");
}
} // namespace matchmaking
