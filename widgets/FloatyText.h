#pragma once
// A short text that appears, and optionally fades. The templates "floaty-text_normal", "-_normal_static" and "-_battle"
// have one.
//
//     text->SetLocalizedText("msg_saved", 30);
//     text->Show(true, {this, [this] { ... }});             // called when it has faded
#include "ZorvikCore/Delegate.h"
#include "engine/assets/Assets.h"
#include "engine/scene/SceneObject.h"

namespace engine
{
class GroupFader;
class Label;
class Template;
} // namespace engine

struct LootReward; // services/rewards/LootReward.h
class ClaimedRewardFloatyInfo;

class FloatyText : public engine::Component
{
    REFLECTED(FloatyText)
  public:
    void SetText(const std::string& text, float size);
    void SetOffset(Vec2 offset);                              // of the text, to keep it clear of others
    float OffsetScale() const;                                // above 1 on screens that show the whole text larger
    float Width() const;                                      // of the text, in the same units as its offset
    void SetLocalizedText(const std::string& id, float size); // the id itself if it has no text

    void Show(bool fades, Delegate<void()> onFadeFinished = {});
    void Hide();
    float GetFadeDuration() const { return _fadeDuration; }

  private:
    Task<> Fade(Delegate<void()> onFinished);

    Ref<engine::Label> _label;
    Ref<engine::GroupFader> _groupFader; // of the part that fades
    float _fadeDuration = 2;             // seconds, also while the battle is paused
};

// Lists rewards, each in a ClaimedRewardFloatyInfo.
class FloatyTextItemMulti : public FloatyText
{
    REFLECTED(FloatyTextItemMulti)
  public:
    void Init(const std::vector<LootReward>& rewards, bool showAmount, bool showDescription);

  private:
    engine::Share<engine::Template> _itemTemplate;
    Ref<engine::SceneObject> _container;                       // this object if there is none
    std::vector<Ref<ClaimedRewardFloatyInfo>> _createdRewards; // reused for the next rewards
};
