#include "ui/heroes/HeroViewModel.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/Words.h"
#include "services/Mark.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "services/wallet/WalletService.h"
#include "toolkit/screens/ScreenDirector.h"

namespace heroes
{
REFLECT(HeroViewModel, ViewModel, Read(Hero), Prop(Name), Prop(Level), Prop(Stars), Prop(HeroScore), Prop(HasScore),
        Prop(Unowned), Prop(IsHeroLocked), Prop(ShouldShowNextPreviousArrows))

// --- which hero is shown

bool HeroViewModel::SetHero(const HeroRecord& hero)
{
    HeroModelRecord model = MakeHeroModel(hero);
    if (!model)
    {
        Logger::Error("SetHero was given null", Owner::Default);
        return false;
    }
    const bool isAnother = !Hero() || Hero()->HeroId != model->HeroId || Hero()->HeroUniqueId != model->HeroUniqueId;
    SetName(Format("<sprite name={0}> {1}", ToLower(ToText(model->Element)), model->Name));
    SetLevel(Format("{0}/{1}", model->Level, model->MaxLevel));
    SetStars(::Hero::BuildStarsString(model->Evolution, model->Ascension, true));
    SetHeroScore(std::to_string(model->Score));
    SetHasScore(model->Score >= 0);
    SetUnowned(!The<HeroService>().PlayerOwnsAtLeastOneWithHeroId(model->HeroId));
    SetIsHeroLocked(hero->Locked);
    SetValue(_hero, std::move(model), "Hero");
    if (isAnother) HeroSwappedEvent::Fire();
    return true;
}

bool HeroViewModel::SetUnloadedHero(const std::string& heroId)
{
    return SetHero(::Hero::BuildNewHero(heroId));
}

void HeroViewModel::SetModel(const Any& hero)
{
    const auto* model = hero.Get<HeroModelRecord>();
    if (model && *model) SetHero((*model)->Instance);
}

// --- keeping the hero up to date

void HeroViewModel::OnEnabled()
{
    HearWhileEnabled<HeroUpdated, &HeroViewModel::OnChanged<HeroRecord>>();
    HearWhileEnabled<HeroesRemoved, &HeroViewModel::OnChanged<std::vector<HeroUniqueId>>>();
    HearWhileEnabled<EquipmentUpdated, &HeroViewModel::OnChanged<EquipmentRecord>>();
    HearWhileEnabled<EquipmentRemoved, &HeroViewModel::OnChanged<std::string>>();
    HearWhileEnabled<NftLockChanged, &HeroViewModel::OnChanged<std::string, bool>>();
    HearWhileEnabled<CurrencyChanged, &HeroViewModel::OnChanged<std::string, int>>();
    _isStale = true; // the hero may have changed meanwhile
}

void HeroViewModel::OnLateFrame()
{
    if (!Hero() || _isHeldBack || !_isStale) return;
    const auto& service = The<HeroService>();
    const HeroRecord now = service.GetHero(Hero()->HeroUniqueId);
    if (!now && service.GetAllOwnedHeroes().empty()) return; // no heroes are known until a new session has loaded them
    _isStale = false;
    SetHero(now ? now : Hero()->Instance);
}

Task<bool> HeroViewModel::Improve(Task<bool> request)
{
    const Mark heldBack(_isHeldBack);
    const auto circle = The<ScreenDirector>().ShowLoadingCircle();
    const bool hasImproved = co_await request;
    _isStale = true;
    co_return hasImproved;
}
} // namespace heroes
