#include "ui/heroes/HeroCards.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Sort.h"
#include "ZorvikCore/Words.h"
#include "battle/game/AutoPlayService.h"
#include "services/above/IDialogs.h"
#include "services/campaigns/Level.h"
#include "services/heroes/Hero.h"
#include "services/heroes/HeroLook.h"
#include "services/heroes/HeroService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ListBinding.h"
#include "toolkit/ui/ZorvikButton.h"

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
        Prop(IsNotAvailable), Prop(IsSought), Prop(HasProgression), Field(_longPressDuration), Method(OnPressed))
REFLECT(HeroSelectGrid, Component, Field(_nobody))
REFLECT(HeroSelectorViewModelBase, ViewModel, Read(HeroList), Read(SelectedHeroList), Read(SelectedHeroTraits),
        Prop(CurrentlySelectedHero), Prop(Rarity), Prop(RarityColor), Prop(Personality), Prop(IsSelectionListEmpty),
        Prop(IsHeroListEmpty), Prop(CloseDialogCommand), Prop(DoneButtonCommand))

static HeroRecord OwnedHero(const HeroUniqueId& id)
{
    return id.IsValid() ? The<HeroService>().GetHero(id) : nullptr;
}

// --- records

static HeroCardRecord MakeHeroCard(const HeroInstance& hero, const data::HeroDataT& row)
{
    auto card = std::make_shared<BasicHeroModel>();
    card->Id = hero.HeroId;
    card->UniqueId = hero.HeroUniqueId;
    card->FamilyId = row.FamilyId.Str();
    card->SmallIcon = heroes::InEvolvedLook(row.IconAddress, row, hero.Evolution);
    card->LargeIcon = heroes::InEvolvedLook(row.TriangleIcon, row, hero.Evolution);
    card->Name = Hero::GetName(&row);
    card->Element = row.Element;
    card->Role = row.Role;
    card->Ascension = hero.Ascension;
    card->Evolution = hero.Evolution;
    card->Level = hero.Level;
    card->Score = hero.HeroScore;
    card->RarityLevel = row.NatStar;
    return card;
}

HeroCardRecord MakeHeroCard(const HeroInstance& hero)
{
    const auto* row = Hero::GetHeroData(hero.HeroId);
    return row ? MakeHeroCard(hero, *row) : nullptr;
}

int CompareNames(const BasicHeroModel& a, const BasicHeroModel& b)
{
    // Fast path: in long lists, many heroes have the same name.
    return a.Name == b.Name ? 0 : SortKey(Translate(a.Name)).compare(SortKey(Translate(b.Name)));
}

HeroCardRecord GetHeroModelFromUniqueId(const HeroUniqueId& id)
{
    const HeroRecord hero = OwnedHero(id);
    return hero ? MakeHeroCard(*hero) : nullptr;
}

HeroTraits BasicHeroModel::Traits() const
{
    const HeroRecord hero = OwnedHero(UniqueId);
    return hero ? GetTraits(*hero) : HeroTraits();
}

// --- cards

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
    const BasicHeroModel hero = _hero ? *_hero : BasicHeroModel();
    const bool hasElement =
        _hero && hero.Element != data::ElementSystemTypes::None && hero.Element != data::ElementSystemTypes::Neutral;
    SetName(Translate(hero.Name));
    SetElement(hasElement ? ::Hero::GetAttributeIcon(hero.Element) : "");
    SetLargeIcon(hero.LargeIcon);
    SetSmallIcon(hero.SmallIcon);
    SetRole(_hero ? ::Hero::GetRoleIcon(hero.Role) : "");
    SetRoleText(_hero ? ::Hero::GetRoleInlineSpriteString(hero.Role) + " " + ::Hero::GetRoleString(hero.Role) : "");
    SetStars(_hero ? ::Hero::BuildStarsString(hero.Evolution, hero.Ascension, true) : "");
    SetLevel(_hero ? std::to_string(hero.Level) : "");
    SetScoreText(_hero ? Format("<sprite name=hero_team_score> {0}", hero.Score) : "");
    const std::string frame = _hero ? ::Hero::GetRarityFrame(static_cast<::Rarity>(hero.RarityLevel)) : "";
    const auto* row = _hero ? ::Hero::GetHeroData(hero.Id) : nullptr;
    SetRarityBorder(row ? heroes::InEvolvedLook(frame, *row, hero.Evolution) : frame);
    if (!_hero) return;
    const HeroRecord owned = OwnedHero(hero.UniqueId);
    SetIsHeroLocked(owned && owned->Locked);
}

