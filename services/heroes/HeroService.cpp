#include "services/heroes/HeroService.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "KeltoGameDataTypes/schema/heroprogress_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "KeltoNetworking/game/herorecords_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/StandardParser.h"
#include "ZorvikCore/Words.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/Condition.h"
#include "services/above/TutorialEvents.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>

HeroService::HeroService()
{
    ServicesManager::Share<net::ITeams>(this);
    HeroUpdated::RegisterListener<&HeroService::OnHeroUpdated>(this);
    HeroesRemoved::RegisterListener<&HeroService::OnHeroesRemoved>(this);
    NftLockChanged::RegisterListener<&HeroService::OnHeroLockChanged>(this);
    net::TeamsUpdated::RegisterListener<&HeroService::OnTeamsUpdated>(this);
    net::TeamsRemoved::RegisterListener<&HeroService::OnTeamsRemoved>(this);
    net::SessionExpired::RegisterListener<&HeroService::OnSessionExpired>(this);
    SessionRenewed::RegisterListener<&HeroService::OnNewSession>(this);
    net::SessionResumed::RegisterListener<&HeroService::OnSessionResumed>(this);
}

static net::ServerCommunicator& Server()
{
    return The<net::ServerCommunicator>();
}

// --- The heroes

HeroRecord HeroService::GetHero(const HeroUniqueId& id) const
{
    return id.IsValid() ? _heroes.Get(id) : nullptr;
}

Task<HeroRecord> HeroService::WaitForHero(HeroUniqueId id)
{
    if (!id.IsValid() || GetHero(id)) co_return GetHero(id);
    const Task<> end = Delay(10);
    while (!GetHero(id) && end.IsRunning()) co_await WhenAny(_change.Next(), end);
    co_return GetHero(id);
}

HeroRecords HeroService::GetAllOwnedHeroes(bool filterBySummonable) const
{
    HeroRecords heroes;
    heroes.reserve(_heroes.Count());
    for (const auto& [id, hero] : _heroes)
        if (!filterBySummonable || IsSummonable(hero->HeroId)) heroes.push_back(hero);
    return heroes;
}

static bool IsSame(std::string_view a, std::string_view b)
{
    return ToLower(a) == ToLower(b);
}

HeroRecords HeroService::GetHeroes(std::string_view heroId) const
{
    HeroRecords heroes;
    for (const auto& [id, hero] : _heroes)
        if (IsSame(hero->HeroId, heroId)) heroes.push_back(hero);
    return heroes;
}

HeroRecord HeroService::GetHeroWithHighestScore(std::string_view heroId) const
{
    const HeroRecords heroes = GetHeroes(heroId);
    const auto best = std::ranges::max_element(heroes, {}, [](const HeroRecord& hero) { return hero->HeroScore; });
    return best == heroes.end() ? nullptr : *best;
}

HeroUniqueIds HeroService::GetAllOwnedHeroUniqueIds() const
{
    HeroUniqueIds ids;
    for (const auto& [id, hero] : _heroes) ids.push_back(id);
    return ids;
}

std::vector<std::string> HeroService::GetAllOwnedHeroIds() const
{
    PlaceSet<std::string> ids;
    for (const auto& [id, hero] : _heroes) ids.Add(hero->HeroId);
    return {ids.begin(), ids.end()};
}

bool HeroService::PlayerOwnsAtLeastOneWithHeroId(std::string_view heroId) const
{
    return PlayerOwnsAtLeastOneOtherHeroId(heroId, {});
}

bool HeroService::PlayerOwnsAtLeastOneOtherHeroId(std::string_view heroId, const HeroUniqueId& excluding) const
{
    return std::ranges::any_of(
        _heroes, [&](const auto& entry) { return entry.key != excluding && IsSame(entry.value->HeroId, heroId); });
}

bool HeroService::IsSummonable(std::string_view heroId)
{
    const auto* row = Row<SO_HeroData>(heroId);
    return row && row->Summonable;
}

