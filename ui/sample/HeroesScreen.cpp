#include "ui/sample/HeroesScreen.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/Navigation.h"
#include <algorithm>

namespace sample
{
REFLECT(HeroCard, ViewModel, Prop(HeroName), Prop(Description), Prop(Portrait), Prop(Frame), Prop(ElementIcon),
        Prop(Stars), Read(Stats))
REFLECT(HeroStatViewModel, ViewModel, Prop(Icon), Prop(Value))
REFLECT(HeroCardList, engine::Component)
REFLECT(HeroesScreen, ScreenController, Field(_back))
REFLECT(HeroCardDialog, ScreenDialogController, Field(_close))

// --- a hero

static std::string FrameFor(int stars)
{
    constexpr const char* qualities[] = {"common", "uncommon", "rare", "epic", "legendary"};
    return std::string("atlas-dialogs[item_frame_") + qualities[std::clamp(stars, 1, 5) - 1] + "]";
}

void HeroCard::SetModel(const Any& heroId)
{
    ViewModel::SetModel(heroId);
    const auto* gameData = ServicesManager::Get<GameDataService>();
    const auto* hero = gameData ? gameData->GetItem<SO_HeroData>(heroId.GetOr(std::string())) : nullptr;
    if (!hero) return;
    SetHeroName(LocalizationService::Translate(hero->Name.Str()));
    SetDescription(LocalizationService::Translate(hero->Description.Str()));
    SetPortrait(hero->IconAddress.Str());
    SetFrame(FrameFor(hero->NatStar));
    const auto* element = gameData->GetItem<SO_ElementsData>(ToLower(ToText(hero->Element)));
    SetElementIcon(element ? element->Icon.Str() : "");
    std::string stars;
    for (int i = 0; i < 5; i++)
        stars += i < hero->NatStar ? "<sprite name=icon-star>" : "<sprite name=icon-star_empty>";
    SetStars(stars);
    const auto stat = [](const char* icon, float value) {
        return std::make_shared<HeroStat>(icon, Format("{0:N0}", value));
    };
    Stats()->Assign({stat("icon-health", static_cast<float>(hero->HealthBase)),
                     stat("icon-slot_weapon", hero->AttackBase),
                     stat("icon-slot_chest", static_cast<float>(hero->ArmorBase))});
}

void HeroStatViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* stat = model.Get<std::shared_ptr<HeroStat>>();
    if (!stat) return;
    SetIcon((*stat)->icon);
    SetValue((*stat)->value);
}

// --- all of them

void HeroCardList::OnCreated()
{
    const auto* gameData = ServicesManager::Get<GameDataService>();
    const auto* heroes = gameData ? gameData->GetResource<SO_HeroData>() : nullptr;
    if (!heroes) return;
    _heroIds.assign(heroes->GetKeys().begin(), heroes->GetKeys().end());
    StableSort(_heroIds, [heroes](const std::string& a, const std::string& b) {
        return heroes->GetItem(a)->NatStar > heroes->GetItem(b)->NatStar;
    });
}

void HeroCardList::ConfigureCellForIndex(ScrollViewContentCell& cell, int index)
{
    cell.Host()->Get<HeroCard>()->SetModel(HeroId(index));
}

void HeroCardList::CellSelected(ScrollViewContentCell&, int index)
{
    if (auto* director = ServicesManager::Get<ScreenDirector>())
        director->PushDialogWithAddress("ui-screen-hero_card", false, HeroId(index)).Forget();
}

static Task<> ShowHeroes(Instruction)
{
    return ServicesManager::Get<ScreenDirector>()->PushScreenWithAddress("ui-screen-heroes");
}

// Until the barracks are there.
static const Route route{"ui-screen-barracks", &ShowHeroes};

Task<> HeroesScreen::OnBeginScreen(Any)
{
    if (_back) _back.Get()->SetAction<&HeroesScreen::GoBack>(this);
    return DoneTask();
}

Task<> HeroesScreen::GoBack()
{
    return ServicesManager::Get<ScreenDirector>()->PopScreen();
}

Task<> HeroCardDialog::WillBeginScreen(Any heroId)
{
    Host()->Get<HeroCard>()->SetModel(heroId);
    if (_close) _close.Get()->SetAction<&HeroCardDialog::DialogDidCancel>(this);
    return DoneTask();
}
} // namespace sample
