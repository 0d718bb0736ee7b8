#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include <algorithm>
#include <tuple>

REFLECT_ENUM(HeroesSortType, Rarity, EvolutionLevel, HeroLevel, Role, HeroName, Element, Cost, Owned, Score)

namespace
{
// What a hero is sorted by, looked up only once.
struct Entry
{
    HeroRecord hero;
    const data::HeroDataT* row;
    int natStar;
    int number = 0;
    std::string text;
};
} // namespace

// Fills in what the hero is sorted by. If that comes from the hero's row and there is none, it is the lowest value.
static void FillKey(Entry& entry, HeroesSortType type)
{
    const HeroInstance& hero = *entry.hero;
    const data::HeroDataT* row = entry.row;
    switch (type)
    {
    case HeroesSortType::Rarity: entry.number = row ? row->NatStar : -1; break;
    case HeroesSortType::EvolutionLevel: entry.number = hero.Evolution; break;
    case HeroesSortType::HeroLevel: entry.number = hero.Level; break;
    case HeroesSortType::Role: entry.text = row ? Hero::GetRoleString(row->Role) : ""; break;
    case HeroesSortType::HeroName: entry.text = row ? Translate(row->Name) : ""; break;
    case HeroesSortType::Element: entry.number = row ? -static_cast<int>(row->Element) : -100; break;
    case HeroesSortType::Cost: entry.number = row ? row->Cost : -1; break;
    case HeroesSortType::Owned: entry.number = The<HeroService>().PlayerOwns(hero); break;
    case HeroesSortType::Score: entry.number = hero.HeroScore; break;
    }
    entry.text = SortKey(entry.text);
}

void HeroSort::Sort(HeroRecords& heroes, HeroesSortType type, bool descending)
{
    std::vector<Entry> entries;
    for (HeroRecord& hero : heroes)
    {
        const auto* row = Hero::GetHeroData(hero->HeroId);
        const bool countsStars = row && type != HeroesSortType::HeroLevel;
        FillKey(entries.emplace_back(Entry{hero, row, countsStars ? row->NatStar : -1}), type);
    }
    const auto key = [](const Entry& entry) {
        const HeroInstance& hero = *entry.hero;
        return std::tie(entry.number, entry.text, hero.Evolution, hero.Level, entry.natStar, hero.HeroId);
    };
    // Equal heroes keep their order, in either direction.
    const bool isDown = descending != (type == HeroesSortType::HeroName);
    StableSort(entries, [&](const Entry& a, const Entry& b) { return isDown ? key(b) < key(a) : key(a) < key(b); });
    std::ranges::transform(entries, heroes.begin(), &Entry::hero);
}