const data::HeroBurnsT* HeroService::GetBurnDataForHero(const HeroInstance& hero)
{
    const auto* row = Row<SO_HeroData>(hero.HeroId);
    const auto* burns = row ? Row<SO_HeroBurns>(std::to_string(row->NatStar)) : nullptr;
    if (!burns) return nullptr;
    const auto burn = std::ranges::find_if(*burns, [&](const data::HeroBurnsT& step) {
        return step.EvolutionLevel == hero.Evolution && step.HeroLevel == hero.Level;
    });
    return burn == burns->end() ? nullptr : &*burn;
}

// --- Heroes that may be consumed

std::string HeroService::FamilyName(std::string_view familyId)
{
    std::string name = ToLower(familyId);
    for (auto at = name.find("_legacy"); at != std::string::npos; at = name.find("_legacy")) name.erase(at, 7);
    return Trim(name).empty() ? "" : name;
}

static std::string FamilyOfHero(const HeroInstance& hero)
{
    const auto* row = Hero::GetHeroData(hero.HeroId);
    return row ? HeroService::FamilyName(row->FamilyId) : "";
}

const HeroService::Counts& HeroService::CountHeroes() const
{
    if (_counts) return *_counts;
    _counts.emplace();
    for (const auto& [id, hero] : _heroes)
    {
        _counts->byFamily[FamilyOfHero(*hero)]++;
        _counts->byEvolution[hero->Evolution]++;
    }
    return *_counts;
}

bool HeroService::HasOthersOfFamily(const HeroInstance& hero, int count) const
{
    const std::string family = FamilyOfHero(hero);
    const auto all = CountHeroes().byFamily.find(family);
    const int others = family.empty() || all == CountHeroes().byFamily.end() ? 0 : all->second - PlayerOwns(hero);
    return others >= count && static_cast<int>(_heroes.Count()) > PlayerOwns(hero);
}

bool HeroService::HasOthersAsEvolved(const HeroInstance& hero, int count) const
{
    const HeroRecord own = GetHero(hero.HeroUniqueId);
    const auto all = CountHeroes().byEvolution.find(hero.Evolution);
    const int others =
        all == CountHeroes().byEvolution.end() ? 0 : all->second - (own && own->Evolution == hero.Evolution);
    return others >= count && static_cast<int>(_heroes.Count()) > (own != nullptr);
}

void HeroService::OnHeroUpdated(const HeroRecord& hero)
{
    _counts.reset();
    _heroes.Set(hero->HeroUniqueId, hero);
    _change.Tell();
}

void HeroService::OnHeroLockChanged(const std::string& nftId, bool locked)
{
    HeroUniqueId id;
    HeroRecord* hero = HeroUniqueId::FromText(nftId, id) ? _heroes.Find(id) : nullptr;
    if (!hero) return;
    HeroInstance changed = **hero;
    changed.Locked = locked;
    *hero = std::make_shared<const HeroInstance>(std::move(changed));
}

void HeroService::OnHeroesRemoved(const HeroUniqueIds& ids)
{
    bool hasChanged = false;
    for (const HeroUniqueId& id : ids) hasChanged |= _heroes.Remove(id);
    if (!hasChanged) return;
    _counts.reset();
    ValidateAndUpdateTeams();
    HeroesRefreshed::Fire();
}

// --- Requests

Task<gamemsg::LevelUpHeroResult> HeroService::LevelUpHero(HeroUniqueId id, int levels)
{
    const auto reply = co_await Server().LevelUpHero(id, levels);
    if (reply->Result == gamemsg::LevelUpHeroResult::Success)
        TutorialEvents::BasicWait::Fire(TutorialEvents::BasicWaitEventType::HeroLevelUpComplete);
    co_return reply->Result;
}

Task<gamemsg::AscendHeroResult> HeroService::AscendHero(HeroUniqueId id, HeroUniqueId heroToConsume)
{
    const auto reply = co_await Server().AscendHero(id, heroToConsume);
    if (reply->Result == gamemsg::AscendHeroResult::Success) HeroesRemoved::Fire({heroToConsume});
    co_return reply->Result;
}

