#include "widgets/Rewards.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoGameDataTypes/schema/equipment_generated.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "engine/draw/Material.h"
#include "engine/ui/Image.h"
#include "services/account/AccountService.h"
#include "services/heroes/Hero.h"
#include "services/rewards/LootTable.h"
#include "services/wallet/Currency.h"
#include "services/wallet/WalletService.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/InformationDialogs.h"

using namespace engine;
using LootType = LootReward::LootType;

REFLECT(RewardViewModel, ViewModel, Prop(Id), Prop(IconKey), Prop(Name), Prop(TooltipLocKey), Prop(Type), Prop(Frame),
        Prop(Amount), Prop(AmountText), Prop(HasBeenCollected))
REFLECT(RewardView, UIViewBase, Method(OnPressed), Field(_useMaterialTooltip))
REFLECT(RewardItemCell, ScrollViewContentCell, Field(_icon), Field(_amountText), Field(_nameText), Field(_description),
        Field(_tagText), Field(_amountFrame), Field(_selectedFrame), Field(_redDot), Field(_rarityFrame),
        Field(_tagBackground), Field(_stars), Field(_owershipFormatId))
REFLECT(RewardItemClaimableCell, RewardItemCell, Field(_claimedState), Field(_unclaimedOnlyObjects),
        Field(_claimedMaterial), Field(_unclaimedMaterial))
REFLECT(RewardListContainer, Component, Field(_titleText), Field(_cells), Field(_rewardCellTemplate))

// --- what a reward looks like

static std::string Stars(int count)
{
    std::string stars;
    for (int i = 0; i < count; i++) stars += "<sprite name=star>";
    return stars;
}

static RewardLook LookOfHero(const std::string& id)
{
    const auto* row = Hero::GetHeroData(id);
    if (!row) return {};
    return {.name = "<sprite name=" + ToLower(ToText(row->Element)) + ">  " + Hero::GetName(row) + "  " +
                    Stars(row->NatStar),
            .description = Translate(row->Description.Str()),
            .icon = row->IconAddress.Str(),
            .frame = Hero::GetRarityFrame(static_cast<Rarity>(row->NatStar)),
            .stars = row->NatStar};
}

// `id` is "set_vigor-4-Epic-weapon" for a set, stars, quality and slot, or "gear_vigor" for any piece of that kind,
// which is shown as its weapon.
static RewardLook LookOfEquipment(const std::string& id)
{
    if (const auto* kind = Row<SO_Equipment>(id))
    {
        const auto* weapon = Row<SO_EquipmentIcons>(ToLower(kind->SetId.Str()) + "_weapon");
        return {.name = Translate(kind->TitleId.Str()),
                .description = Translate(kind->DescId.Str()),
                .icon = weapon ? weapon->Icon.Str() : "atlas-icons[equipment_sm]"};
    }
    const auto parts = Split(id, "-");
    if (parts.size() < 4)
    {
        Logger::Error("Invalid equipment id structure", Owner::Tag10, {{"id given", id}}, ReportingMethod::LocalOnly);
        return {};
    }
    RewardLook look;
    look.stars = std::atoi(parts[1].c_str());
    if (const auto* icon = Row<SO_EquipmentIcons>(ToLower(parts[0]) + "_" + parts[3]))
    {
        look.name = Translate(icon->TitleId.Str());
        look.icon = icon->Icon.Str();
    }
    if (const auto* quality = Row<SO_EquipmentQuality>(parts[2])) look.frame = quality->RarityFrame.Str();
    if (const auto* set = Row<SO_EquipmentSets>(parts[0])) look.description = Translate(set->DescriptionId.Str());
    return look;
}

