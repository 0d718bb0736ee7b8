#include "ui/bounties/BountyVarnoSelector.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/quests_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "services/account/AccountEvents.h"
#include "services/heroes/Hero.h"
#include "services/rewards/Parsing.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/GenericDialog.h"

namespace bounties
{
REFLECT(BountyRequirementCellViewModel, ViewModel, Prop(IconKey), Prop(ReqIsMet), Prop(FilterIsActive),
        Prop(PressedCommand))
REFLECT(BountyVarnoSelectorViewModel, heroes::HeroSelectorViewModelBase, Prop(Title), Prop(Description), Read(Rewards),
        Read(Requirements), Prop(HasRequirements))
REFLECT(BountyVarnoSelectorController, ScreenDialogController)

// --- a requirement

static std::string FailedIcon(const char* message, const char* field, const std::string& value)
{
    Logger::Error(message, Owner::Default, {{field, value}}, ReportingMethod::LocalOnly);
    return "";
}

static std::string IconOf(const gamemsg::BountyRequirementT& requirement)
{
    using enum gamemsg::BountyRequirementType;
    const std::string name = requirement.StringValue;
    const int value = requirement.IntValue;
    switch (requirement.Type)
    {
    case Element:
        if (const auto element = FromText<data::ElementSystemTypes>(name, Case::Ignored))
            return Hero::GetAttributeIcon(*element);
        return FailedIcon("Failed to get element icon", "parsed text", name);
    case Role:
        if (const auto role = FromText<data::Role>(name, Case::Ignored)) return Hero::GetRoleIcon(*role);
        return FailedIcon("Failed to get role icon", "parsed text", name);
    case Ascension: return Format("atlas-icons[asc_{0:D2}]", value);
    case Evolution: return Format("atlas-icons[evo_{0:D2}]", value);
    case NatStar: {
        constexpr const char* words[] = {"common", "uncommon", "rare", "epic", "legendary"};
        if (value >= 1 && value <= 5) return Format("atlas-icons[rarity_{0}]", words[value - 1]);
        return FailedIcon("Bounty board requirement: String for nat star not found", "nat star", std::to_string(value));
    }
    }
    Logger::Error("Icon for bounty requirement not found", Owner::Default,
                  {{"req type", std::to_string(static_cast<int>(requirement.Type))},
                   {"req value", name + " " + std::to_string(value)}});
    return "";
}

void BountyRequirementCellViewModel::OnCreated()
{
    SetPressedCommand(engine::Command::To<&BountyRequirementCellViewModel::OnCellPressed>(this));
}

void BountyRequirementCellViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    _cell = model.GetOr(std::shared_ptr<const BountyReqCellModel>());
    if (!_cell) return;
    SetIconKey(IconOf(*_cell->Requirement));
    SetReqIsMet(_cell->IsMet);
    SetFilterIsActive(_cell->FilterIsActive);
}

Task<> BountyRequirementCellViewModel::OnCellPressed()
{
    if (_cell) BountyRequirementFilterSelected::Fire(FilterIsActive() ? nullptr : _cell->Requirement);
    return DoneTask();
}

// --- the heroes that meet it

void BountyVarnoSelectorViewModel::OnCreated()
{
    BountyRequirementFilterSelected::RegisterListener<&BountyVarnoSelectorViewModel::OnRequirementFilterSelected>(this);
    DailyReset::RegisterListener<&BountyVarnoSelectorViewModel::OnDailyReset>(this);
    HeroSelectorViewModelBase::OnCreated();
}

void BountyVarnoSelectorViewModel::Load(const std::string& bountyId)
{
    _bounty = The<BountyService>().GetBounty(bountyId);
    if (!_bounty) return;
    const auto* row = Row<SO_BountyBoardData>(_bounty->DataId);
    if (!row)
        return Logger::Error("Data for bounty not found", Owner::Default,
                             {{"Bounty unique id", bountyId}, {"bounty data id", _bounty->DataId}},
                             ReportingMethod::LocalOnly);
    SetTitle(Translate(row->Title));
    SetDescription(Translate(row->Description));
    Rewards()->Assign(RewardModel::FromLootRewards(Parsing::ParseLootRewardsList(row->Rewards)));
    _ignoreRollover = row->IgnoreRollover;
    _unmet = _bounty->Requirements;
    SetHasRequirements(!_unmet.empty());
    FilterBy(nullptr);
    LoadSelectedHeroes(row->HeroCount);
}

