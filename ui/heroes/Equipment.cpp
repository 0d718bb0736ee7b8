#include "ui/heroes/Equipment.h"
#include "KeltoGameDataTypes/runtime/HeroScore.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/tuning_generated.h"
#include "KeltoRules/HeroMessages.h"
#include "ZorvikCore/Words.h"
#include "services/campaigns/Level.h"
#include "services/equipment/EquipmentService.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/ZorvikButton.h"
#include <algorithm>

using data::StatTypes;

namespace heroes
{
REFLECT(EquipmentItemViewModel, ViewModel, Prop(IconAddress), Prop(BonusIcon), Prop(RarityBorderAddress), Prop(Level),
        Prop(Stars), Prop(IsSelected), Prop(IsEmpty), Prop(HasChoice), Prop(IsLevelSet), Prop(IsLocked),
        Method(OnTapped))
REFLECT(EquipmentExaminationViewModel, ViewModel, Prop(Item), Prop(ItemTitle), Prop(RarityTitle), Prop(RarityColor),
        Prop(VarnoPower), Prop(Bonus), Prop(BonusName), Prop(BonusIcon), Prop(BonusDescription), Prop(BonusRequirement),
        Prop(IsLocked), Read(Stats))

static const data::EquipmentSetsT* SetOf(const EquipmentInstance& piece)
{
    const auto* row = Row<SO_Equipment>(piece.Type);
    return row ? Row<SO_EquipmentSets>(row->SetId.Str()) : nullptr;
}

// Returns the row with the name and the picture of a piece.
static const data::EquipmentIconsT* LookOf(const EquipmentInstance& piece)
{
    const auto* row = Row<SO_Equipment>(piece.Type);
    return row ? Row<SO_EquipmentIcons>(ToLower(row->SetId.Str() + "_" + data::EnumNameEquipmentSlot(piece.Slot)))
               : nullptr;
}

static std::string IconOfEmpty(data::EquipmentSlot slot)
{
    const auto* row = Row<SO_ConstantsData>(ToLower(data::EnumNameEquipmentSlot(slot)) + "_equipment_slot_icon");
    return row ? row->Value.Str() : "";
}

std::string GetTitle(const EquipmentInstance& piece)
{
    const auto* look = LookOf(piece);
    return look ? Translate(look->TitleId) : "";
}

// --- tiles

void EquipmentItemViewModel::OnCreated()
{
    ViewModel::OnCreated();
}

void EquipmentItemViewModel::SetModel(const Any& item)
{
    ViewModel::SetModel(item);
    const auto* record = item.Get<EquipmentModelRecord>();
    if (!record || !*record) return;
    _item = *record;
    const EquipmentRecord& piece = _item->Piece;
    const auto* look = piece ? LookOf(*piece) : nullptr;
    const auto* quality = piece ? Row<SO_EquipmentQuality>(piece->Rarity) : nullptr;
    const auto* set = piece ? SetOf(*piece) : nullptr;
    SetIconAddress(piece ? (look ? look->Icon.Str() : "") : IconOfEmpty(_item->Slot));
    SetBonusIcon(set ? set->Icon.Str() : "");
    SetRarityBorderAddress(quality ? quality->RarityFrame.Str() : "inset");
    SetLevel(piece ? std::to_string(piece->Level) : "");
    SetIsLevelSet(piece && piece->Level > 0);
    SetStars(piece ? ::Hero::BuildStarsString(piece->Stars, piece->Ascension, true) : "");
    SetIsSelected(_item->IsSelected);
    SetIsEmpty(!piece);
    SetHasChoice(_item->HasChoice);
    SetIsLocked(piece && piece->Locked);
}

void EquipmentItemViewModel::OnTapped()
{
    if (auto* list = Host()->GetInParents<IEquipmentList>(); list && _item) list->OnItemTapped(_item);
}

// --- numbers

float EquipmentNumbers::Score(const EquipmentInstance& piece)
{
    const auto* row = Row<SO_Equipment>(piece.Type);
    if (!row) return 0;
    return KeltoSystems::HeroScore::CalculateEquipmentStore(
        The<GameDataService>(),
        {{piece.Level, sim::ParseLootQuality(piece.Rarity), piece.Stars, piece.Ascension, row->SetId.Str()}});
}

// Returns the stat as battles compute it, for a piece that has only this one.
static float StatOf(sim::EquipmentInfo info, StatTypes stat)
{
    info.set = "";
    return sim::EquipmentUtility::GetEquippedStatTotal({std::move(info)}, stat, The<GameDataService>());
}

float EquipmentNumbers::PrimaryStat(const EquipmentInstance& piece, int level)
{
    if (piece.PrimaryStat == StatTypes::None) return 0;
    sim::EquipmentInfo info = EquipmentUtil::ToEquipmentInfo(piece);
    info.level = level;
    info.subStats.clear();
    return StatOf(std::move(info), piece.PrimaryStat);
}

StatRecords EquipmentNumbers::SecondaryStats(const EquipmentInstance& piece)
{
    StatRecords stats;
    for (int i = 0; i < std::ssize(piece.SecondaryStats); i++)
    {
        HeroStatModel stat{.StatType = piece.SecondaryStats[static_cast<std::size_t>(i)],
                           .IsLocked = i >= piece.UnlockedStats,
                           .UnlockLevel = 4 * (i + 1)};
        sim::EquipmentInfo info{.star = piece.Stars};
        info.subStats = {{stat.StatType, static_cast<int>(std::ranges::count(piece.StatUpgrades, i))}};
        stat.CurrentValue = stat.FutureValue = StatOf(std::move(info), stat.StatType);
        stats.push_back(std::make_shared<const HeroStatModel>(std::move(stat)));
    }
    return stats;
}

// --- cards

void EquipmentExaminationViewModel::SetModel(const Any& piece)
{
    ViewModel::SetModel(piece);
    const auto* record = piece.Get<EquipmentRecord>();
    _piece = record ? *record : nullptr;
    if (!_piece) return;
    const auto* quality = Row<SO_EquipmentQuality>(_piece->Rarity);
    const auto* set = SetOf(*_piece);
    SetItem(std::make_shared<const EquipmentModel>(EquipmentModel{_piece->Slot, _piece}));
    SetItemTitle(GetTitle(*_piece));
    SetRarityTitle(quality ? Translate(quality->TitleId) : "");
    SetRarityColor(Level::GetColorSetColor("hero_rarity_tags", _piece->Rarity));
    SetVarnoPower(std::to_string(static_cast<int>(EquipmentNumbers::Score(*_piece))));
    SetBonus(set ? std::make_shared<const EquipmentSetBonusStatModel>(Row<SO_Equipment>(_piece->Type)->SetId.Str())
                 : nullptr);
    SetBonusName(set ? Translate(set->TitleId) : "");
    SetBonusIcon(set ? set->Icon.Str() : "");
    SetBonusDescription(set ? Translate(set->DescriptionId) : "");
    SetBonusRequirement(set ? std::to_string(set->SlotCount) : "");
    SetIsLocked(_piece->Locked);
    ShowLevels(0);
}

void EquipmentExaminationViewModel::ShowLevels(int gained)
{
    StatRecords stats = EquipmentNumbers::SecondaryStats(*_piece);
    stats.insert(stats.begin(), MakeStat(_piece->PrimaryStat, EquipmentNumbers::PrimaryStat(*_piece, _piece->Level),
                                         EquipmentNumbers::PrimaryStat(*_piece, _piece->Level + gained)));
    Stats()->Assign(std::move(stats));
}
} // namespace heroes
