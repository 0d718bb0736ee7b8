#include "widgets/FloatyText.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "toolkit/LocalizationService.h"

void FloatyText::SetText(const std::string& text, float size)
{
    engine::Label* label = _label.Get();
    if (!label) return;
    label->SetText(text);
    label->SetSize(size);
}

void FloatyText::SetLocalizedText(const std::string& id, float size)
{
    SetText(LocalizationService::Translate(id), size);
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
        _groupFader.Get()->SetOpacity(1 - elapsed / _fadeDuration);
        co_await NextFrame();
    }
    onFinished();
    if (engine::GroupFader* group = _groupFader.Get()) group->SetOpacity(0);
}

void FloatyTextItemMulti::Init(const std::vector<LootReward>&, bool, bool) {}

REFLECT(FloatyText, engine::Component, Field(_label), Field(_groupFader), Field(_fadeDuration))
REFLECT(FloatyTextItemMulti, FloatyText)
