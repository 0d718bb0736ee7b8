// Until they are written: they answer "nothing yet".
#include "KeltoNetworking/game/battles_generated.h"
#include "KeltoNetworking/game/campaigns_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "KeltoRules/Equipment.h"
#include "KeltoRules/GridRanges.h"
#include "services/campaigns/Level.h"
#include "services/campaigns/WorldService.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/heroes/HeroVarService.h"
#include "services/heroes/SkillDefinitionService.h"
#include "services/heroes/TargetingService.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#pragma clang diagnostic ignored "-Wunused-parameter"
template <class T>
static T Done()
{
    return DoneTask(typename T::Result());
}

sim::HeroSnapshot Hero::ConvertHeroInstanceToSnapshot(const HeroInstance& hero)
{
    return {};
}
std::vector<sim::HeroSnapshot> Hero::ConvertHeroInstancesToSnapshots(const HeroRecords& heroes)
{
    return {};
}
const data::HeroDataT* Hero::GetHeroData(std::string_view heroId)
{
    return {};
}
const data::HeroDataT* Hero::GetHeroData(const HeroUniqueId& id)
{
    return {};
}
HeroRecord Hero::GetHeroInstance(const HeroUniqueId& id)
{
    return {};
}
std::vector<const data::HeroDataT*> Hero::GetHeroesData(const Ids& ids)
{
    return {};
}
std::vector<const data::HeroDataT*> Hero::GetHeroesData(HeroRecords& heroes)
{
    return {};
}
int Hero::GetMaxEvolution(int natStar)
{
    return {};
}
int Hero::GetMaxAscension(int natStar, int evolution)
{
    return {};
}
int Hero::GetMaxSkillRank(int natStar, int evolution, int ascension)
{
    return {};
}
int Hero::GetLevelCap(const data::HeroDataT* row, int evolution)
{
    return {};
}
int Hero::GetMaxAscensionPossible()
{
    return {};
}
HeroRecord Hero::BuildMaxedHero(std::string_view heroId)
{
    return {};
}
int Hero::GetBaseCost(const HeroInstance& hero)
{
    return {};
}
int Hero::GetAdjustedCost(const HeroInstance& hero)
{
    return {};
}
int Hero::ComputeHeroScore(const sim::HeroSnapshot& hero)
{
    return {};
}
const data::HeroLevelDataT* Hero::GetHeroLevelData(const HeroInstance& hero)
{
    return {};
}
const data::HeroLevelDataT* Hero::GetHeroLevelData(int level, int natStar, int evolution)
{
    return {};
}
const data::HeroEvolutionDataT* Hero::GetNextEvolutionData(const HeroInstance& hero)
{
    return {};
}
const data::HeroAscensionDataT* Hero::GetAscensionData(const HeroInstance& hero)
{
    return {};
}
const data::HeroSkillRankDataT* Hero::GetNextSkillRankData(const HeroInstance& hero)
{
    return {};
}
CurrencyPairs Hero::GetCostToLevelUp(const HeroInstance& hero, int targetLevel)
{
    return {};
}
bool Hero::CanLevelUp(const HeroInstance& hero)
{
    return {};
}
bool Hero::CanAscend(const HeroInstance& hero)
{
    return {};
}
bool Hero::CanEvolve(const HeroInstance& hero)
{
    return {};
}
bool Hero::CanRankUpSkill(const HeroInstance& hero)
{
    return {};
}
bool Hero::HasProgressionAvailable(const HeroInstance& hero)
{
    return {};
}
bool Hero::AreFamiliesCompatible(std::string_view familyA, std::string_view familyB)
{
    return {};
}
bool Hero::IsAutoPlayTeam(const TeamInstance* team)
{
    return {};
}
bool Hero::IsPvpTeam(const TeamInstance* team)
{
    return {};
}
HeroRecords Hero::GetHeroes(const Ids& ids)
{
    return {};
}
HeroRecords Hero::GetHeroes(const TeamInstance& team)
{
    return {};
}
int Hero::GetTeamScore(const Ids& ids)
{
    return {};
}
int Hero::GetTeamScore(const TeamInstance& team)
{
    return {};
}
Task<Hero::Picture> Hero::LoadHeroIcon(const data::HeroDataT* row)
{
    return Done<Task<Hero::Picture>>();
}
Task<Hero::Picture> Hero::LoadHeroTriangleIcon(const data::HeroDataT* row)
{
    return Done<Task<Hero::Picture>>();
}
Task<Hero::Picture> Hero::LoadRoleIcon(data::Role role)
{
    return Done<Task<Hero::Picture>>();
}
Task<Hero::Picture> Hero::LoadAttributeIcon(data::ElementSystemTypes element)
{
    return Done<Task<Hero::Picture>>();
}
Task<Hero::Picture> Hero::LoadPlacementIcon(data::EntityPlacementFlags placement)
{
    return Done<Task<Hero::Picture>>();
}
Task<std::map<data::Role, Hero::Picture>> Hero::LoadRoleIcons(std::string resourceGroup)
{
    return Done<Task<std::map<data::Role, Hero::Picture>>>();
}
Task<std::map<data::ElementSystemTypes, Hero::Picture>> Hero::LoadElementIcons(std::string resourceGroup)
{
    return Done<Task<std::map<data::ElementSystemTypes, Hero::Picture>>>();
}
Task<std::map<Rarity, Hero::Picture>> Hero::LoadRarityFrames(std::string resourceGroup)
{
    return Done<Task<std::map<Rarity, Hero::Picture>>>();
}
std::string Hero::GetRoleIcon(data::Role role)
{
    return {};
}
std::string Hero::GetAttributeIcon(data::ElementSystemTypes element)
{
    return {};
}
std::string Hero::GetPlacementIcon(data::EntityPlacementFlags placement)
{
    return {};
}
std::string Hero::GetRarityFrame(Rarity rarity)
{
    return {};
}
std::string Hero::GetName(const data::HeroDataT* row)
{
    return {};
}
std::string Hero::GetTraitDescription(const data::HeroDataT* row)
{
    return {};
}
std::string Hero::GetRoleString(data::Role role)
{
    return {};
}
std::string Hero::GetRoleInlineSpriteString(data::Role role)
{
    return {};
}
std::string Hero::GetSubRoleString(data::SubRole subRole)
{
    return {};
}
std::string Hero::GetElementText(data::ElementSystemTypes element)
{
    return {};
}
std::string Hero::BuildAscensionStarsString(const data::HeroDataT& row, int ascension, bool inColor)
{
    return {};
}
std::string Hero::BuildAscendedStarsString(const data::HeroDataT& row, int ascension)
{
    return {};
}
std::string Hero::BuildStarsString(int evolution, int ascension, bool inColor)
{
    return {};
}
std::string Hero::GenerateStatDataString(data::StatTypes stat, float value)
{
    return {};
}
void HeroSort::Sort(HeroRecords& heroes, HeroesSortType type, bool descending) {}
const data::LevelDataT* Level::GetLevelData(std::string_view levelId)
{
    return {};
}
const data::CampaignDataT* Level::GetCampaignData(std::string_view campaignId)
{
    return {};
}
bool Level::IsDungeon(std::string_view campaignId)
{
    return {};
}
bool Level::IsDungeon(const data::LevelDataT& level)
{
    return {};
}
bool Level::IsEquipmentDungeon(const data::LevelDataT& level)
{
    return {};
}
bool Level::IsStoryLevel(const data::LevelDataT& level)
{
    return {};
}
bool Level::IsChallengeModeCampaign(const data::CampaignDataT& campaign)
{
    return {};
}
bool Level::IsTestLevel(const data::LevelDataT& level)
{
    return {};
}
bool Level::IsLevelHidden(const data::LevelDataT& level)
{
    return {};
}
bool Level::IsTestCampaign(const data::CampaignDataT& campaign)
{
    return {};
}
bool Level::IsCampaignHidden(const data::CampaignDataT& campaign)
{
    return {};
}
std::optional<data::Difficulty> Level::TryGetCampaignDifficulty(std::string_view campaignId)
{
    return {};
}
std::optional<data::LevelCategory> Level::TryGetLevelCategory(std::string_view levelId)
{
    return {};
}
bool Level::IsDungeonLocked()
{
    return {};
}
bool Level::IsEquipmentDungeonUnlocked()
{
    return {};
}
bool Level::IsChallengeModeUnlocked()
{
    return {};
}
bool Level::IsChallengeModeActive()
{
    return {};
}
int Level::GetLevelIndex(const data::LevelDataT& level)
{
    return {};
}
int Level::GetLevelIndex(std::string_view campaignId, std::string_view levelId)
{
    return {};
}
std::vector<std::string> Level::GetLevelIds(std::string_view campaignId)
{
    return {};
}
const data::LevelDataT* Level::TryGetLevelAtIndex(std::string_view campaignId, int index, bool failureOK)
{
    return {};
}
const data::LevelDataT* Level::GetNextLevel(const data::LevelDataT& level)
{
    return {};
}
std::string Level::GetCampaignFinalLevelId(std::string_view campaignId)
{
    return {};
}
Level::Place Level::GetHighestUnlockedCampaignLevel()
{
    return {};
}
std::string Level::GetLevelEnergyType(const data::LevelDataT& level)
{
    return {};
}
int Level::GetLevelEnergyCost(const data::LevelDataT& level)
{
    return {};
}
std::string Level::ReplaceEnergyTextVariables(std::string text, const data::LevelDataT* level)
{
    return {};
}
std::string Level::GetLevelNumber(const data::LevelDataT& level)
{
    return {};
}
std::string Level::GetLevelTitle(const data::LevelDataT& level)
{
    return {};
}
std::string Level::GetLevelDescription(const data::LevelDataT& level)
{
    return {};
}
std::string Level::GetLevelNumberAndTitle(const data::LevelDataT& level)
{
    return {};
}
std::optional<Level::DifficultyTag> Level::GetDifficultyTag(const data::LevelDataT& level)
{
    return {};
}
Color Level::GetColorSetColor(std::string_view setId, std::string_view itemId)
{
    return {};
}
bool LevelRestrictions::ShouldIgnoreLevelRestrictions(const data::LevelDataT& level)
{
    return {};
}
std::optional<LevelRestrictions::Ids> LevelRestrictions::GetRequiredHeroes(const data::LevelDataT& level)
{
    return {};
}
std::optional<LevelRestrictions::Ids> LevelRestrictions::GetAllowedHeroes(const data::LevelDataT& level)
{
    return {};
}
bool LevelRestrictions::IsHeroAllowed(const data::LevelDataT& level, std::string_view heroId)
{
    return {};
}
std::optional<LevelRestrictions::Ids> LevelRestrictions::GetRequiredHeroFamilies(const data::LevelDataT& level)
{
    return {};
}
ChapterStarReward::Rows ChapterStarReward::GetSortedStarRewardsData(data::LevelCategory category,
                                                                    data::Difficulty difficulty)
{
    return {};
}
ChapterStarReward::Rows ChapterStarReward::GetStarRewardsDataForGroup(std::string_view groupId)
{
    return {};
}
int WorldService::GetCampaignProgress(std::string_view campaignId) const
{
    return {};
}
bool WorldService::IsCampaignLevelAvailable(std::string_view campaignId, int level) const
{
    return {};
}
bool WorldService::IsCampaignLevelAvailable(const data::LevelDataT& level) const
{
    return {};
}
bool WorldService::IsCampaignLevelUnlocked(std::string_view campaignId, int level) const
{
    return {};
}
bool WorldService::IsCampaignCompleted(std::string_view campaignId) const
{
    return {};
}
bool WorldService::IsLevelUnlocked(std::string_view levelId) const
{
    return {};
}
bool WorldService::IsLevelCompleted(std::string_view levelId) const
{
    return {};
}
bool WorldService::IgnoresSchedules(data::LevelCategory category) const
{
    return {};
}
Task<WorldService::RunInfos> WorldService::GetLevelRunInfo(LevelIds levelIds)
{
    return DoneTask(RunInfos(levelIds.size()));
}
Task<int> WorldService::GetStarsForCampaign(std::string campaignId)
{
    return Done<Task<int>>();
}
int WorldService::GetMaxStarsForCampaign(std::string_view campaignId) const
{
    return {};
}
bool WorldService::IsStarRewardClaimed(std::string_view rewardId) const
{
    return {};
}
std::string WorldService::GetActiveStarRewardsGroup(data::LevelCategory category, data::Difficulty difficulty) const
{
    return {};
}
gamemsg::Reply<gamemsg::ClaimChapterStarRewardsResponseT> WorldService::ClaimStarReward(std::string rewardId)
{
    return DoneTask(std::make_shared<gamemsg::ClaimChapterStarRewardsResponseT>());
}
DateTime WorldService::GetDungeonPassExpireTime(std::string_view campaignId) const
{
    return {};
}
Task<gamemsg::BuyDungeonPassResult> WorldService::BuyDungeonPass(std::string campaignId)
{
    return Done<Task<gamemsg::BuyDungeonPassResult>>();
}
gamemsg::Reply<gamemsg::StartBattleResponseT> WorldService::StartBattle(std::string levelId, bool isAuto,
                                                                        std::vector<HeroUniqueId> heroUniqueIds)
{
    return DoneTask(std::make_shared<gamemsg::StartBattleResponseT>());
}
gamemsg::Reply<gamemsg::EndBattleResponseT> WorldService::EndBattle(const std::string& battleId,
                                                                    const std::string& playerId,
                                                                    const sim::BattleLog& log)
{
    return DoneTask(std::make_shared<gamemsg::EndBattleResponseT>());
}
std::shared_ptr<const TeamInstance> WorldService::GetLastManualPlayTeam(std::string_view levelId,
                                                                        std::string_view campaignId) const
{
    return {};
}
void WorldService::SetLastTeamUsedInfo(const std::string& teamId, const std::string& levelId,
                                       const std::string& campaignId, bool isPvpTeam)
{
}
std::optional<std::string> WorldService::GetLastLevelPlayed()
{
    return {};
}
int WorldService::GetLastLevelUnlockedInCampaign(const std::string& campaignId)
{
    return {};
}
void WorldService::SetLastLevelUnlockedInCampaign(const std::string& campaignId, int level) {}
void WorldService::StoreMultiplayerInfo(std::string levelId, std::string teamId, bool isBotMatch) {}
Task<TaskResult> WorldService::LoadWorld(Ref<net::ServerCommunicator> server)
{
    return DoneTask(TaskResult());
}
void WorldService::OnCampaignProgressUpdated(std::vector<std::shared_ptr<gamemsg::CampaignProgressT>>& progresses) {}
void WorldService::OnLevelRunUpdated(std::vector<std::shared_ptr<gamemsg::LevelRunInfoT>>& runs) {}
void WorldService::OnSessionExpired() {}
void WorldService::OnNewSession(net::ServerCommunicator& server) {}
Task<> WorldService::InitWorld(Ref<net::ServerCommunicator> server, bool endPreviousBattles)
{
    return DoneTask();
}
Task<> WorldService::FetchLevelRunInfos(gamemsg::Texts levelIds)
{
    return DoneTask();
}
void WorldService::SetStarRewards(const std::vector<std::shared_ptr<gamemsg::StarRewardsInfoT>>& groups) {}
void WorldService::AddDungeonPass(const gamemsg::DungeonPassT& pass) {}
const data::CampaignDataT* WorldService::FindOpenCampaign(std::string_view campaignId, int level) const
{
    return {};
}
bool WorldService::IsScheduled(const data::CampaignDataT& campaign) const
{
    return {};
}
EquipmentRecord EquipmentService::GetEquipment(const std::string& id) const
{
    return {};
}
EquipmentRecords EquipmentService::GetEquipment(const EquipmentIds& ids) const
{
    return {};
}
EquipmentRecords EquipmentService::GetAllEquipment() const
{
    return {};
}
EquipmentRecords EquipmentService::GetAllEquipmentForSlot(data::EquipmentSlot slot) const
{
    return {};
}
EquipmentRecords EquipmentService::GetAllEquipmentForSet(std::string_view setId) const
{
    return {};
}
EquipmentIds EquipmentService::GetAllUnequippedEquipment() const
{
    return {};
}
HeroUniqueId EquipmentService::GetWearer(const std::string& id) const
{
    return {};
}
gamemsg::EquipmentEquipResult EquipmentService::CanEquip(const std::string& id, const HeroUniqueId& hero) const
{
    return {};
}
bool EquipmentService::CanAffordToUnequip(const std::string& id) const
{
    return {};
}
Task<gamemsg::EquipmentEquipResult> EquipmentService::EquipEquipment(std::string id, HeroUniqueId hero)
{
    return Done<Task<gamemsg::EquipmentEquipResult>>();
}
Task<gamemsg::EquipmentUnequipResult> EquipmentService::UnequipEquipment(std::string id)
{
    return Done<Task<gamemsg::EquipmentUnequipResult>>();
}
Task<EquipmentSwapResult> EquipmentService::SwapEquipment(std::string idToUnequip, std::string idToEquip,
                                                          HeroUniqueId hero, double timeoutInSeconds)
{
    return Done<Task<EquipmentSwapResult>>();
}
Task<gamemsg::EquipmentLevelUpResult> EquipmentService::LevelUpEquipment(std::string id, EquipmentIds fodderIds)
{
    return Done<Task<gamemsg::EquipmentLevelUpResult>>();
}
Task<gamemsg::EquipmentBurnResult> EquipmentService::BurnEquipment(std::string id)
{
    return Done<Task<gamemsg::EquipmentBurnResult>>();
}
const data::EquipmentLevelsT* EquipmentService::GetEquipmentLevelData(const EquipmentInstance& piece, int levelOffset)
{
    return {};
}
const data::EquipmentBurnsT* EquipmentService::GetEquipmentBurnData(const EquipmentInstance& piece)
{
    return {};
}
int EquipmentService::GetEquipmentMaxLevel(const EquipmentInstance& piece)
{
    return {};
}
std::optional<CurrencyPairs> EquipmentService::GetNextLevelCurrencyCost(const EquipmentInstance& piece)
{
    return {};
}
std::optional<CurrencyPairs> EquipmentService::CalculateUnequipCost(const EquipmentInstance& piece)
{
    return {};
}
std::optional<CurrencyPairs> EquipmentService::CalculateFusionValue(const EquipmentInstance& piece)
{
    return {};
}
std::optional<CurrencyPairs> EquipmentService::CalculateFusionValue(const EquipmentRecords& pieces)
{
    return {};
}
std::string EquipmentService::GetCurrencyForSlot(data::EquipmentSlot slot)
{
    return {};
}
void EquipmentService::OnEquipmentUpdated(const EquipmentRecord& piece) {}
void EquipmentService::OnEquipmentRemoved(const std::string& id) {}
void EquipmentService::OnEquipmentLockChanged(const std::string& nftId, bool locked) {}
void EquipmentService::OnHeroUpdated(const std::shared_ptr<const HeroInstance>& hero) {}
void EquipmentService::OnHeroesRemoved(const std::vector<HeroUniqueId>& ids) {}
void EquipmentService::OnSessionExpired() {}
sim::EquipmentInfo EquipmentUtil::ToEquipmentInfo(const EquipmentInstance& piece)
{
    return {};
}
std::vector<sim::EquipmentInfo> EquipmentUtil::ToEquipmentInfoList(const EquipmentRecords& pieces)
{
    return {};
}
std::vector<sim::SetTypeResult> EquipmentUtil::GetEquipSets(const std::vector<sim::EquipmentInfo>& pieces,
                                                            bool trimUnfinishedSets)
{
    return {};
}
data::StatTypes EquipmentUtil::ParseStatType(std::string_view name)
{
    return {};
}
std::vector<data::StatTypes> EquipmentUtil::ParseStatType(const std::vector<std::string>& names)
{
    return {};
}
const data::CurrencyDataT* Currency::GetData(std::string_view id)
{
    return {};
}
std::string Currency::GetName(const data::CurrencyDataT& currency, std::int64_t amount)
{
    return {};
}
Task<std::shared_ptr<const engine::Sprite>> Currency::LoadCurrencyIcon(const data::CurrencyDataT* currency,
                                                                       bool widgetVersion)
{
    return Done<Task<std::shared_ptr<const engine::Sprite>>>();
}
CurrencyPairs Currency::ParseCurrencyRequirements(std::string_view requirements)
{
    return {};
}
CurrencyPairs Currency::GetStoreOfferCurrencyInfo(const data::StoreOfferDataT* offer)
{
    return {};
}
std::vector<const data::StoreOfferDataT*> Currency::GetValidPrioritizedStoreData(const std::vector<std::string>& ids)
{
    return {};
}
std::string Currency::SimpleCurrencyCostBuilder(const data::CurrencyDataT& currency, int amount, bool prettify)
{
    return {};
}
std::string Currency::SpritedCurrencyCostBuilder(const data::CurrencyDataT& currency, int amount, bool prettify)
{
    return {};
}
std::string Currency::PrettifyQuantity(std::int64_t quantity, bool minimize)
{
    return {};
}
std::string Currency::PrettifyQuantity(float quantity, bool minimize)
{
    return {};
}
std::string Currency::PrettifyQuantity(std::string_view currencyId, std::int64_t quantity)
{
    return {};
}
bool Currency::IsElementalCurrency(std::string_view currencyId)
{
    return {};
}
std::string Currency::ConvertElementalCurrency(data::ElementSystemTypes element, std::string_view baseCurrencyId)
{
    return {};
}
void Currency::ConvertElementalCurrencies(data::ElementSystemTypes element, CurrencyPairs& currencies) {}
bool Currency::IsRoleCurrency(std::string_view currencyId)
{
    return {};
}
std::string Currency::ConvertRoleCurrency(data::Role role, std::string_view baseCurrencyId)
{
    return {};
}
void Currency::ConvertRoleCurrencies(data::Role role, CurrencyPairs& currencies) {}
CurrencyPairs Parsing::ParseCurrencyRequirements(std::string_view requirements)
{
    return {};
}
CurrencyPairs Parsing::ParseCurrencyRequirements(const std::vector<Text>& items)
{
    return {};
}
void Parsing::ParseLootString(std::string_view loot, std::map<std::string, int>& results) {}
CurrencyPairs Parsing::ParseRankUpSkillRequirements(std::string_view heroId, const data::HeroSkillRankDataT& rank)
{
    return {};
}
CurrencyPairs Parsing::ParseAscensionRequirements(std::string_view heroId, const data::HeroAscensionDataT& step)
{
    return {};
}
std::vector<Parsing::MaterialLocationInfo> Parsing::ParseMatObtainInfoSting(std::string_view currencyId)
{
    return {};
}