Task<gamemsg::EvolveHeroResult> HeroService::EvolveHero(HeroUniqueId id, HeroUniqueIds heroesToConsume)
{
    const auto reply = co_await Server().EvolveHero(id, heroesToConsume);
    if (reply->Result == gamemsg::EvolveHeroResult::Success) HeroesRemoved::Fire(heroesToConsume);
    co_return reply->Result;
}

Task<gamemsg::RankUpHeroSkillResult> HeroService::RankUpHeroSkill(HeroUniqueId id)
{
    const auto reply = co_await Server().RankUpHeroSkill(id);
    if (reply->Result == gamemsg::RankUpHeroSkillResult::Success) HeroSkillUp::Fire(id);
    co_return reply->Result;
}

Task<gamemsg::BurnVarnoResult> HeroService::BurnVarno(HeroUniqueId id)
{
    using enum gamemsg::BurnVarnoResult;
    const HeroRecord hero = GetHero(id);
    if (!hero) co_return ErrorVarnoNotFound;
    if (hero->Locked) co_return ErrorVarnoIsLocked;
    if (!hero->EquipmentIds.empty()) co_return ErrorVarnoIsEquipped;
    const auto reply = co_await Server().BurnVarno(id);
    if (reply->Result == Success)
    {
        _heroes.Remove(id); // first, so that OnHeroesRemoved doesn't change teams: the reply has done so
        _counts.reset();
        HeroesRemoved::Fire({id});
    }
    co_return reply->Result;
}

// --- The teams

TeamRecord HeroService::GetTeam(std::string_view teamId) const
{
    return _teams.Get(std::string(teamId));
}

std::optional<int> HeroService::GetTeamSlot(const std::string& teamId) const
{
    const TeamRecord team = GetTeam(teamId);
    return team ? std::optional(team->TeamSlot) : std::nullopt;
}

TeamRecord HeroService::GetDefaultTeam() const
{
    const auto team = std::ranges::find_if(_teams, [](const auto& entry) { return entry.value->TeamSlot == 0; });
    return team == _teams.end() ? nullptr : team->value;
}

std::vector<std::string> HeroService::GetAllNonAutoTeamIds() const
{
    std::vector<std::string> ids;
    for (const auto& [id, team] : _teams)
        if (!Hero::IsAutoPlayTeam(team.get())) ids.push_back(id);
    return ids;
}

// If the server accepts the team, the reply's updates store it. If not, the previous one is restored.
Task<bool> HeroService::SetTeam(std::string teamId, std::string name, int teamSlot, HeroUniqueIds heroes)
{
    const TeamRecord previous = GetTeam(teamId);
    if (Hero::IsAutoPlayTeam(previous.get()))
    {
        Logger::Warning("You tried to set an autoplay team. That is the job of SetAutoplayLog.", Owner::Default,
                        {{"team", teamId}});
        co_return false;
    }
    const auto reply = co_await Server().SetTeam(teamId, name, teamSlot, heroes);
    if (reply->Result == gamemsg::SetTeamResult::Success) co_return true;
    if (previous)
        _teams.Set(teamId, previous);
    else
        _teams.Remove(teamId);
    co_return false;
}

Task<> HeroService::CreateMissingPvETeams()
{
    const Constants constants;
    return CreateMissingTeams("title_default_team_name", 0, std::min(5, constants.InitialPvPTeamSlot()),
                              constants.MaxHeroesOnATeam());
}

Task<> HeroService::CreateMissingPvPTeams()
{
    const Constants constants;
    return CreateMissingTeams("title_default_pvp_team_name", constants.InitialPvPTeamSlot(), constants.PvPTeamCount(),
                              constants.PvPTeamSize());
}

