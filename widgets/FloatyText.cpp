#include "widgets/FloatyText.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/assets/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "services/rewards/LootReward.h"
#include "toolkit/LocalizationService.h"
#include "widgets/ClaimedRewardFloatyInfo.h"

void FloatyText::SetText(const std::string& text, float size)
{
    engine::Label* label = _label.Get();
    if (!label) return;
    label->SetText(text);
    label->SetSize(size);
}

void FloatyText::SetOffset(Vec2 offset)
{
    if (_label) _label->Host()->SetAnchoredPosition(offset);
}

float FloatyText::OffsetScale() const
{
    return _label ? _label->Host()->Parent()->LocalScale().x : 1;
}

float FloatyText::Width() const
{
    return _label ? _label->PreferredSize().x * _label->Host()->LocalScale().x : 0;
}

void FloatyText::SetLocalizedText(const std::string& id, float size)
{
    SetText(Translate(id), size);
}

void FloatyText::Show(bool fades, Delegate<void()> onFadeFinished)
{
    Hide();
    Host()->SetActive(true);
    if (engine::GroupFader* group = _groupFader.Get()) group->SetOpacity(1);
    if (fades) StartRoutine(Fade(std::move(onFadeFinished))).Forget();
}

void FloatyText::Hide()
{
    Host()->SetActive(false); // which ends the fade
}

Task<> FloatyText::Fade(Delegate<void()> onFinished)
{
    for (float elapsed = 0; _groupFader && elapsed < _fadeDuration; elapsed += MainLoop::FrameTime())
    {
        _groupFader->SetOpacity(1 - elapsed / _fadeDuration);
        co_await NextFrame();
    }
    onFinished();
    if (engine::GroupFader* group = _groupFader.Get()) group->SetOpacity(0);
}

void FloatyTextItemMulti::Init(const std::vector<LootReward>& rewards, bool showAmount, bool showDescription)
{
    if (!_itemTemplate) return;
    while (_createdRewards.size() < rewards.size())
    {
        auto* row =
            Copy(*_itemTemplate->Root(), _container ? _container.Get() : Host())->Get<ClaimedRewardFloatyInfo>();
        if (!row) return;
        _createdRewards.emplace_back(row);
    }
    for (std::size_t i = 0; i < _createdRewards.size(); i++)
    {
        if (!_createdRewards[i]) continue;
        const bool isUsed = i < rewards.size();
        _createdRewards[i]->Host()->SetActive(isUsed);
        if (isUsed) _createdRewards[i]->SetData(rewards[i], showAmount, showDescription);
    }
}

REFLECT(FloatyText, engine::Component, Field(_label), Field(_groupFader), Field(_fadeDuration))
REFLECT(FloatyTextItemMulti, FloatyText, Field(_itemTemplate), Field(_container))
