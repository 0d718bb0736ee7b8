#include "tutorial/TutorialOverlay.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Words.h"
#include "engine/assets/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointers.h"
#include "engine/ui/Spotlight.h"
#include "services/above/ITutorials.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/StartupManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Easing.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/TooltipManager.h"
#include <algorithm>

using namespace engine;

namespace tutorial
{
REFLECT(TutorialOverlay, Component, Field(_blocker), Field(_darkness), Field(_focusContainer), Field(_highlighter),
        Field(_targetMark), Field(_additionalUIContainer), Field(_clicksOff), Field(_highlighterFader),
        Field(_labelFader), Field(_labelText), Field(_labelImage))

static Task<TaskResult> LoadCanvas()
{
    auto& director = The<ScreenDirector>();
    auto overlay = co_await LoadToGroup<Template>("tutorials-tutorial_overlay", "ui_menus");
    if (!overlay) co_return TaskResult::Failure("tutorial", TaskResult::criticalAsset);
    auto* canvas = ServicesManager::Set<TutorialCanvas>(::Make<TutorialCanvas>());
    canvas->overlay = std::move(overlay);
    SceneObject* root = director.GetCanvas()->Host()->AddChild(::Make<SceneObject>("TutorialCanvas"));
    root->SetAnchoring({{0, 0}, {1, 1}});
    director.AddToOverlay(root);
    root->SetSiblingIndex(0);
    canvas->root = root;
    co_return TaskResult::Success();
}

static const StartStep canvas{"TutorialCanvas", &LoadCanvas, {.after = {"preload"}}};

TutorialOverlay* TutorialOverlay::Make()
{
    const auto* canvas = ServicesManager::Get<TutorialCanvas>();
    if (!canvas || !canvas->root) return nullptr;
    return Copy(*canvas->overlay->Root(), canvas->root.Get())->Get<TutorialOverlay>();
}

void TutorialOverlay::OnCreated()
{
    InputEvents::OnTouchDown::RegisterListener<&TutorialOverlay::OnTouchDown>(this);
    SetShown(_clicksOff, false);
    SetShown(_darkness, false);
    SetTint({0, 0, 0, 0});
    HideHighlighter();
    _labelFader->SetOpacity(0);
    ShowBlocker();
}

// --- touches

void TutorialOverlay::SetClicksEnabled(bool enabled)
{
    SetShown(_clicksOff, !enabled);
}

void TutorialOverlay::Block(bool blocks)
{
    const int count = _blockCount + (blocks ? 1 : -1);
    Logger::Verbose(count < 0 ? "Blocker: Went below zero" : Format("Blocker: {0} -> {1}", _blockCount, count),
                    Owner::Default);
    _blockCount = std::max(0, count);
    ShowBlocker();
}

void TutorialOverlay::StandAside(bool isAside)
{
    auto* canvas = ServicesManager::Get<TutorialCanvas>();
    if (!canvas || !canvas->root) return;
    canvas->dialogs += isAside ? 1 : -1;
    auto* fader = canvas->root->GetOrAdd<GroupFader>();
    fader->SetOpacity(canvas->dialogs > 0 ? 0.0f : 1.0f);
    fader->SetBlocksInput(canvas->dialogs == 0);
}

void TutorialOverlay::ShowBlocker()
{
    _blocker->SetReceivesPointer(_blockCount > 0);
}

bool TutorialOverlay::IsBlocking() const
{
    return !_focused.empty() || _highlighter->ActiveSelf();
}

bool TutorialOverlay::TakesAllTouches() const
{
    const bool areClicksOff = _clicksOff->ActiveSelf();
    return The<TutorialCanvas>().dialogs == 0 && (areClicksOff || _blockCount > 0 || !_focused.empty());
}

// --- darkness

void TutorialOverlay::SetTint(const Color& color)
{
    _blocker->SetColor(color);
}

static bool IsSame(const TagInfo& a, const TagInfo& b)
{
    return a.tag == b.tag && a.key == b.key;
}

static void Remove(std::vector<TagInfo>& elements, const TagInfo& element)
{
    const auto found = std::ranges::find_if(elements, [&](const auto& one) { return IsSame(one, element); });
    if (found != elements.end()) elements.erase(found);
}

void TutorialOverlay::Focus(const TagInfo& element, const Color& darkness)
{
    _focused.push_back(element);
    _darkness->SetColor(darkness);
    SetShown(_darkness, true);
    Lift(element);
}

void TutorialOverlay::Unfocus(const TagInfo& element)
{
    if (std::ranges::none_of(_focused, [&](const auto& one) { return IsSame(one, element); })) return;
    Remove(_focused, element);
    SetShown(_darkness, !_focused.empty());
    PutBack(element);
}

void TutorialOverlay::Lift(const TagInfo& element)
{
    _lifted.push_back(element);
}

void TutorialOverlay::PutBack(const TagInfo& element)
{
    Remove(_lifted, element);
}

// Checks every frame, since tagged elements come and go with the screens below.
void TutorialOverlay::OnLateFrame()
{
    const auto& registry = The<TagRegistry>();
    std::vector<SceneObject*> wanted;
    for (const TagInfo& element : _lifted)
        for (const Tagger* tagger : registry.FindAll(element))
            if (std::ranges::find(wanted, tagger->Host()) == wanted.end()) wanted.push_back(tagger->Host());
    SceneObject& container = *_focusContainer;
    while (container.ChildCount() < wanted.size())
        container.AddChild(::Make<SceneObject>("Spotlight"))->Add<Spotlight>();
    for (std::size_t i = 0; i < container.ChildCount(); i++)
        container.Child(i)->Get<Spotlight>()->SetTarget(i < wanted.size() ? wanted[i] : nullptr);
}

// --- tooltips of darkened elements

void TutorialOverlay::OnTouchDown(int, Vec2 position)
{
    if (IsBlocking()) ShowTooltipBelow(position).Forget();
}

Task<> TutorialOverlay::ShowTooltipBelow(Vec2 position)
{
    co_await NextFrame();
    co_await NextFrame(); // by now the press has removed the previous tooltip
    std::vector<SceneObject*> hits;
    Pointers::HitTest(position, hits);
    for (const SceneObject* hit : hits)
        if (auto* explained = hit->GetInParents<ITooltipable>())
        {
            explained->TriggerTooltip();
            co_return;
        }
}

// --- marks and texts

void TutorialOverlay::ShowHighlighter(Vec2 viewport, float size, float opacity, bool targets)
{
    SetShown(_highlighter, opacity > 0);
    SetShown(_targetMark, targets);
    if (opacity <= 0) return;
    _highlighter->SetSizeDelta({size, size});
    PlaceAt(*_highlighter.Get(), viewport);
    _highlighterFader->SetOpacity(opacity);
}

void TutorialOverlay::ShowLabel(const std::string& text, float fontSize, Share<Sprite> sprite)
{
    _labelText->SetText(text);
    if (Label* label = _labelText->GetLabel(); label && fontSize > 0) label->SetSize(fontSize);
    const bool hasPicture = sprite != nullptr;
    SetShown(_labelImage, hasPicture);
    if (sprite) _labelImage->SetSprite(std::move(sprite));
    _labelFader->SetOpacity(text.empty() || hasPicture ? 0.0f : 1.0f);
    if (hasPicture) FadeLabelIn().Forget();
}

Task<> TutorialOverlay::FadeLabelIn()
{
    constexpr double duration = 0.25;
    for (double time = 0; time < duration; time += MainLoop::UnscaledFrameTime())
    {
        _labelFader->SetOpacity(Easing::Ease(Easing::Types::EaseOutCubic, 0.0f, 1.0f, float(time / duration)));
        co_await NextFrame();
    }
    _labelFader->SetOpacity(1);
}

SceneObject* TutorialOverlay::Add(const Template& element)
{
    return Copy(*element.Root(), _additionalUIContainer.Get());
}

void TutorialOverlay::PlaceAt(SceneObject& element, Vec2 viewport)
{
    Anchoring anchoring = element.GetAnchoring();
    anchoring.anchorMin = anchoring.anchorMax = viewport;
    anchoring.anchoredPosition = {};
    element.SetAnchoring(anchoring);
}

SceneObject* Cover(SceneObject& element, const Template& frame)
{
    SceneObject* cover = Copy(*frame.Root(), &element);
    cover->GetOrAdd<LayoutElement>()->SetIgnoresLayout(true);
    cover->SetAnchoring({{0, 0}, {1, 1}});
    return cover;
}

std::string CleanLine(const std::string& line, bool localize)
{
    std::string text = localize ? Translate(std::string(Trim(line))) : line;
    for (std::size_t at = 0; (at = text.find("\\n", at)) != text.npos; at++) text.replace(at, 2, "\n");
    return text;
}
} // namespace tutorial