void HeroCardViewModel::OnCreated()
{
    SetPressedCommand(Command::To<&HeroCardViewModel::OnHeroCardPressed>(this));
}

Task<> HeroCardViewModel::OnHeroCardPressed()
{
    HeroCardTappedEvent::Fire(Hero());
    return DoneTask();
}

void HeroCardViewModel::OnEnabled()
{
    HearWhileEnabled<HeroSelectedEvent, &HeroCardViewModel::OnHeroCardSelected>();
}

void HeroCardViewModel::OnHeroCardSelected(const HeroUniqueId& id)
{
    _currentlySelectedId = id;
    SetIsSelected(Hero() && id.IsValid() && Hero()->UniqueId == id);
}

void HeroCardViewModel::Refresh()
{
    OnHeroCardSelected(_currentlySelectedId);
    if (_taggedButton && Hero()) _taggedButton->SetTagInfo(_tag, Hero()->Id);
    BasicHeroViewModel::Refresh();
}

void FusionListHeroCardViewModel::OnEnabled()
{
    HearWhileEnabled<HeroSelectedForFusionEvent, &FusionListHeroCardViewModel::OnSlotsChanged>();
    HearWhileEnabled<HeroUnselectedForFusionEvent, &FusionListHeroCardViewModel::OnSlotsChanged>();
    HeroCardViewModel::OnEnabled();
}

void FusionListHeroCardViewModel::Refresh()
{
    const auto* picker = Host()->GetInParents<HeroSelectorViewModelBase>();
    SetIsSelectedForFusion(Hero() && picker && picker->IsInSlot(Hero()->UniqueId));
    HeroCardViewModel::Refresh();
    if (!picker) return;
    const HeroCardRecord current = picker->CurrentlySelectedHero(); // may have changed while this card was out of view
    OnHeroCardSelected(current ? current->UniqueId : HeroUniqueId());
}

// --- tiles

void HeroThumbnailCell::InitWithHeroData(HeroRecord hero, HeroCallback heroSelected, HeroCallback heroLongPress,
                                         bool showsProgression)
{
    _instance = std::move(hero);
    _onHeroClicked = std::move(heroSelected);
    _onLongPress = std::move(heroLongPress);
    const HeroCardRecord card = _instance ? MakeHeroCard(*_instance) : nullptr;
    SetModel(card);
    Host()->SetActive(card != nullptr);
    if (!card) return;
    SetHasProgression(showsProgression && ::Hero::HasProgressionAvailable(*_instance));
    SetLocked(false);
    SetIsSought(false);
    SetSelected(false);
    SetTeamSlotNumber(0);
    ShowStars();
}

void HeroThumbnailCell::ShowStars()
{
    SetLine(Stars());
}

void HeroThumbnailCell::ShowCp()
{
    if (_instance) SetLine(Format("<sprite name=cp> {0}", ::Hero::GetBaseCost(*_instance)));
}

void HeroThumbnailCell::ShowScore()
{
    if (!_instance) return;
    SetLine(Translate("label_hero_score", _instance->HeroScore));
}

void HeroThumbnailCell::SetTeamSlotNumber(int slot)
{
    SetHasTeamSlot(slot > 0);
    SetTeamSlot(slot > 0 ? std::to_string(slot) : "");
}

void HeroThumbnailCell::SetTagger(Tag tag, std::string key)
{
    if (auto* tagger = Host()->Get<Tagger>()) tagger->SetTagInfo(tag, std::move(key));
}

void HeroThumbnailCell::SetTaggerAmong(const HeroRecords& heroes, Tag tag)
{
    const auto first = std::ranges::find(heroes, GetHeroId(), &HeroInstance::HeroId);
    const bool isFirst = first != heroes.end() && (*first)->HeroUniqueId == GetUniqueId();
    SetTagger(isFirst ? tag : Tag::None, isFirst ? GetHeroId() : "");
}

void HeroThumbnailCell::SubstituteSnapshotData(const std::string& levelId)
{
    const auto* then = _instance ? The<battle::AutoPlayService>().GetHeroSnapshot(levelId, GetUniqueId()) : nullptr;
    if (!then) return; // without a recorded battle, the hero is shown as it is now
    SetLevel(std::to_string(then->Level));
    SetStars(::Hero::BuildStarsString(then->Evo, then->Ascension, true));
    ShowStars();
}

