#pragma once
// Shows any kind of reward, in lists of view models and in cells that code fills:
//
//     LIST_PROPERTY(std::shared_ptr<RewardModel>, Rewards)       // { "type": "ListBinding", "Property": "Rewards",
//     Rewards()->Assign(RewardModel::FromLootRewards(loot));     //   "Template": "cell-reward" }
//
//     Copy(*_cell, _row)->Get<RewardItemCell>()->Init(i, shown[i], {});       // "cell-reward_item"
//
// A tap explains the reward.
#include "services/rewards/LootReward.h"
#include "toolkit/ui/UIView.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"
#include "widgets/TooltipManager.h"

namespace engine
{
class Image;
}

// The name and the look of any kind of reward, in the player's language. What a reward lacks is empty.
struct RewardLook
{
    std::string name, description;
    std::string icon;  // an address, like the frame
    std::string frame; // of its quality
    int stars = 0;

    static RewardLook Of(LootReward::LootType type, const std::string& id, int amount = 1);

    // Returns "OWN: 12" for a currency.
    static std::string OwnedText(const std::string& currencyId, const std::string& formatKey = "label_own");
    static std::string AmountText(int amount); // "1.5k"
};

struct RewardModel
{
    virtual ~RewardModel() = default; // leaderboards derive from it

    std::string Id; // of a currency, a hero, a loot table, a book, or a piece of gear
    int Amount = 0;
    std::string IconKey;
    std::string Name;
    std::string TooltipLocKey; // or the text itself
    LootReward::LootType Type = LootReward::LootType::None;
    std::string Frame;
    bool HasBeenCollected = false;

    static std::shared_ptr<RewardModel> FromLootReward(const LootReward& reward);
    static std::vector<std::shared_ptr<RewardModel>> FromLootRewards(const std::vector<LootReward>& rewards);
};

// Its Model is a std::shared_ptr<RewardModel>.
class RewardViewModel : public ViewModel
{
    REFLECTED(RewardViewModel)
  public:
    void SetModel(const Any& model) override;

    PROPERTY(std::string, Id)
    PROPERTY(std::string, IconKey)
    PROPERTY(std::string, Name)
    PROPERTY(std::string, TooltipLocKey)
    PROPERTY(LootReward::LootType, Type)
    PROPERTY(std::string, Frame)
    PROPERTY(int, Amount)
    PROPERTY(std::string, AmountText) // empty for rewards without an amount
    PROPERTY(bool, HasBeenCollected)

  protected:
    virtual void Refresh(const RewardModel& model);
};

// Explains the reward when it is tapped.
class RewardView : public UIView<RewardViewModel>, public ITooltipable
{
    REFLECTED(RewardView)
  public:
    void TriggerTooltip() override;

  private:
    void OnPressed() { TriggerTooltip(); }

    bool _useMaterialTooltip = true; // for a currency, opens the dialog about materials instead of a tooltip
};

class RewardItemCell : public ScrollViewContentCell, public ITooltipable
{
    REFLECTED(RewardItemCell)
  public:
    using Selected = Delegate<void(int index, RewardItemCell&)>; // the owner decides what a tap does

    void Init(int index, const LootDisplayData& reward, Selected selectAction = {});
    void SetSelected(bool selected); // a selected cell shows its tooltip
    void TriggerTooltip() override;
    Task<> OnContentCellSelected() override;
    int Index() const { return _index; }

    void OnCreated() override;

  protected:
    engine::Image* Icon() const { return _icon.Get(); }

  private:
    void UpdateRewardInfo();
    void OnDailyRollover();
    void ShowAmount();
    void ShowTag();
    Task<> ShowPictures(std::string icon, std::string frame);

    Ref<engine::Image> _icon;
    Ref<ZorvikText> _amountText, _nameText, _description, _tagText;
    Ref<engine::SceneObject> _amountFrame, _selectedFrame, _redDot;
    Ref<engine::Image> _rarityFrame, _tagBackground;
    std::vector<Ref<engine::SceneObject>> _stars;
    std::string _owershipFormatId; // key of the text that says how many the player has

    int _index = -1;
    std::optional<LootDisplayData> _reward;
    Selected _selectedAction;
    std::string _name, _desc; // of the tooltip
    Color _ownTagColor;
    Turns _pictures;
};

class RewardItemClaimableCell : public RewardItemCell
{
    REFLECTED(RewardItemClaimableCell)
  public:
    void SetClaimed(bool claimed);

  private:
    Ref<engine::SceneObject> _claimedState;
    std::vector<Ref<engine::SceneObject>> _unclaimedOnlyObjects;
    engine::Share<engine::Material> _claimedMaterial, _unclaimedMaterial;
};

// A row of rewards with a title.
class RewardListContainer : public engine::Component
{
    REFLECTED(RewardListContainer)
  public:
    // Shows the rewards from `startIndex` on; a cell's index is that in the whole list.
    void Init(const std::string& title, int startIndex, const std::vector<LootDisplayData>& rewards,
              const RewardItemCell::Selected& selectAction);
    const std::vector<Ref<RewardItemCell>>& RewardCellsList() const { return _rewardsCells; }

  private:
    Ref<ZorvikText> _titleText;
    Ref<engine::SceneObject> _cells;
    engine::Share<engine::Template> _rewardCellTemplate;
    std::vector<Ref<RewardItemCell>> _rewardsCells;
};