void BountyVarnoSelectorViewModel::OnRequirementFilterSelected(const BountyRequirement& requirement)
{
    if (_bounty) FilterBy(requirement);
}

void BountyVarnoSelectorViewModel::FilterBy(BountyRequirement requirement)
{
    _filteredReq = std::move(requirement);
    const auto& service = The<BountyService>();
    LoadHeroes([&](const HeroInstance& hero, const data::HeroDataT& row) {
        return !service.VarnoIsInUse(hero.HeroUniqueId) &&
               (!_filteredReq || BountyService::VarnoMeetsReq(*_filteredReq, hero, row));
    });
    ShowRequirements();
}

void BountyVarnoSelectorViewModel::ShowRequirements()
{
    std::vector<std::shared_ptr<const BountyReqCellModel>> cells;
    for (const BountyRequirement& requirement : _bounty->Requirements)
        cells.push_back(std::make_shared<BountyReqCellModel>(BountyReqCellModel{
            requirement, std::ranges::find(_unmet, requirement) == _unmet.end(), requirement == _filteredReq}));
    Requirements()->Assign(std::move(cells));
}

// Once the chosen heroes meet the requirement that filters the list, the filter moves on to the next unmet one.
void BountyVarnoSelectorViewModel::OnSelectedListChange(const HeroUniqueId&)
{
    if (!_bounty) return;
    _allReqsMet = The<BountyService>().VarnosMeetRequirements(_bounty->UniqueId, GetSelectedHeroIds(), &_unmet);
    const auto isUnmet = [&](const BountyRequirement& one) { return std::ranges::find(_unmet, one) != _unmet.end(); };
    if (_filteredReq && !isUnmet(_filteredReq) && !_unmet.empty())
    {
        auto inTurn = _bounty->Requirements;
        std::ranges::rotate(inTurn, std::ranges::find(inTurn, _filteredReq));
        FilterBy(*std::ranges::find_if(inTurn, isUnmet));
    }
    else
        ShowRequirements();
    DoneButtonCommand()->NotifyCanExecuteChanged();
}

int BountyVarnoSelectorViewModel::VarnoListSort(const heroes::BasicHeroModel& a, const heroes::BasicHeroModel& b) const
{
    if (a.Evolution != b.Evolution) return b.Evolution - a.Evolution;
    if (a.Level != b.Level) return b.Level - a.Level;
    return heroes::CompareNames(a, b);
}

Task<> BountyVarnoSelectorViewModel::OnDoneButton()
{
    if (!_bounty) co_return;
    auto circle = The<ScreenDirector>().ShowLoadingCircle();
    const bool hasStarted = co_await The<BountyService>().TryStartBounty(_bounty->UniqueId, GetSelectedHeroIds());
    circle.reset();
    if (hasStarted)
        co_await GoOnAfter{OnCloseDialog()};
    else
        GenericDialog::Show("title_bounty_failed_start_error", "desc_bounty_failed_start_error");
}

void BountyVarnoSelectorViewModel::OnDailyReset()
{
    if (_ignoreRollover) return;
    OnCloseDialog().Forget();
    GenericDialog::Show("title_bounty_expired_error", "desc_bounty_expired_error");
}

Task<> BountyVarnoSelectorController::Show(std::string bountyId)
{
    return The<ScreenDirector>().PushDialogWithAddress("ui-screen-bounty_varno_selector", false, std::move(bountyId));
}

Task<> BountyVarnoSelectorController::OnBeginScreen(Any userData)
{
    if (auto* model = Host()->Get<BountyVarnoSelectorViewModel>()) model->Load(userData.GetOr(std::string()));
    return DoneTask();
}
} // namespace bounties