std::string HeroThumbnailCell::GetHeroId() const
{
    return _instance ? _instance->HeroId : "";
}

HeroUniqueId HeroThumbnailCell::GetUniqueId() const
{
    return _instance ? _instance->HeroUniqueId : HeroUniqueId();
}

void HeroThumbnailCell::OnPointerDown(PointerEvent&)
{
    _wasLongPress = false;
    if (_onLongPress && !ZorvikButton::IsPerformingAction()) WaitForLongPress().Forget();
}

void HeroThumbnailCell::OnPointerUp(PointerEvent&)
{
    (void)_presses.Next();
}

void HeroThumbnailCell::OnDisabled()
{
    (void)_presses.Next();
}

Task<> HeroThumbnailCell::WaitForLongPress()
{
    const auto press = _presses.Next();
    co_await Delay(_longPressDuration);
    if (!press.IsLatest() || ZorvikButton::IsPerformingAction()) co_return;
    _wasLongPress = true;
    _onLongPress(_instance).Forget();
}

Task<> HeroThumbnailCell::OnPressed()
{
    return std::exchange(_wasLongPress, false) ? DoneTask() : _onHeroClicked(_instance);
}

// --- the grid

void HeroSelectGrid::InitWithHeroData(HeroRecords heroes, HeroCallback heroSelected, HeroCallback heroLongPress,
                                      CellRule onPostCellInit, int apart)
{
    _heroes = std::move(heroes);
    _apart = apart;
    _onHeroSelected = std::move(heroSelected);
    _onHeroLongPress = std::move(heroLongPress);
    _onPostCellInit = std::move(onPostCellInit);
    Grid()->SetDataSource(this);
    Grid()->Reload();
    _nobody->SetActive(_heroes.empty());
}

void HeroSelectGrid::SetCell(SceneObject& cell, int index)
{
    auto& tile = cell.Need<HeroThumbnailCell>();
    const HeroRecord& hero = _heroes.at(static_cast<std::size_t>(index));
    tile.InitWithHeroData(hero, _onHeroSelected, _onHeroLongPress);
    tile.SetTaggerAmong(_heroes, Tag::TeamSelect_Hero);
    _onPostCellInit(hero, tile);
}

void HeroSelectGrid::ScrollTo(const HeroUniqueId& id)
{
    const auto found = std::ranges::find(_heroes, id, [](const HeroRecord& hero) { return hero->HeroUniqueId; });
    if (found != _heroes.end()) Grid()->ScrollTo(static_cast<int>(found - _heroes.begin()));
}

void HeroSelectGrid::RefreshVisibleCells()
{
    Grid()->EachCell([this](SceneObject& cell, int index) {
        _onPostCellInit(_heroes[static_cast<std::size_t>(index)], cell.Need<HeroThumbnailCell>());
    });
}

HeroThumbnailCell* HeroSelectGrid::GetHeroCell(const HeroUniqueId& id) const
{
    HeroThumbnailCell* found = nullptr;
    Grid()->EachCell([&](const SceneObject& cell, int) {
        auto* tile = cell.Get<HeroThumbnailCell>();
        if (!found && tile && tile->GetUniqueId() == id) found = tile;
    });
    return found;
}

// --- pickers

void HeroSelectorViewModelBase::OnCreated()
{
    SetCloseDialogCommand(Command::To<&HeroSelectorViewModelBase::OnCloseDialog>(this));
    SetDoneButtonCommand(
        Command::To<&HeroSelectorViewModelBase::OnDoneButton, &HeroSelectorViewModelBase::CanPressDoneButton>(this));
    HeroCardTappedEvent::RegisterListener<&HeroSelectorViewModelBase::OnHeroTapped>(this);
    ObservableListUpdated::RegisterListener<&HeroSelectorViewModelBase::OnListUpdated>(this);
    HeroSelectedForFusionEvent::RegisterListener<&HeroSelectorViewModelBase::OnSelectedListChange>(this);
    HeroUnselectedForFusionEvent::RegisterListener<&HeroSelectorViewModelBase::OnSelectedListChange>(this);
}

void HeroSelectorViewModelBase::OnListUpdated(const std::string& propertyName)
{
    const std::string own(Reflect().type->name.brief);
    if (propertyName == own + ".HeroList") _heroListIsReady = true;
    if (propertyName == own + ".SelectedHeroList") _selectedHeroListIsReady = true;
    if (_heroListIsReady && _selectedHeroListIsReady) _listsAreReady.Set();
}