Task<> HeroService::CreateMissingTeams(std::string nameKey, int firstSlot, int count, int size)
{
    while (!_areTeamsKnown) co_await _change.Next(); // while a session is renewed, all slots seem free
    std::set<int> taken;
    for (const auto& [id, team] : _teams) taken.insert(team->TeamSlot);
    const TeamRecord defaultTeam = GetDefaultTeam();
    HeroUniqueIds heroes = defaultTeam ? defaultTeam->HeroUniqueIds : HeroUniqueIds();
    heroes.resize(std::min<std::size_t>(heroes.size(), size));

    const std::string name = Translate(nameKey);
    std::vector<gamemsg::Reply<gamemsg::SetTeamResponseT>> requests;
    for (int i = 0; i < count; i++)
        if (!taken.contains(firstSlot + i))
            requests.push_back(Server().SetTeam("", Format(name, i + 1), firstSlot + i, heroes));
    co_await WhenAll(std::move(requests));
}

// Removes missing heroes from teams. A team that has just lost its last hero is created again, empty, with its name
// and slot; one that was already empty is removed.
void HeroService::ValidateAndUpdateTeams()
{
    std::vector<TeamRecord> teams;
    for (const auto& [id, team] : _teams) teams.push_back(team);
    for (const TeamRecord& team : teams)
    {
        HeroUniqueIds heroes = team->HeroUniqueIds;
        std::erase_if(heroes, [&](const HeroUniqueId& id) { return !GetHero(id); });
        if (heroes.empty())
        {
            _teams.Remove(team->Id);
            Server().RemoveTeam(team->Id).Forget();
        }
        if (heroes.size() != team->HeroUniqueIds.size())
            Server().SetTeam(team->Id, team->Name, team->TeamSlot, heroes).Forget();
    }
}

void HeroService::OnTeamsUpdated(std::vector<std::shared_ptr<gamemsg::TeamT>>& teams)
{
    for (const auto& message : teams)
    {
        TeamInstance team{message->Id, message->Name, message->TeamSlot, {}};
        for (const Text& text : message->HeroUniqueIds)
            if (HeroUniqueId id; HeroUniqueId::FromText(text, id)) team.HeroUniqueIds.push_back(std::move(id));
        _teams.Set(message->Id, std::make_shared<const TeamInstance>(std::move(team)));
    }
}

void HeroService::OnTeamsRemoved(std::vector<Text>& teamIds)
{
    for (const Text& id : teamIds) _teams.Remove(id);
}

// --- The session

Task<TaskResult> HeroService::LoadTeams(Ref<net::ServerCommunicator> server)
{
    if (auto* open = server.Get()) co_await open->GetTeam();
    _areTeamsKnown = true;
    _change.Tell();
    co_return TaskResult::Success();
}

void HeroService::OnSessionExpired()
{
    _heroes.Clear();
    _counts.reset();
    _teams.Clear();
    _areTeamsKnown = false;
}

void HeroService::OnNewSession(net::ServerCommunicator& server)
{
    LoadTeams(&server).Forget();
}

// Fires again, since teams and balances may have come after the heroes.
void HeroService::OnSessionResumed()
{
    HeroesRefreshed::Fire();
}

static const LoadsAtStart<&HeroService::LoadTeams> teams{"HeroesService-teams"};

// --- Conditions

static const HeroService& Service()
{
    return The<HeroService>();
}

static const Condition hasHero{"has_hero", 1, [](const Condition::Arguments& arguments) -> std::optional<bool> {
                                   return Service().PlayerOwnsAtLeastOneWithHeroId(arguments[0]);
                               }};
static const Condition isUnowned{"hero_is_unowned", 1,
                                 [](const Condition::Arguments& arguments) -> std::optional<bool> {
                                     return !Service().PlayerOwnsAtLeastOneWithHeroId(arguments[0]);
                                 }};
static const Condition hasCount{"has_hero_count", 1, [](const Condition::Arguments& arguments) -> std::optional<bool> {
                                    int count = 0;
                                    return StandardParser::ParseInt(arguments[0], count) &&
                                           std::ssize(Service().GetAllOwnedHeroUniqueIds()) >= count;
                                }};
