// The requests of the developer menu.
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/events_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "KeltoGameDataTypes/schema/social_generated.h"
#include "KeltoGameDataTypes/schema/tuning_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/Words.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

namespace
{
constexpr DebugResponseT done{.Success = true};

struct Debug
{
    SamplePlayer& player;

    bool Give(const std::string& phrase)
    {
        const Rewards wanted = ReadRewards({phrase});
        const auto isPossible = [&](const auto& reward) {
            const bool isCurrency = reward->RewardType == RewardType::Currency;
            return reward->Amount > 0 && (isCurrency ? player.gameData.GetItem<SO_CurrencyData>(reward->Id) != nullptr
                                                     : reward->Amount <= 5000);
        };
        Rewards given;
        if (std::ranges::all_of(wanted, isPossible)) player.Give(wanted, given);
        return !given.empty();
    }

    DebugResponseT Answer(const DebugGiveCurrencyRequestT& request) { return AddAll({request.CurrencyRecord}); }
    DebugResponseT Answer(const DebugGiveMultipleCurrenciesRequestT& request)
    {
        return AddAll(request.CurrencyRecords);
    }

    DebugResponseT AddAll(const std::vector<std::shared_ptr<DebugCurrencyRecordT>>& records)
    {
        const auto isKnown = [&](const auto& record) {
            return record && player.gameData.GetItem<SO_CurrencyData>(record->CurrencyId);
        };
        if (!std::ranges::all_of(records, isKnown)) return {};
        for (const auto& record : records)
            player.Add(record->CurrencyId, std::max(record->Quantity, -player.Balance(record->CurrencyId)));
        return done;
    }

    DebugResponseT Answer(const DebugGiveRewardRequestT& request) { return {.Success = Give(request.Reward)}; }
    DebugResponseT Answer(const DebugAwardNftTomeRequestT& request)
    {
        return {.Success = Give("tome " + request.TomeId.Str())};
    }

    // "family_ember" gives all heroes of that family, "family_ember_fire" its hero of that element.
    DebugResponseT Answer(const DebugAwardVarnoRequestT& request)
    {
        DebugResponseT reply;
        for (const std::string_view id : player.gameData.GetResource<SO_HeroData>()->GetKeys())
        {
            const auto& hero = *player.gameData.GetItem<SO_HeroData>(id);
            const std::string family = hero.FamilyId, element = ToLower(data::EnumNameElementSystemTypes(hero.Element));
            if (request.FamilyElementName == family || request.FamilyElementName == family + "_" + element)
                reply.Success |= Give("hero " + std::string(id));
        }
        return reply;
    }

    DebugResponseT Answer(const DebugBurnVarnoNftRequestT& request)
    {
        if (!player.Hero(request.NftId)) return {};
        player.RemoveHero(request.NftId);
        return done;
    }

    // Only letters with rewards of their own: the others belong to an event, such as the end of a match.
    DebugResponseT Answer(const DebugSendRandomMailboxRewardRequestT&)
    {
        const auto& rows = *player.gameData.GetResource<SO_MailboxesData>();
        const auto hasReward = [&](std::string_view id) { return rows.GetItem(id)->Rewards.empty() ? 0 : 1; };
        player.SendMail(std::string(player.Choose(rows.GetKeys(), hasReward)));
        return done;
    }

    bool IsPossible(const HeroSnapshotT& hero, const DebugHeroProgressionRecordT& record) const
    {
        const std::string stars = std::to_string(player.gameData.GetItem<SO_HeroData>(hero.Id)->NatStar);
        return record.Level >= 1 &&
               record.Level <= KeltoSystems::Hero::GetLevelCap(hero.Id, record.Evo, player.gameData) &&
               (record.Ascension == 0 ||
                std::ranges::count(*player.gameData.GetItem<SO_HeroAscensionData>(stars), record.Ascension,
                                   &data::HeroAscensionDataT::AscensionLevel)) &&
               std::ranges::count(*player.gameData.GetItem<SO_HeroSkillRankData>(stars), record.Skill,
                                  &data::HeroSkillRankDataT::SkillRankLevel);
    }

    DebugResponseT Answer(const DebugSetHeroProgressionRequestT& request)
    {
        return SetHeroes({request.HeroProgressionRecord});
    }

    DebugResponseT Answer(const DebugSetMultipleHeroesProgressionRequestT& request)
    {
        return SetHeroes(request.HeroProgressionRecords);
    }

    DebugResponseT SetHeroes(const std::vector<std::shared_ptr<DebugHeroProgressionRecordT>>& records)
    {
        for (const auto& record : records)
        {
            HeroSnapshotT* hero = record ? player.Hero(record->HeroUniqueId) : nullptr;
            if (!hero || !IsPossible(*hero, *record)) return {};
            hero->Level = record->Level;
            hero->Ascension = record->Ascension;
            hero->Evolution = record->Evo;
            hero->Skill = record->Skill;
            player.Changed(record->HeroUniqueId);
        }
        return done;
    }