void HeroSelectorViewModelBase::LoadHeroes(const HeroFilter& filter)
{
    std::vector<HeroCardRecord> cards;
    for (const HeroRecord& hero : The<HeroService>().GetAllOwnedHeroes())
        if (const auto* row = Hero::GetHeroData(hero->HeroId); row && filter(*hero, *row))
            cards.push_back(MakeHeroCard(*hero, *row));
    Sort(cards, [this](const HeroCardRecord& a, const HeroCardRecord& b) { return VarnoListSort(*a, *b) < 0; });
    SetIsHeroListEmpty(cards.empty());
    HeroList()->Assign(std::move(cards));
}

void HeroSelectorViewModelBase::LoadSelectedHeroes(const std::vector<HeroUniqueId>& selectedHeroes)
{
    std::vector<HeroCardRecord> slots{nullptr};
    for (std::size_t i = 1; i < selectedHeroes.size(); i++)
        slots.push_back(GetHeroModelFromUniqueId(selectedHeroes[i]));
    SetSlots(std::move(slots), selectedHeroes.empty() ? nullptr : GetHeroModelFromUniqueId(selectedHeroes.front()));
}

void HeroSelectorViewModelBase::LoadSelectedHeroes(int emptySelectionSlots)
{
    SetSlots(std::vector<HeroCardRecord>(static_cast<std::size_t>(emptySelectionSlots)), nullptr);
}

void HeroSelectorViewModelBase::SetSlots(std::vector<HeroCardRecord> slots, HeroCardRecord initialHero)
{
    SelectedHeroList()->Assign(std::move(slots));
    SetInitialHeroAfterDoneLoading(std::move(initialHero)).Forget();
}

// Waits until the lists have their cards, then selects the hero as a tap would.
Task<> HeroSelectorViewModelBase::SetInitialHeroAfterDoneLoading(HeroCardRecord hero)
{
    co_await _listsAreReady.Get();
    OnHeroTapped(hero);
}

void HeroSelectorViewModelBase::OnHeroTapped(const HeroCardRecord& hero)
{
    if (hero)
    {
        const HeroRecord owned = OwnedHero(hero->UniqueId);
        if (!owned) return; // the hero was sold or consumed meanwhile
        if (owned->Locked && !CanSelectLockedVarnos())
        {
            The<IDialogs>().ShowMessage("title_hero", "desc_cant_select_locked_varno").Forget();
            return;
        }
        const int slot = FindSlotOf(hero->UniqueId);
        if (slot >= 0 && slot == _currentTargetIndex)
            RemoveHeroAtIndex(slot);
        else if (slot >= 0)
            SelectHeroAtIndex(slot);
        else if (IsSlot(_currentTargetIndex) && HeroIn(_currentTargetIndex))
            SwapHeroAtIndex(_currentTargetIndex, hero);
        else
            AddNewHeroToList(hero);
    }
    else
        ResetSelectionIndex();
    TellAboutCurrentHero();
    SetIsSelectionListEmpty(GetSelectedHeroIds().empty());
}

void HeroSelectorViewModelBase::TellAboutCurrentHero()
{
    const HeroCardRecord hero = CurrentlySelectedHero();
    const HeroRecord owned = hero ? OwnedHero(hero->UniqueId) : nullptr;
    SetRarity(hero ? TranslateOr(Format("nat_stars_{0}", hero->RarityLevel), "") : "");
    SetRarityColor(hero ? GetRarityColor(hero->RarityLevel) : Color{0, 0, 0, 0});
    SetPersonality(owned ? GetPersonality(*owned) : nullptr);
    SelectedHeroTraits()->Assign(owned ? GetTraits(*owned) : HeroTraits());
}

// --- slots

int HeroSelectorViewModelBase::FindSlotOf(const HeroUniqueId& id) const
{
    return SelectedHeroList()->FindIndex([&](const HeroCardRecord& hero) { return hero && hero->UniqueId == id; });
}

int HeroSelectorViewModelBase::FindFirstEmptySlot() const
{
    return SelectedHeroList()->FindIndex([](const HeroCardRecord& hero) { return !hero; });
}

bool HeroSelectorViewModelBase::IsInSlot(const HeroUniqueId& id) const
{
    return id.IsValid() && FindSlotOf(id) >= 0;
}

