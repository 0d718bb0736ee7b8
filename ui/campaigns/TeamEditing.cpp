#include "ui/campaigns/TeamEditing.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "ZorvikCore/Words.h"
#include "net/ServerCommunicator.h"
#include "services/campaigns/Level.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "ui/campaigns/EnemyInfoCell.h"
#include "widgets/InputDialog.h"

namespace campaigns
{
// Saves the team. Ends with the service, since the next player has other teams.
static Task<> SaveIn(HeroService& heroes, TeamInstance team)
{
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    while (!heroes.AreTeamsKnown()) co_await net::ServerCommunicator::NextSession();
    co_await heroes.SetTeam(team.Id, team.Name, team.TeamSlot, team.HeroUniqueIds);
    while (!heroes.AreTeamsKnown()) co_await net::ServerCommunicator::NextSession();
}

Task<> SaveTeam(TeamInstance team)
{
    return SaveIn(The<HeroService>(), std::move(team));
}

Task<> RenameTeam(std::string teamId, std::string titleText, std::string bodyText)
{
    const auto answer = co_await InputDialog::Ask({.titleText = std::move(titleText), .bodyText = std::move(bodyText)});
    if (answer.state != InputDialog::RequestState::Confirm) co_return;
    while (!The<HeroService>().AreTeamsKnown()) co_await net::ServerCommunicator::NextSession();
    const TeamRecord team = The<HeroService>().GetTeam(teamId);
    if (team) co_await SaveTeam({team->Id, answer.text, team->TeamSlot, team->HeroUniqueIds});
}

// --- picking heroes

HeroUniqueIds IdsOf(const HeroRecords& heroes)
{
    HeroUniqueIds ids;
    for (const HeroRecord& hero : heroes) ids.push_back(hero->HeroUniqueId);
    return ids;
}

// Returns the team's heroes with the chosen one in the target's place, or else at the end. Without room there, it
// replaces a hero that isn't shown in this level: one that isn't allowed, one of which the level demands a better copy,
// or the last one, which made room for such a hero.
static HeroUniqueIds WithHero(const HeroSelectMultScreen::InitData& picker, const HeroUniqueId& chosen)
{
    const auto& service = The<HeroService>();
    const auto hasGone = [&](const HeroUniqueId& id) { return !service.GetHero(id); };
    const auto isUnseen = [&](const HeroUniqueId& id) {
        const HeroRecord hero = service.GetHero(id);
        const bool isCopy = hero && picker.targetHero && hero->HeroId == picker.targetHero->HeroId;
        return isCopy || (hero && picker.level && !LevelRestrictions::IsHeroAllowed(*picker.level, hero->HeroId));
    };
    HeroUniqueIds ids = picker.team->HeroUniqueIds;
    if (!hasGone(chosen)) std::erase_if(ids, hasGone); // no heroes are known while a session is renewed
    if (std::ranges::count(ids, chosen)) return ids;
    auto place = picker.targetHero ? std::ranges::find(ids, picker.targetHero->HeroUniqueId) : ids.end();
    if (place == ids.end() && ids.size() >= picker.MaxHeroes())
    {
        place = std::ranges::find_if(ids, isUnseen);
        if (place == ids.end()) --place;
    }
    if (place == ids.end())
        ids.push_back(chosen);
    else
        *place = chosen;
    return ids;
}

static Task<> SaveChoice(TeamInstance team, Delegate<void()> saved)
{
    co_await SaveTeam(std::move(team));
    saved();
}

Task<> PickHeroes(HeroSelectMultScreen::InitData picker, Delegate<void()> saved)
{
    if (!picker.team) return DoneTask(); // no teams are known while a session is renewed
    picker.onSelected = [picker, saved](const HeroRecords& chosen) {
        if (chosen.empty()) return;
        TeamInstance team = *picker.team;
        if (picker.multiSelectMode)
            team.HeroUniqueIds = IdsOf(chosen);
        else
            team.HeroUniqueIds = WithHero(picker, chosen.front()->HeroUniqueId);
        if (team.HeroUniqueIds != picker.team->HeroUniqueIds) SaveChoice(std::move(team), saved).Forget();
    };
    return HeroSelectMultScreen::Show(std::move(picker));
}

// --- the level

std::string LevelHint(const data::LevelDataT& level)
{
    std::string elements;
    for (const auto& [enemy, buff] : EnemiesOf(level))
    {
        const std::string sprite = Format("<sprite name={0}>", ToLower(ToText(enemy->Element)));
        if (elements.find(sprite) == std::string::npos) elements += (elements.empty() ? "" : ", ") + sprite;
    }
    const std::string hint = Level::GetLevelDescription(level);
    return elements.empty() ? hint : hint + "\n" + Translate("enemy_elements") + " " + elements;
}
} // namespace campaigns