RewardLook RewardLook::Of(LootType type, const std::string& id, int amount)
{
    const auto text = [](const std::string& key) { return key.empty() ? std::string() : Translate(key); };
    if (type == LootType::Currency)
        if (const auto* row = Currency::GetData(id))
            return {.name = Currency::GetName(*row, amount),
                    .description = text(row->DescId.Str()),
                    .icon = row->Icon.Str()};
    if (type == LootType::LootTable)
        if (const auto fields = LootTable::GetDisplayFieldValues(id))
            return {.name = text(fields->titleStringId),
                    .description = text(fields->descriptionStringId),
                    .icon = fields->spriteAddress};
    if (type == LootType::Tome)
        if (const auto* row = Row<SO_TomeData>(id))
            return {.name = text(row->TitleId.Str()),
                    .description = text(row->DescriptionId.Str()),
                    .icon = row->Image.Str()};
    if (type == LootType::Hero) return LookOfHero(id);
    if (type == LootType::Equipment) return LookOfEquipment(id);
    return {};
}

std::string RewardLook::OwnedText(const std::string& currencyId, const std::string& formatKey)
{
    const std::string amount = Currency::PrettifyQuantity(The<WalletService>().GetCurrency(currencyId), false);
    return TranslateOr(formatKey, "OWN: " + amount, amount);
}

std::string RewardLook::AmountText(int amount)
{
    const std::string number = Currency::PrettifyQuantity(amount, true);
    return TranslateOr("reward_item_amount", number, number);
}

static void ShowTooltip(SceneObject* target, LootType type, const std::string& id, const std::string& name,
                        const std::string& description, const std::string& ownedFormat)
{
    auto& tooltips = The<TooltipManager>();
    if (type == LootType::Currency)
        tooltips.ShowDescriptiveTooltip(target, name, RewardLook::OwnedText(id, ownedFormat), description);
    else
        tooltips.ShowGenericTooltip(target, name, description);
}

// --- in lists of view models

std::shared_ptr<RewardModel> RewardModel::FromLootReward(const LootReward& reward)
{
    auto model = std::make_shared<RewardModel>();
    RewardLook look = RewardLook::Of(reward.Type, reward.Id, reward.Amount);
    model->Id = reward.Id;
    model->Amount = reward.Amount;
    model->Type = reward.Type;
    model->IconKey = std::move(look.icon);
    model->Name = std::move(look.name);
    if (const auto* hero = reward.Type == LootType::Hero ? Hero::GetHeroData(reward.Id) : nullptr)
        model->Name = Hero::GetName(hero) + " " + Hero::BuildStarsString(hero->NatStar, 0, true);
    model->TooltipLocKey = std::move(look.description);
    model->Frame = std::move(look.frame);
    return model;
}

std::vector<std::shared_ptr<RewardModel>> RewardModel::FromLootRewards(const std::vector<LootReward>& rewards)
{
    std::vector<std::shared_ptr<RewardModel>> models;
    for (const LootReward& reward : rewards) models.push_back(FromLootReward(reward));
    return models;
}

void RewardViewModel::SetModel(const Any& model)
{
    ViewModel::SetModel(model);
    const auto* reward = model.Get<std::shared_ptr<RewardModel>>();
    if (reward && *reward) Refresh(**reward);
}

void RewardViewModel::Refresh(const RewardModel& model)
{
    SetId(model.Id);
    SetType(model.Type);
    SetIconKey(model.IconKey);
    SetName(model.Name);
    SetTooltipLocKey(model.TooltipLocKey);
    SetFrame(model.Frame);
    SetAmount(model.Amount);
    SetAmountText(model.Amount > 0 ? RewardLook::AmountText(model.Amount) : "");
    SetHasBeenCollected(model.HasBeenCollected);
}

void RewardView::TriggerTooltip()
{
    const RewardViewModel* reward = BindingContext();
    if (!reward) return;
    if (_useMaterialTooltip && reward->Type() == LootType::Currency)
        MaterialInfoDialog::Show(reward->Id()).Forget();
    else
        ShowTooltip(Host(), reward->Type(), reward->Id(), Translate(reward->Name()), Translate(reward->TooltipLocKey()),
                    "label_own");
}

// --- in cells that code fills

void RewardItemCell::OnCreated()
{
    if (_tagBackground) _ownTagColor = _tagBackground->GetColor();
    DailyRolloverEvent::RegisterListener<&RewardItemCell::OnDailyRollover>(this);
}

void RewardItemCell::OnDailyRollover()
{
    if (_reward) UpdateRewardInfo();
}