std::vector<HeroUniqueId> HeroSelectorViewModelBase::GetSelectedHeroIds() const
{
    std::vector<HeroUniqueId> ids;
    for (const HeroCardRecord& hero : *SelectedHeroList())
        if (hero && hero->UniqueId.IsValid()) ids.push_back(hero->UniqueId);
    return ids;
}

void HeroSelectorViewModelBase::PutIntoSlot(int index, HeroCardRecord hero)
{
    SelectedHeroList()->Replace(static_cast<std::size_t>(index), std::move(hero));
    SetIsSelectionListEmpty(GetSelectedHeroIds().empty());
}

void HeroSelectorViewModelBase::AddNewHeroToList(const HeroCardRecord& hero)
{
    const int slot = FindFirstEmptySlot();
    if (slot < 0) return;
    PutIntoSlot(slot, hero);
    const int next = FindFirstEmptySlot();
    _currentTargetIndex = next < 0 ? slot : next;
    SetCurrentlySelectedHero(hero);
    HeroSelectedForFusionEvent::Fire(hero->UniqueId);
    HeroSelectedEvent::Fire(hero->UniqueId);
}

void HeroSelectorViewModelBase::SwapHeroAtIndex(int index, const HeroCardRecord& hero)
{
    if (!IsSlot(index))
        return Logger::Error("Trying to swap heroes with an invalid index.", Owner::Default,
                             {{"index", std::to_string(index)}, {"Hero id", hero->Id}}, ReportingMethod::LocalOnly);
    _currentTargetIndex = index;
    const HeroCardRecord before = HeroIn(index);
    PutIntoSlot(index, hero);
    SetCurrentlySelectedHero(hero);
    if (before) HeroUnselectedForFusionEvent::Fire(before->UniqueId);
    HeroSelectedForFusionEvent::Fire(hero->UniqueId);
    HeroSelectedEvent::Fire(hero->UniqueId);
}

void HeroSelectorViewModelBase::RemoveHeroAtIndex(int index)
{
    if (!IsSlot(index))
        return Logger::Error("Trying to remove a hero at an invalid index.", Owner::Default,
                             {{"index", std::to_string(index)}}, ReportingMethod::LocalOnly);
    _currentTargetIndex = index;
    const HeroCardRecord before = HeroIn(index);
    PutIntoSlot(index, nullptr);
    SetCurrentlySelectedHero(nullptr);
    if (before) HeroUnselectedForFusionEvent::Fire(before->UniqueId);
    HeroSelectedEvent::Fire(HeroUniqueId());
}

void HeroSelectorViewModelBase::SelectHeroAtIndex(int index)
{
    if (!IsSlot(index)) return;
    _currentTargetIndex = index;
    SetCurrentlySelectedHero(HeroIn(index));
    HeroSelectedEvent::Fire(HeroIn(index) ? HeroIn(index)->UniqueId : HeroUniqueId());
}

void HeroSelectorViewModelBase::ResetSelectionIndex()
{
    const int empty = FindFirstEmptySlot();
    _currentTargetIndex = empty < 0 ? static_cast<int>(SelectedHeroList()->Count()) - 1 : empty;
    SetCurrentlySelectedHero(IsSlot(_currentTargetIndex) ? HeroIn(_currentTargetIndex) : nullptr);
    HeroSelectedEvent::Fire(HeroUniqueId());
}

void HeroSelectorViewModelBase::ClearSelectedHeroes()
{
    for (int i = static_cast<int>(SelectedHeroList()->Count()) - 1; i >= 0; i--)
        if (HeroIn(i)) RemoveHeroAtIndex(i);
}

// --- closing

Task<> HeroSelectorViewModelBase::OnCloseDialog()
{
    auto* dialog = Host()->GetInParents<ScreenDialogController>();
    return dialog ? dialog->PopDialog(true) : DoneTask();
}

Task<> HeroSelectorViewModelBase::OnDoneButton()
{
    HeroFusionSelectedEvent::Fire(GetSelectedHeroIds());
    return OnCloseDialog();
}

int HeroSelectorViewModelBase::VarnoListSort(const BasicHeroModel& a, const BasicHeroModel& b) const
{
    if (a.Evolution != b.Evolution) return a.Evolution - b.Evolution;
    if (a.Level != b.Level) return a.Level - b.Level;
    return CompareNames(a, b);
}
} // namespace heroes
