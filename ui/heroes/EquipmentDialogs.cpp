#include "ui/heroes/EquipmentDialogs.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoNetworking/game/equipment_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/MainLoop.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/equipment/EquipmentService.h"
#include "services/rewards/Parsing.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "ui/heroes/DismantleDialog.h"
#include "widgets/GenericDialog.h"
#include "widgets/ShowDialog.h"
#include <algorithm>
#include <cmath>

namespace heroes
{
REFLECT(EquipmentSwapDialog, ScreenDialogController, Method(OnBurn), Method(OnSwap), Field(_swap))
REFLECT(EquipmentSwapViewModel, ViewModel, Prop(PreviousModel), Prop(NewModel), Prop(PreviousTitle), Prop(NewTitle),
        Prop(VarnoPower), Read(Stats))
REFLECT(EquipmentUnequipDialog, ScreenDialogController, Method(OnUnequip), Field(_unequip))
REFLECT(EquipmentLevelUpViewModel, ViewModel, Prop(ProgressBarPercent), Prop(LevelUpCountText),
        Prop(ExperienceRatioText), Prop(Level), Prop(HasFodder), Read(OwnedEquipment), Read(LevelUpCost), Field(_card),
        Field(_levelUp), Field(_effect), Method(OnLevelUp))
REFLECT(EquipmentLevelUpDialog, ScreenDialogController)

static constexpr const char* experience = "equip_xp_currency";
static constexpr const char* ofTheSlot = "equipment_slot_currency";

static EquipmentService& Gear()
{
    return The<EquipmentService>();
}

static std::string PriceOfTakingOff(const char* labelKey, const EquipmentInstance& piece)
{
    const auto cost = EquipmentService::CalculateUnequipCost(piece);
    if (!cost) return "";
    return Translate(labelKey, Currency::BuildCostString(*cost, &Currency::SpritedCurrencyCostBuilder, true, ", "));
}

// Adds to a log line which piece it is about.
static void Describe(LogFields& fields, const std::string& name, const EquipmentInstance& piece)
{
    const auto* row = Row<SO_Equipment>(piece.Type);
    fields.emplace_back(name + " set", row ? row->SetId.Str() : "");
    fields.emplace_back(name + " slot", data::EnumNameEquipmentSlot(piece.Slot));
    fields.emplace_back(name + " id", piece.Id);
}

static EquipmentModelRecord Tile(const EquipmentRecord& piece)
{
    return std::make_shared<const EquipmentModel>(EquipmentModel{piece->Slot, piece});
}

// --- swapping

void EquipmentSwapDialog::Show(HeroModelRecord hero, EquipmentRecord previous, EquipmentRecord next)
{
    if (hero && previous && next)
        return ShowDialog("ui-screen-equipment_swap", InitData{std::move(hero), std::move(previous), std::move(next)});
    const auto isMissing = [](const auto& record) { return record ? "False" : "True"; };
    Logger::Error("Invalid argument when showing equipment swap dialog.", Owner::Default,
                  {{"hero is null", isMissing(hero)},
                   {"previousEquipment is null", isMissing(previous)},
                   {"newEquipment is null", isMissing(next)}});
}

Task<> EquipmentSwapDialog::OnBeginScreen(Any userData)
{
    const auto* data = userData.Get<InitData>();
    if (!data) return DoneTask();
    _init = *data;
    Host()->Need<EquipmentSwapViewModel>().Show(_init);
    _swap->SetText(PriceOfTakingOff("label_swap", *_init.previous));
    _swap->SetInteractable(Gear().CanAffordToUnequip(_init.previous->Id));
    return DoneTask();
}

void EquipmentSwapViewModel::Show(const EquipmentSwapDialog::InitData& init)
{
    const EquipmentInstance &previous = *init.previous, &next = *init.next;
    SetPreviousModel(Tile(init.previous));
    SetNewModel(Tile(init.next));
    SetPreviousTitle(GetTitle(previous));
    SetNewTitle(GetTitle(next));
    const float before = EquipmentNumbers::Score(previous), after = EquipmentNumbers::Score(next);
    SetVarnoPower(before == after ? Format("{0:0.######}", after)
                                  : Format("{0:0.######} <sprite name=arrow_stat_{1}> {2:0.######}", before,
                                           after > before ? "up" : "down", after));

    EquipmentRecords then = init.hero->Equipment;
    std::ranges::replace_if(
        then, [&](const EquipmentRecord& piece) { return piece && piece->Slot == next.Slot; }, init.next);
    const auto gearNow = EquipmentUtil::ToEquipmentInfoList(init.hero->Equipment);
    const auto gearThen = EquipmentUtil::ToEquipmentInfoList(then);
    StatRecords stats{CompareGear(*init.hero->Instance, previous.PrimaryStat, gearNow, gearThen)};
    if (next.PrimaryStat != previous.PrimaryStat)
        stats.push_back(CompareGear(*init.hero->Instance, next.PrimaryStat, gearNow, gearThen));
    Stats()->Assign(std::move(stats));
}

Task<> EquipmentSwapDialog::OnSwap()
{
    using enum EquipmentSwapResult;
    const InitData init = _init;
    EquipmentSwapResult result = ErrorUnknown;
    {
        const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        result = co_await Gear().SwapEquipment(init.previous->Id, init.next->Id, init.hero->HeroUniqueId);
    }
    co_await GoOnAfter{PopDialog(true)};
    if (result == Success) co_return;
    LogFields fields{{"hero id", init.hero->HeroId}, {"hero unique id", init.hero->HeroUniqueId.ToText()}};
    Describe(fields, "previous equipment", *init.previous);
    Describe(fields, "new equipment", *init.next);
    fields.emplace_back("response result", ToText(result));
    Logger::Error("Failed to swap equipment", Owner::Default, fields);
    const bool isLate = result == ErrorTimedOutWhileUnequipping || result == ErrorTimedOutWhileEquipping;
    GenericDialog::Show("generic_error_title",
                        isLate ? "desc_swap_equipment_timeout_error" : "desc_swap_equipment_error");
}

void EquipmentSwapDialog::OnBurn()
{
    if (_init.previous->Locked)
        GenericDialog::Show("title_hero", "desc_cant_burn_locked_equipment");
    else
        NftDismantleItemDialog::Show(_init.previous);
}

void EquipmentSwapDialog::OnEnabled()
{
    HearWhileEnabled<EquipmentRemoved, &EquipmentSwapDialog::OnEquipmentRemoved>();
    HearWhileEnabled<HeroesRemoved, &EquipmentSwapDialog::OnHeroesRemoved>();
}

void EquipmentSwapDialog::OnEquipmentRemoved(const std::string& id)
{
    if (_init.hero && (id == _init.previous->Id || id == _init.next->Id)) PopDialog(true).Forget();
}

void EquipmentSwapDialog::OnHeroesRemoved(const std::vector<HeroUniqueId>& ids)
{
    if (_init.hero && std::ranges::find(ids, _init.hero->HeroUniqueId) != ids.end()) PopDialog(true).Forget();
}

// --- taking off

void EquipmentUnequipDialog::Show(EquipmentRecord piece)
{
    ShowDialog("ui-screen-equipment_unequip", std::move(piece));
}

Task<> EquipmentUnequipDialog::OnBeginScreen(Any userData)
{
    _piece = userData.GetOr(EquipmentRecord());
    if (!_piece) return DoneTask();
    Host()->GetInChildren<EquipmentExaminationViewModel>().front()->SetModel(_piece);
    _unequip->SetText(PriceOfTakingOff("btn_unequip_cost", *_piece));
    return DoneTask();
}

Task<> EquipmentUnequipDialog::OnUnequip()
{
    bool isOff = false;
    {
        const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
        isOff = co_await Gear().UnequipEquipment(_piece->Id) == gamemsg::EquipmentUnequipResult::Success;
    }
    if (isOff) co_await PopDialog(true);
}

void EquipmentUnequipDialog::OnEnabled()
{
    HearWhileEnabled<EquipmentRemoved, &EquipmentUnequipDialog::OnEquipmentRemoved>();
}

void EquipmentUnequipDialog::OnEquipmentRemoved(const std::string& id)
{
    if (_piece && id == _piece->Id) PopDialog(true).Forget();
}

// --- levelling up

static int QuantityOf(std::string_view currency, const CurrencyPairs& pairs)
{
    int sum = 0;
    for (const CurrencyPair& pair : pairs)
        if (pair.id == currency) sum += pair.quantity;
    return sum;
}

EquipmentProgress EquipmentProgress::Of(const EquipmentInstance& piece, int experienceHeld)
{
    EquipmentProgress progress{.held = experienceHeld};
    for (int offset = 1;; offset++)
    {
        const auto* row = EquipmentService::GetEquipmentLevelData(piece, offset);
        progress.needed = 0;
        if (!row) return progress;
        const CurrencyPairs price = Parsing::ParseCurrencyRequirements(row->UpgradeCost);
        Currency::AddTo(progress.cost, price);
        progress.needed = QuantityOf(experience, price);
        if (progress.held < progress.needed) return progress;
        progress.held -= progress.needed;
        progress.levelsGained = offset;
    }
}

void EquipmentLevelUpDialog::Show(EquipmentRecord piece)
{
    ShowDialog("ui-screen-equipment_levelup", std::move(piece));
}

void EquipmentLevelUpViewModel::OnEnabled()
{
    HearWhileEnabled<EquipmentUpdated, &EquipmentLevelUpViewModel::OnEquipmentUpdated>();
    HearWhileEnabled<EquipmentRemoved, &EquipmentLevelUpViewModel::OnEquipmentRemoved>();
}

void EquipmentLevelUpViewModel::SetModel(const Any& piece)
{
    ViewModel::SetModel(piece);
    const auto* record = piece.Get<EquipmentRecord>();
    if (!record || !*record) return;
    _piece = *record;
    _chosenToConsume.clear();
    Refresh();
}

void EquipmentLevelUpViewModel::OnEquipmentUpdated(const EquipmentRecord& piece)
{
    if (_piece && piece->Id == _piece->Id) SetModel(piece);
}

// Pieces may also disappear because of a late reply from the server.
void EquipmentLevelUpViewModel::OnEquipmentRemoved(const std::string& id)
{
    std::erase(_chosenToConsume, id);
    if (!_piece) return;
    if (id == _piece->Id) return Host()->Need<EquipmentLevelUpDialog>().PopDialog(true).Forget();
    Refresh();
}

void EquipmentLevelUpViewModel::Refresh()
{
    _card->SetModel(_piece);
    EquipmentModels fodder;
    for (const EquipmentRecord& piece : Gear().GetAllEquipment())
    {
        if (piece->Id == _piece->Id || piece->Locked || Gear().IsEquipped(piece->Id)) continue;
        const bool isChosen = std::ranges::find(_chosenToConsume, piece->Id) != _chosenToConsume.end();
        fodder.push_back(std::make_shared<const EquipmentModel>(EquipmentModel{piece->Slot, piece, isChosen}));
    }
    SetHasFodder(!fodder.empty());
    OwnedEquipment()->Assign(std::move(fodder));
    ShowProgress();
}

void EquipmentLevelUpViewModel::OnItemTapped(EquipmentModelRecord item)
{
    if (item->Piece->Id == _piece->Id) return; // the tile on the piece's own card
    if (!std::erase(_chosenToConsume, item->Piece->Id)) _chosenToConsume.push_back(item->Piece->Id);
    Refresh();
}

// The consumed pieces pay for the experience. Every other currency is charged in proportion to the share of the missing
// experience that they cover.
void EquipmentLevelUpViewModel::ShowProgress()
{
    const int stored = QuantityOf(experience, _piece->StoredCurrency);
    const auto value = EquipmentService::CalculateFusionValue(Gear().GetEquipment(_chosenToConsume));
    const int given = value ? QuantityOf(experience, *value) : 0;
    const EquipmentProgress progress = EquipmentProgress::Of(*_piece, stored + given);
    _card->ShowLevels(progress.levelsGained);
    SetLevelUpCountText(progress.levelsGained ? Format("+ {0}", progress.levelsGained) : "");
    SetProgressBarPercent(
        progress.needed ? std::min(1.f, static_cast<float>(progress.held) / static_cast<float>(progress.needed)) : 1.f);
    SetExperienceRatioText(progress.needed ? Format("{0} / {1}", progress.held, progress.needed)
                                           : Translate("label_max_level"));
    SetLevel(progress.levelsGained
                 ? Translate("hero_level_to_label", _piece->Level, _piece->Level + progress.levelsGained)
                 : Translate("hero_level_label", _piece->Level));

    CurrencyPairs due;
    const int missing = QuantityOf(experience, progress.cost) - stored;
    const float share = missing > 0 ? std::min(1.f, static_cast<float>(given) / static_cast<float>(missing)) : 1.f;
    for (const CurrencyPair& price : progress.cost)
        if (const int left = price.quantity - QuantityOf(price.id, _piece->StoredCurrency);
            given > 0 && price.id != experience && left > 0)
            due.push_back({price.id == ofTheSlot ? EquipmentService::GetCurrencyForSlot(_piece->Slot) : price.id,
                           static_cast<int>(std::ceil(share * static_cast<float>(left)))});
    LevelUpCost()->Assign(DescribeCosts(due));
    _levelUp->SetInteractable(!_chosenToConsume.empty() && The<WalletService>().HasCurrencies(due) &&
                              _piece->Level < EquipmentService::GetEquipmentMaxLevel(*_piece));
}

Task<> EquipmentLevelUpViewModel::OnLevelUp()
{
    const EquipmentRecord piece = _piece;
    const auto circle = The<ScreenDirector>().ShowLoadingCircle(true);
    const auto request = Gear().LevelUpEquipment(piece->Id, _chosenToConsume);
    co_await WhenAny(request, Delay(10));
    const bool isDone = request.IsDone();
    if (isDone && request.Get() == gamemsg::EquipmentLevelUpResult::Success)
    {
        if (const EquipmentRecord now = Gear().GetEquipment(piece->Id)) SetModel(now);
        PlayEffect(_effect).Forget();
        co_return;
    }
    LogFields fields;
    Describe(fields, "equipment", *piece);
    fields.emplace_back("response result", isDone ? ToText(request.Get()) : "Level up timed out");
    Logger::Error("Failed to level up item.", Owner::Default, fields);
    GenericDialog::Show("generic_error_title",
                        isDone ? "generic_error_body_2" : "desc_equipment_levelup_timeout_error");
}
} // namespace heroes
