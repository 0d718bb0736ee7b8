#pragma once
// The player's heroes and his teams.
//
//     auto& heroes = The<HeroService>();
//     const HeroRecord hero = heroes.GetHero(id);                 // nothing when he doesn't own it
//     if (co_await heroes.LevelUpHero(id, 1) != gamemsg::LevelUpHeroResult::Success) ...
//
// Records are never changed: HeroUpdated and HeroesRefreshed tell that there are others. While a session is renewed,
// there are none; code that runs on keeps its own.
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

// Slots below 0 are those of automatic play, 0 is the default team; from a slot of the game data's on they are for
// matches.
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

    // Hero ids, those of SO_HeroData, are compared in any letter case.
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

    // Whether the player has so many other heroes, and at least one, of this hero's family, or as evolved as he is: his
    // next step consumes them. Quick for all heroes in turn: the others are counted once.
    bool HasOthersOfFamily(const HeroInstance& hero, int count) const;
    bool HasOthersAsEvolved(const HeroInstance& hero, int count) const;
    static std::string FamilyName(std::string_view familyId); // without "_legacy": such heroes may consume each other

    // These tasks return the server's result. The changed hero has come before, and consumed heroes have gone.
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

    // Returns whether the team was saved. A new team has no id yet. Teams of automatic play can't be saved here.
    Task<bool> SetTeam(std::string teamId, std::string name, int teamSlot, HeroUniqueIds heroes);

    // Five teams, and those for matches: a player who has fewer gets more, with the heroes of the default team.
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
    mutable std::optional<Counts> _counts; // until a hero comes, changes or goes
    OrderedDictionary<std::string, TeamRecord> _teams;
    bool _areTeamsKnown = false;
    Change _change; // a hero has come, or the teams are known
};
