#include "battle/hud/SelectedEntityHud.h"
#include "battle/above/IHeroScreens.h"
#include "battle/above/TutorialEvents.h"
#include "battle/client/GameEvents.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/heroes/HeroService.h"

namespace battle
{
using namespace GameEvents;

REFLECT(SelectedEntityHud, Taggable, Field(_info), Field(_levelUpButton), Method(OnLevelUpButton))
REFLECT(SelectedEntityHudReactiveUI, engine::Component, Field(_hudShowingReactionOffset))
REFLECT(HeroesLocked, Tagger)

void SelectedEntityHud::OnCreated()
{
    Taggable::OnCreated();
    HeroSelectScreenSetVisibilitiy::RegisterListener<&SelectedEntityHud::HandleHeroInfoShown>(this);
    ClientHeroProgressionStateChanged::RegisterListener<&SelectedEntityHud::OnHeroChanged>(this);
    ClientHeroBoostChanged::RegisterListener<&SelectedEntityHud::OnHeroChanged>(this);
    HeroesRefreshed::RegisterListener<&SelectedEntityHud::OnHeroesRefreshed>(this);
    InternalSetEnableRequest(false);
}

void SelectedEntityHud::HandleHeroInfoShown(bool isVisible, const HeroRecord& hero)
{
    if (isVisible && !hero) return;
    _hero = isVisible ? hero : nullptr;
    Refresh();
    InternalSetEnableRequest(isVisible);
}

void SelectedEntityHud::Refresh()
{
    if (!_hero) return;
    _info->SetHero(_hero);
    const bool isLent = !The<HeroService>().GetHero(_hero->HeroUniqueId);
    _levelUpButton->Host()->SetActive(!isLent);
}

Task<> SelectedEntityHud::OnLevelUpButton()
{
    auto* screens = ServicesManager::Get<IHeroScreens>();
    const HeroRecord hero = _hero ? The<HeroService>().GetHero(_hero->HeroUniqueId) : nullptr;
    if (hero && screens) screens->ShowLevelUp(hero).Forget();
    return DoneTask();
}

void SelectedEntityHudReactiveUI::OnCreated()
{
    _startPos = Host()->GetAnchoring().anchoredPosition;
    SelectedEntityHudGameplayChanged::RegisterListener<&SelectedEntityHudReactiveUI::OnHudShowing>(this);
}

void SelectedEntityHudReactiveUI::OnHudShowing(bool isAboveRow, bool isShown)
{
    Host()->SetAnchoredPosition(isAboveRow && isShown ? _startPos + _hudShowingReactionOffset : _startPos);
}

void HeroesLocked::OnCreated()
{
    Tagger::OnCreated();
    TutorialEvents::RestrictDeploymentRequest::RegisterListener<&HeroesLocked::OnRestrictDeployment>(this);
    RecalculateVisibility();
}

void HeroesLocked::OnRestrictDeployment(const std::vector<std::string>& heroIds, bool isSilent)
{
    _restrictionShouldShow = !isSilent && !heroIds.empty();
    RecalculateVisibility();
}
} // namespace battle
