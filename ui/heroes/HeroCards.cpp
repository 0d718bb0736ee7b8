#include "ui/heroes/HeroCards.h"

using namespace engine;

namespace heroes
{
REFLECT(BasicHeroViewModel, ViewModel, Prop(Name), Prop(Element), Prop(LargeIcon), Prop(SmallIcon), Prop(Role),
        Prop(RoleText), Prop(Stars), Prop(Level), Prop(ScoreText), Prop(RarityBorder), Prop(IsHeroSet),
        Prop(IsHeroLocked))
REFLECT(HeroCardViewModel, BasicHeroViewModel, Prop(IsSelected), Prop(PressedCommand), Field(_taggedButton),
        Field(_tag))
REFLECT(FusionListHeroCardViewModel, HeroCardViewModel, Prop(IsSelectedForFusion))
REFLECT(HeroThumbnailCell, BasicHeroViewModel, Prop(Line), Prop(TeamSlot), Prop(HasTeamSlot), Prop(IsSelected),
        Prop(IsNotAvailable), Prop(HasProgression), Field(_longPressDuration))
REFLECT(HeroSelectGrid, Component)
REFLECT(HeroSelectorViewModelBase, ViewModel, Read(HeroList), Read(SelectedHeroList), Read(SelectedHeroTraits),
        Prop(CurrentlySelectedHero), Prop(Rarity), Prop(RarityColor), Prop(Personality), Prop(IsSelectionListEmpty),
        Prop(IsHeroListEmpty), Prop(CloseDialogCommand), Prop(DoneButtonCommand))

HeroCardRecord MakeHeroCard(const HeroInstance&)
{
    return nullptr;
}

HeroCardRecord GetHeroModelFromUniqueId(const HeroUniqueId&)
{
    return nullptr;
}

void BasicHeroViewModel::SetModel(const Any& card)
{
    const auto* hero = card.Get<HeroCardRecord>();
    _hero = hero ? *hero : nullptr;
    ViewModel::SetModel(card);
    Refresh();
}

void BasicHeroViewModel::Refresh()
{
    SetIsHeroSet(_hero != nullptr);
}

void HeroCardViewModel::OnCreated() {}
void HeroCardViewModel::Refresh()
{
    BasicHeroViewModel::Refresh();
}
Task<> HeroCardViewModel::OnHeroCardPressed()
{
    return DoneTask();
}
void HeroCardViewModel::OnHeroCardSelected(const HeroUniqueId&) {}
void HeroCardViewModel::RegisterEvents() {}
void HeroCardViewModel::UnregisterEvents() {}
void FusionListHeroCardViewModel::Refresh()
{
    HeroCardViewModel::Refresh();
}
void FusionListHeroCardViewModel::RegisterEvents() {}
void FusionListHeroCardViewModel::UnregisterEvents() {}

void HeroThumbnailCell::InitWithHeroData(HeroRecord hero, HeroCallback, HeroCallback, bool)
{
    _instance = std::move(hero);
}
void HeroThumbnailCell::ShowStars() {}
void HeroThumbnailCell::ShowCp() {}
void HeroThumbnailCell::ShowScore() {}
void HeroThumbnailCell::SetTeamSlotNumber(int) {}
void HeroThumbnailCell::SetTagger(Tag, std::string) {}
void HeroThumbnailCell::SubstituteSnapshotData(const std::string&) {}
std::string HeroThumbnailCell::GetHeroId() const
{
    return _instance ? _instance->HeroId : "";
}
HeroUniqueId HeroThumbnailCell::GetUniqueId() const
{
    return _instance ? _instance->HeroUniqueId : HeroUniqueId();
}
void HeroThumbnailCell::OnCreated() {}
void HeroThumbnailCell::OnDisabled() {}
void HeroThumbnailCell::OnPointerDown(PointerEvent&) {}
void HeroThumbnailCell::OnPointerUp(PointerEvent&) {}

void HeroSelectGrid::InitWithHeroData(HeroRecords heroes, HeroCallback, HeroCallback, CellRule)
{
    _heroes = std::move(heroes);
}
void HeroSelectGrid::SetCell(SceneObject&, int) {}
void HeroSelectGrid::ScrollTo(const HeroUniqueId&) {}
void HeroSelectGrid::RefreshVisibleCells() {}
HeroThumbnailCell* HeroSelectGrid::GetHeroCell(const HeroUniqueId&) const
{
    return nullptr;
}

void HeroSelectorViewModelBase::LoadHeroes(const HeroFilter&) {}
void HeroSelectorViewModelBase::LoadSelectedHeroes(const std::vector<HeroUniqueId>&) {}
void HeroSelectorViewModelBase::LoadSelectedHeroes(int) {}
std::vector<HeroUniqueId> HeroSelectorViewModelBase::GetSelectedHeroIds() const
{
    return {};
}
bool HeroSelectorViewModelBase::IsInSlot(const HeroUniqueId&) const
{
    return false;
}
void HeroSelectorViewModelBase::ClearSelectedHeroes() {}
void HeroSelectorViewModelBase::OnHeroTapped(const HeroCardRecord&) {}
Task<> HeroSelectorViewModelBase::OnCloseDialog()
{
    return DoneTask();
}
Task<> HeroSelectorViewModelBase::OnDoneButton()
{
    return DoneTask();
}
int HeroSelectorViewModelBase::VarnoListSort(const BasicHeroModel&, const BasicHeroModel&) const
{
    return 0;
}
void HeroSelectorViewModelBase::OnCreated()
{
    _heroListIsReady = _selectedHeroListIsReady = false;
    _currentTargetIndex = 0;
}
} // namespace heroes
