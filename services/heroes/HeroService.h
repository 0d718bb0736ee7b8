#pragma once
// The player's heroes and teams.
//
//     auto& heroes = The<HeroService>();
//     const HeroRecord hero = heroes.GetHero(id);                 // null if the player doesn't own it
//     if (co_await heroes.LevelUpHero(id, 1) != gamemsg::LevelUpHeroResult::Success) ...
//
// Records are never changed: HeroUpdated and HeroesRefreshed announce new ones. While a session is renewed, there are
// none; code that is still running keeps its own.
#include "ZorvikCore/Change.h"
#include "ZorvikCore/OrderedDictionary.h"
#include "net/above/ITeams.h"
#include "services/GameService.h"
#include "services/heroes/HeroInstance.h"
#include <map>

namespace data
{
struct HeroBurnsT;
}

namespace gamemsg
{
enum class AscendHeroResult : std::int8_t;
enum class BurnVarnoResult : std::int8_t;
enum class EvolveHeroResult : std::int8_t;
enum class LevelUpHeroResult : std::int8_t;
enum class RankUpHeroSkillResult : std::int8_t;
struct TeamT;
} // namespace gamemsg

using HeroUniqueIds = std::vector<HeroUniqueId>;

// Slots below 0 are for automatic play, 0 is the default team, and those from InitialPvPTeamSlot on are for matches.
struct TeamInstance
{
    std::string Id;
    std::string Name;
    int TeamSlot = 0;
    ::HeroUniqueIds HeroUniqueIds;
};

using TeamRecord = std::shared_ptr<const TeamInstance>;

struct HeroSkillUp : Event<HeroSkillUp, const HeroUniqueId&>
{
};

class HeroService : public GameService, public net::ITeams
{
  public:
    HeroService();

    // A `heroId` is the id of a row in SO_HeroData. Its letter case only matters for IsSummonable.
    HeroRecord GetHero(const HeroUniqueId& id) const;
    Task<HeroRecord> WaitForHero(HeroUniqueId id); // the hero may come after the reply; waits for ten seconds
    HeroRecords GetAllOwnedHeroes(bool filterBySummonable = false) const; // in the order in which they came
    HeroRecords GetHeroes(std::string_view heroId) const;
    HeroRecord GetHeroWithHighestScore(std::string_view heroId) const;
    HeroUniqueIds GetAllOwnedHeroUniqueIds() const;
    std::vector<std::string> GetAllOwnedHeroIds() const; // each id once
    bool PlayerOwns(const HeroInstance& hero) const { return GetHero(hero.HeroUniqueId) != nullptr; }
    bool PlayerOwnsAtLeastOneWithHeroId(std::string_view heroId) const;
    bool PlayerOwnsAtLeastOneOtherHeroId(std::string_view heroId, const HeroUniqueId& excluding) const;
    static bool IsSummonable(std::string_view heroId);
    static const data::HeroBurnsT* GetBurnDataForHero(const HeroInstance& hero); // what a burn gives

    // Return whether the player has this many other heroes for the hero's next step to consume, of the same family or
    // of the same evolution; false if there is no other hero at all. Fast for many heroes: counts are cached.
    bool HasOthersOfFamily(const HeroInstance& hero, int count) const;
    bool HasOthersAsEvolved(const HeroInstance& hero, int count) const;
    static std::string FamilyName(std::string_view familyId); // without "_legacy": such heroes count as the same family

    // These tasks return the server's result. By then the changed hero has arrived, and consumed heroes are gone.
    Task<gamemsg::LevelUpHeroResult> LevelUpHero(HeroUniqueId id, int levels);
    Task<gamemsg::AscendHeroResult> AscendHero(HeroUniqueId id, HeroUniqueId heroToConsume);
    Task<gamemsg::EvolveHeroResult> EvolveHero(HeroUniqueId id, HeroUniqueIds heroesToConsume);
    Task<gamemsg::RankUpHeroSkillResult> RankUpHeroSkill(HeroUniqueId id);
    Task<gamemsg::BurnVarnoResult> BurnVarno(HeroUniqueId id);

    TeamRecord GetTeam(std::string_view teamId) const;
    TeamRecord GetDefaultTeam() const;
    std::vector<std::string> GetAllNonAutoTeamIds() const;
    std::optional<int> GetTeamSlot(const std::string& teamId) const override;
    bool AreTeamsKnown() const { return _areTeamsKnown; } // not while a session is renewed

    // Returns whether the team was saved. A new team has an empty id. Teams of automatic play can't be saved here.
    Task<bool> SetTeam(std::string teamId, std::string name, int teamSlot, HeroUniqueIds heroes);

    // Create missing teams in the first five slots, or in those for matches, with the heroes of the default team.
    Task<> CreateMissingPvETeams();
    Task<> CreateMissingPvPTeams();

    Task<TaskResult> LoadTeams(Ref<net::ServerCommunicator> server);

  private:
    void OnHeroUpdated(const HeroRecord& hero);
    void OnHeroesRemoved(const HeroUniqueIds& ids);
    void OnHeroLockChanged(const std::string& nftId, bool locked);
    Task<> CreateMissingTeams(std::string nameKey, int firstSlot, int count, int size);
    void ValidateAndUpdateTeams();
    void OnTeamsUpdated(std::vector<std::shared_ptr<gamemsg::TeamT>>& teams);
    void OnTeamsRemoved(std::vector<Text>& teamIds);
    void OnSessionExpired();
    void OnNewSession(net::ServerCommunicator& server);
    void OnSessionResumed();

    struct Counts
    {
        std::map<std::string, int> byFamily;
        std::map<int, int> byEvolution;
    };
    const Counts& CountHeroes() const;

    OrderedDictionary<HeroUniqueId, HeroRecord> _heroes;
    mutable std::optional<Counts> _counts; // cached until a hero comes, changes or goes
    OrderedDictionary<std::string, TeamRecord> _teams;
    bool _areTeamsKnown = false;
    Change _change; // signalled when a hero has come, or the teams are known
};
