#include "engine/ui/Image.h"
#include "services/account/AccountService.h"
#include "services/heroes/Hero.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/Rewards.h"

// Shows the plain reward, and a dot until the player has seen one of its kind.
class RewardItemContentCell : public ScrollViewContentCell
{
    REFLECTED(RewardItemContentCell)
  public:
    void Init(const std::optional<LootReward>& reward); // without a reward, shows placeholder texts
    void SetSelected(bool selected);

  private:
    void Write(const std::string& item, const std::string& name, const std::string& description);
    Task<> ShowIcon(std::string icon);

    Ref<engine::Image> _icon;
    Ref<ZorvikText> _itemText, _nameText, _description;
    Ref<engine::SceneObject> _selectedFrame, _tooltip, _redDot;
    Turns _pictures;
};

REFLECT(RewardItemContentCell, ScrollViewContentCell, Field(_icon), Field(_itemText), Field(_nameText),
        Field(_description), Field(_selectedFrame), Field(_tooltip), Field(_redDot))

void RewardItemContentCell::Init(const std::optional<LootReward>& reward)
{
    SetSelected(false);
    SetShown(_redDot, false);
    if (!reward) return Write("item", "Item Name", "Item Description");
    const auto* hero = reward->Type == LootReward::LootType::Hero ? Hero::GetHeroData(reward->Id) : nullptr;
    if (!hero && reward->Type != LootReward::LootType::Currency) return;
    RewardLook look = RewardLook::Of(reward->Type, reward->Id, reward->Amount);
    const std::string name = hero ? Hero::GetName(hero) : look.name;
    Write(name, name, hero ? look.name : "");
    ShowIcon(std::move(look.icon)).Forget();
    SetShown(_redDot, !The<AccountService>().HasSeenEntity(reward->Id));
}

void RewardItemContentCell::Write(const std::string& item, const std::string& name, const std::string& description)
{
    if (_itemText) _itemText->SetText(item);
    if (_nameText) _nameText->SetText(name);
    if (_description) _description->SetText(description);
}

Task<> RewardItemContentCell::ShowIcon(std::string icon)
{
    const auto turn = _pictures.Next();
    const auto picture = co_await LoadForWidget<engine::Sprite>(Host(), icon, "main_ui");
    if (picture && _icon && turn.IsLatest()) _icon->SetSprite(picture);
}

void RewardItemContentCell::SetSelected(bool selected)
{
    SetShown(_tooltip, selected);
    SetShown(_selectedFrame, selected);
}
