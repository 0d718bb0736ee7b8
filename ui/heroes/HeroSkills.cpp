#include "ui/heroes/HeroSkills.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoNetworking/game/heroes_generated.h"
#include "battle/hud/HeroInfoViewModel.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ListBinding.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/ScrollRectHelpers.h"
#include "widgets/ShowDialog.h"
#include <algorithm>

using battle::SkillSlots;

namespace heroes
{
REFLECT(HeroSkillItemViewModel, ViewModel, Prop(SkillName), Prop(SkillDescription), Prop(SkillShortDescription),
        Prop(SkillAbilityType), Prop(SkillBannerLabel), Prop(SkillRankTitle), Prop(SkillTooltip), Prop(SkillSprite),
        Prop(SkillSpriteFrame), Prop(StateIcon), Prop(IsUnlocked), Prop(IsSelected), Prop(AreTagsVisible),
        Prop(HasBanner), Prop(IsSkillSet), Field(_selects), Method(OnTapped))
REFLECT(HeroSkillViewModel, HeroPage, Prop(SkillCurrentRank), Prop(NextSkill), Prop(LockedByEvolution),
        Prop(IsAtMaxSkillRank), Prop(HasNextSkill), Prop(CanRankUp), Read(SkillCost), Field(_rankUp), Method(OnRankUp),
        Method(OnPreview), Field(_effects))
REFLECT(RankUpSegment, ViewModel, Prop(Title), Prop(HasNewTalent), Read(Skills))
REFLECT(HeroSkillsPreviewViewModel, ViewModel, Read(Skills), Read(SkillCost), Prop(CurrentSkill), Prop(StateText),
        Prop(IsAtMaxRank), Prop(IsCurrentRankUnlocked), Prop(ShouldShowCosts))
REFLECT(HeroSkillsPreviewDialog, ScreenDialogController, Field(_ranks))

// --- an item

void HeroSkillItemViewModel::OnCreated()
{
    ViewModel::OnCreated();
    HeroSkillListItemSelected::RegisterListener<&HeroSkillItemViewModel::OnSelected>(this);
}

void HeroSkillItemViewModel::SetModel(const Any& skill)
{
    ViewModel::SetModel(skill);
    const auto* record = skill.Get<HeroSkillRecord>();
    _skill = record ? *record : nullptr;
    SetIsSkillSet(_skill != nullptr);
    if (!_skill) return;
    SetSkillName(_skill->Name);
    SetSkillDescription(_skill->Description);
    SetSkillShortDescription(_skill->ShortDescription);
    SetSkillAbilityType(_skill->AbilityType);
    SetSkillBannerLabel(_skill->BannerLabel);
    SetHasBanner(!_skill->BannerLabel.empty());
    SetSkillRankTitle(Translate("label_skillrank_display", _skill->Rank));
    SetSkillTooltip(_skill->IsUnlocked
                        ? _skill->Description
                        : Translate("label_skill_unlock_requirement", _skill->Rank) + "\n" + _skill->Description);
    SetSkillSprite(_skill->Icon);
    SetAreTagsVisible(_skill->Slot == SkillSlots::Ability);
    SetSkillSpriteFrame(AreTagsVisible() ? "atlas-dialogs[ability_frame_active]"
                                         : "atlas-dialogs[ability_frame_simple]");
    SetStateIcon(_skill->IsUnlocked ? "atlas-icons[checkmark]" : "atlas-icons[lock]");
    SetIsUnlocked(_skill->IsUnlocked);
}

void HeroSkillItemViewModel::OnTapped()
{
    if (_selects && _skill)
        HeroSkillListItemSelected::Fire(_skill);
    else
        TriggerTooltip();
}

void HeroSkillItemViewModel::OnSelected(const HeroSkillRecord& skill)
{
    SetIsSelected(_skill && skill && _skill->Rank == skill->Rank && _skill->Slot == skill->Slot);
}

void HeroSkillItemViewModel::TriggerTooltip()
{
    if (_skill) The<TooltipManager>().ShowDescriptiveTooltip(Host(), SkillName(), SkillAbilityType(), SkillTooltip());
}

// --- the page

bool HeroSkillViewModel::HasDot(const HeroInstance& hero) const
{
    return Hero::CanRankUpSkill(hero);
}

// Returns what the hero needs before its next rank; empty if nothing.
static std::string DescribeLock(const HeroModel& hero, const HeroSkillModel& next)
{
    if (hero.Evolution < next.EvolutionLevel)
        return Translate("hero_evolve_to_rankup_label", Constants().GetEvolutionInlineSpriteId(next.EvolutionLevel));
    if (hero.Ascension < next.AscensionLevel)
        return Translate("hero_ascend_to_rankup_label", next.AscensionLevel, next.Rank, next.MaxRankAtAscensionLevel);
    return "";
}

void HeroSkillViewModel::ShowHero(const HeroModel& hero)
{
    const HeroSkillRecord& next = hero.NextUpgradableSkill;
    SetIsAtMaxSkillRank(hero.SkillRank >=
                        Hero::GetMaxSkillRank(hero.StartingStarCount, hero.Evolution, hero.Ascension));
    SetSkillCurrentRank(IsAtMaxSkillRank() ? Translate("label_skillrank_display", hero.SkillRank)
                                           : Translate("hero_rank_to_label", hero.SkillRank, hero.SkillRank + 1));
    SetHasNextSkill(next != nullptr);
    if (next || !hero.SkillRanks.empty()) SetNextSkill(next ? next : hero.SkillRanks.back());
    SetLockedByEvolution(!next                ? Translate("hero_max_rank_label")
                         : IsAtMaxSkillRank() ? DescribeLock(hero, *next)
                                              : "");
    SkillCost()->Assign(next && !IsAtMaxSkillRank() ? next->Cost : CostRecords());
    SetCanRankUp(Hero::CanRankUpSkill(*hero.Instance));
    _rankUp->SetInteractable(CanRankUp());
}

Task<> HeroSkillViewModel::OnRankUp()
{
    const HeroModelRecord hero = View()->Hero();
    if (!co_await View()->Improve(
            HasSucceeded(The<HeroService>().RankUpHeroSkill(hero->HeroUniqueId), "RankUp failed", hero->HeroId)))
        co_return;
    HeroRankedUpEvent::Fire();
    for (const auto& effect : _effects) PlayEffect(effect).Forget();
}

void HeroSkillViewModel::OnPreview()
{
    HeroSkillsPreviewDialog::Show(View()->Hero());
}

// --- all ranks

void RankUpSegment::SetModel(const Any& ranks)
{
    ViewModel::SetModel(ranks);
    const auto* record = ranks.Get<std::shared_ptr<const SkillRanks>>();
    if (!record || !*record) return;
    SetTitle((*record)->Title);
    SetHasNewTalent(std::ranges::any_of((*record)->Skills, [](const auto& skill) { return skill->IsNewTalent; }));
    Skills()->Assign((*record)->Skills);
}

void HeroSkillsPreviewDialog::Show(HeroModelRecord hero)
{
    ShowDialog("ui-screen-rank_up", std::move(hero));
}

Task<> HeroSkillsPreviewDialog::OnBeginScreen(Any userData)
{
    const auto* hero = userData.Get<HeroModelRecord>();
    if (hero) Host()->Need<HeroSkillsPreviewViewModel>().FetchData(*hero);
    ScrollToChosen().Forget();
    return DoneTask();
}

Task<> HeroSkillsPreviewDialog::ScrollToChosen()
{
    co_await ScrollRectHelpers::AwaitPlace(Host());
    const auto rows = Host()->GetInChildren<HeroSkillItemViewModel>();
    const auto chosen = std::ranges::find_if(rows, [](const auto* row) { return row->IsSelected(); });
    if (chosen != rows.end()) _ranks->CenterItem((*chosen)->Host(), false);
}

void HeroSkillsPreviewViewModel::OnCreated()
{
    ViewModel::OnCreated();
    HeroSkillListItemSelected::RegisterListener<&HeroSkillsPreviewViewModel::OnSelected>(this);
    ObservableListUpdated::RegisterListener<&HeroSkillsPreviewViewModel::OnListUpdated>(this);
}

void HeroSkillsPreviewViewModel::FetchData(const HeroModelRecord& hero)
{
    _hero = hero;
    std::vector<std::shared_ptr<SkillRanks>> segments;
    int evolution = -1;
    for (const HeroSkillRecord& skill : hero->SkillRanks)
    {
        const int needed = std::max(1, skill->EvolutionLevel); // every hero begins with at least 1
        if (segments.empty() || needed != evolution)
        {
            evolution = needed;
            segments.push_back(std::make_shared<SkillRanks>());
            segments.back()->Title = Translate("label_evolution_display", evolution);
        }
        segments.back()->Skills.push_back(skill);
    }
    const int most = Hero::GetMaxSkillRank(hero->StartingStarCount, hero->Evolution, hero->Ascension);
    SetIsAtMaxRank(hero->SkillRank >= most);
    HeroSkillRecord current = hero->SkillRanks.empty() ? nullptr : hero->SkillRanks.front();
    for (const HeroSkillRecord& skill : hero->SkillRanks)
        if (skill->Rank == std::min(hero->SkillRank + 1, most)) current = skill;
    Skills()->Assign({segments.begin(), segments.end()});
    OnSelected(current);
}

// Marks the selected skill, now that the rows exist.
void HeroSkillsPreviewViewModel::OnListUpdated(const std::string& name)
{
    if (name == "RankUpSegment.Skills") HeroSkillListItemSelected::Fire(CurrentSkill());
}

void HeroSkillsPreviewViewModel::OnSelected(const HeroSkillRecord& skill)
{
    if (!skill || !_hero) return;
    SetCurrentSkill(skill);
    SetIsCurrentRankUnlocked(_hero->SkillRank >= skill->Rank && !IsAtMaxRank());
    SetShouldShowCosts(!IsCurrentRankUnlocked() && !IsAtMaxRank());
    SkillCost()->Assign(ShouldShowCosts() ? skill->Cost : CostRecords());
    SetStateText(ShouldShowCosts() ? ""
                                   : Translate(IsAtMaxRank() ? "hero_all_ranks_label" : "hero_rank_reached_label"));
}
} // namespace heroes