namespace
{
struct NoGameData : IGameDataProvider
{
    const void* Find(const data::Family&, bool) const override { return nullptr; }
};
} // namespace

sim::HeroRules Hero::Rules()
{
    static const NoGameData nothing;
    static const sim::SkillDefinitionLibrary noSkills(nullptr);
    static const sim::HeroVarSystem noVariables(nothing);
    const auto* gameData = ServicesManager::Get<GameDataService>();
    const auto* skills = ServicesManager::Get<SkillDefinitionService>();
    const auto* variables = ServicesManager::Get<HeroVarService>();
    return {gameData ? static_cast<const IGameDataProvider&>(*gameData) : nothing,
            skills ? static_cast<const sim::SkillDefinitionLibrary&>(*skills) : noSkills,
            variables ? static_cast<const sim::HeroVarSystem&>(*variables) : noVariables};
}
int Hero::GetHeroScore(const HeroUniqueId& id)
{
    return {};
}
float Hero::GetStat(const HeroInstance& hero, data::StatTypes stat, const sim::HeroStatOptions& options)
{
    return {};
}
std::string Hero::GenerateVarString(const sim::HeroSnapshot& hero, std::string_view text, int skillRank, int ascension,
                                    std::string_view traitId)
{
    return {};
}
std::string Currency::BuildCostString(const CurrencyPairs& cost, CostBuilder customOutput, bool prettify,
                                      std::string_view delimiter, const std::string& altFreeTextId)
{
    return {};
}
EquipmentService::EquipmentService() = default;
WorldService::WorldService() = default;
ReadOnlyLevelRunInfo::ReadOnlyLevelRunInfo(const gamemsg::LevelRunInfoT& record)
    : _stars(record.Stars), _bestPlayDuration(record.BestPlayDuration)
{
}
const sim::GridRange* TargetingService::TryGetRange(std::string_view, const HeroInstance&, int, int) const
{
    return {};
}
std::optional<std::string> HeroVarService::TryResolveRangeId(const sim::RangeSelector&, const sim::HeroSnapshot&, int,
                                                             int) const
{
    return {};
}
std::optional<sim::HeroVarData> HeroVarService::GenerateHeroVarData(std::string_view, const IGameDataProvider&)
{
    return {};
}
static const MadeForPlayer<EquipmentService> equipment;
static const MadeForPlayer<WorldService> world;