    DebugResponseT Answer(const DebugSetCampaignProgressRequestT& request)
    {
        return SetCampaigns({request.CampaignProgressRecord});
    }

    DebugResponseT Answer(const DebugSetMultipleCampaignsProgressRequestT& request)
    {
        return SetCampaigns(request.CampaignProgressRecords);
    }

    DebugResponseT SetCampaigns(const std::vector<std::shared_ptr<DebugCampaignProgressRecordT>>& records)
    {
        for (const auto& record : records)
        {
            if (!record) return {};
            const auto levels = player.rows.GetItemList<SO_CampaignLevelsData>(record->CampaignId, false);
            if (levels.empty()) return {};
            auto& campaign = player.campaigns[record->CampaignId];
            campaign.Id = record->CampaignId;
            campaign.HighestLevelUnlocked = std::clamp(record->Progress, 0, static_cast<int>(levels.size()));
            Tell(player.updates->UpdatedCampaigns, campaign);
        }
        player.OpenCampaigns();
        return done;
    }

    DebugResponseT Answer(const DebugCompleteQuestsRequestT& request)
    {
        for (const Text& id : request.QuestIds)
        {
            const auto* row = player.gameData.GetItem<SO_QuestData>(id);
            if (!row) return {};
            player.SetQuestProgress(id, row->ObjectiveValue);
            Rewards given;
            if (request.AutoCollect) player.CompleteQuest(id, given);
        }
        return done;
    }

    DebugResponseT Answer(const DebugAddBountiesRequestT& request)
    {
        bool areKnown = true;
        for (const Text& id : request.BountyDataIds) areKnown &= player.AddBounty(id);
        return {.Success = areKnown};
    }

    DebugResponseT Answer(const DebugAddAccountFlagRequestT& request)
    {
        player.account.Flags.push_back(ToLower(request.Flag.Str())); // the client looks them up in lower case
        player.AccountChanged();
        return done;
    }

    DebugResponseT Answer(const DebugSetAbTestGroupRequestT& request)
    {
        const auto* rows = player.gameData.GetItem<SO_AbTestsData>(request.TestId);
        if (!rows) return {};
        const auto row = std::ranges::find(*rows, request.GroupId, &data::AbTestsDataT::GroupId);
        if (row == rows->end()) return {};
        auto& [chosen, types] = player.groups;
        chosen[request.TestId] = &*row;
        types.clear();
        for (const auto& [test, group] : chosen) types.push_back(group->TestType);
        return done;
    }

    DebugResponseT Answer(const DebugSetTimeOffsetRequestT& request)
    {
        constexpr int most = 100 * 365; // days; the range of DateTime is limited
        for (const int amount : {request.Days, request.Hours, request.Minutes})
            if (amount > most || amount < -most) return {};
        player.account.TimeOffsetDays = request.Days;
        player.account.TimeOffsetHours = request.Hours;
        player.account.TimeOffsetMinutes = request.Minutes;
        player.AccountChanged();
        return done;
    }

    DebugResponseT Answer(const DebugSetAcceptedTermsVersionRequestT& request)
    {
        player.account.LastAcceptedTermsVersion = request.VersionNumber;
        player.AccountChanged();
        return done;
    }

    DebugResponseT Answer(const DebugForceSessionTimeoutRequestT&) { return done; } // SampleGameServer ends the session
};
} // namespace

static void LearnDebug(SamplePlayer& player)
{
    const Debug debug{player};
    player.Learn<DebugGiveCurrencyRequestT, DebugGiveMultipleCurrenciesRequestT, DebugGiveRewardRequestT,
                 DebugAwardNftTomeRequestT, DebugAwardVarnoRequestT, DebugBurnVarnoNftRequestT,
                 DebugSendRandomMailboxRewardRequestT>(debug);
    player.Learn<DebugSetHeroProgressionRequestT, DebugSetMultipleHeroesProgressionRequestT,
                 DebugSetCampaignProgressRequestT, DebugSetMultipleCampaignsProgressRequestT,
                 DebugCompleteQuestsRequestT, DebugAddBountiesRequestT>(debug);
    player.Learn<DebugAddAccountFlagRequestT, DebugSetAbTestGroupRequestT, DebugSetTimeOffsetRequestT,
                 DebugSetAcceptedTermsVersionRequestT>(debug);
    player.LearnQuestions<DebugForceSessionTimeoutRequestT>(debug);
}

static const SampleFeature debug(&LearnDebug);