void RewardItemCell::Init(int index, const LootDisplayData& reward, Selected selectAction)
{
    _index = index;
    _reward = reward;
    _selectedAction = std::move(selectAction);
    UpdateRewardInfo();
    SetSelected(false);
}

void RewardItemCell::UpdateRewardInfo()
{
    RewardLook look = RewardLook::Of(_reward->GetLootType(), _reward->GetLootId(), _reward->GetTotalAmount());
    if (_reward->GetLootType() == LootType::Hero) look.frame = look.description = ""; // its name and stars say it all
    _name = look.name;
    _desc = look.description;
    if (_nameText) _nameText->SetText(look.name);
    if (_description) _description->SetText(look.description);
    for (std::size_t i = 0; i < _stars.size(); i++) SetShown(_stars[i], static_cast<int>(i) < look.stars);
    SetShown(_redDot, false);
    ShowAmount();
    ShowTag();
    ShowPictures(std::move(look.icon), std::move(look.frame)).Forget();
}

void RewardItemCell::ShowAmount()
{
    SetShown(_amountFrame, _reward->ShouldShowAmount());
    if (_amountText)
        _amountText->SetText(_reward->ShouldShowAmount() ? RewardLook::AmountText(_reward->GetTotalAmount()) : "");
}

void RewardItemCell::ShowTag()
{
    if (!_tagText || !_tagBackground) return;
    const std::string& tag = _reward->GetTag();
    _tagBackground->Host()->SetActive(!tag.empty());
    _tagText->SetText(tag);
    const Color& color = _reward->GetTagColor();
    _tagBackground->SetColor(color == Color{0, 0, 0, 0} ? _ownTagColor : color);
}

// Loads and shows the images. One that loads late is dropped if the cell shows another reward by then.
Task<> RewardItemCell::ShowPictures(std::string icon, std::string frame)
{
    const auto turn = _pictures.Next();
    if (_rarityFrame) _rarityFrame->Host()->SetActive(!frame.empty());
    if (icon.empty()) _icon->SetEnabled(false);
    const auto load = [this](const std::string& address) {
        return address.empty() ? DoneTask(Share<Sprite>()) : LoadForWidget<Sprite>(Host(), address, "main_ui");
    };
    const auto loadingIcon = load(icon), loadingFrame = load(frame);
    const Share<Sprite> picture = co_await loadingIcon;
    if (picture && turn.IsLatest())
    {
        _icon->SetSprite(picture);
        _icon->SetEnabled(true);
    }
    const Share<Sprite> border = co_await loadingFrame;
    if (border && _rarityFrame && turn.IsLatest()) _rarityFrame->SetSprite(border);
}

void RewardItemCell::SetSelected(bool selected)
{
    if (selected) TriggerTooltip();
    SetShown(_selectedFrame, selected);
}

void RewardItemCell::TriggerTooltip()
{
    ShowTooltip(Host(), _reward ? _reward->GetLootType() : LootType::None, _reward ? _reward->GetLootId() : "", _name,
                _desc, _owershipFormatId);
}

Task<> RewardItemCell::OnContentCellSelected()
{
    if (_selectedAction)
        _selectedAction(_index, *this);
    else
        TriggerTooltip();
    return DoneTask();
}

void RewardItemClaimableCell::SetClaimed(bool claimed)
{
    SetShown(_claimedState, claimed);
    for (const auto& object : _unclaimedOnlyObjects) SetShown(object, !claimed);
    const auto& material = claimed ? _claimedMaterial : _unclaimedMaterial;
    if (material && Icon()) Icon()->SetMaterial(material);
}

void RewardListContainer::Init(const std::string& title, int startIndex, const std::vector<LootDisplayData>& rewards,
                               const RewardItemCell::Selected& selectAction)
{
    _titleText->SetText(title);
    _rewardsCells.clear();
    for (std::size_t i = static_cast<std::size_t>(startIndex); _rewardCellTemplate && i < rewards.size(); i++)
    {
        auto* cell = Copy(*_rewardCellTemplate->Root(), _cells ? _cells.Get() : Host())->Get<RewardItemCell>();
        if (!cell) return;
        cell->Init(static_cast<int>(i), rewards[i], selectAction);
        _rewardsCells.emplace_back(cell);
    }
}
