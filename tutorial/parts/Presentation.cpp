#include "tutorial/parts/Presentation.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/visuals/VfxService.h"
#include "engine/assets/Template.h"
#include "engine/draw/Sprite.h"
#include "engine/effects/Trails.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rectangles.h"
#include "toolkit/ui/Easing.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ThemeService.h"
#include "toolkit/ui/ZorvikText.h"
#include "tutorial/DialogBubbleDialog.h"

using namespace engine;

namespace tutorial
{
struct FloatingLabel : StepPart
{
    RECORD(FloatingLabel)
    std::string text, spriteBundle, spriteAsset;
    float duration = 0, fontSize = 0;
    Vec2 offset;
};

struct SpawnVfx3D : DisposableStepPart
{
    RECORD(SpawnVfx3D)
    std::string addressable;
    float lifetime = 0; // seconds; 0: until the effect is disposed
    HasPositionProxy positionProxy;
};

struct HardBlocker : StepPart
{
    RECORD(HardBlocker)
    bool blocks = true;
};

REFLECT_ENUM(DialogBubbleDisplay, TextOnly, Image, MultiImage, Spinner)
REFLECT(SetHighlighter, StepPart, Field(size), Field(positionProxy), Field(alpha), Field(targets),
        Field(recalculatesEveryFrame))
REFLECT(SetUIBlockOverlay, StepPart, Field(overlaysOnly), Field(blocks), Field(overlays), Field(overlayColor),
        Field(alpha))
REFLECT(Bubble, DisposableStepPart, Field(text), Field(pivot), Field(usePivot), Field(extraWidth),
        Field(extraTextWidth), Field(fadeInTime), Field(positionProxy))
REFLECT(DragHand, DisposableStepPart, Field(positionProxyA), Field(positionProxyB), Field(dragSpeed), Field(scale),
        Field(waitPre), Field(waitPost), Field(ignorePerspectiveInSpeedCalculation), Field(highlightDestination),
        Field(animationCurveEnabled), Field(animationCurve))
REFLECT(SpritePair, void, Field(spriteAddressable))
REFLECT(DialogBubble, StepPart, Field(text), Field(captions), Field(uncloseable), Field(displayType),
        Field(spritePacks), Field(useArrow))
REFLECT(FloatingLabel, StepPart, Field(text), Field(spriteBundle), Field(spriteAsset), Field(duration), Field(fontSize),
        Field(offset))
REFLECT(SpawnVfx3D, DisposableStepPart, Field(addressable), Field(lifetime), Field(positionProxy))
REFLECT(HardBlocker, StepPart, Field(blocks))
REFLECT(TutorialBubble, Component, Field(_text), Field(_container))
REFLECT(DragHandController, Component, Field(_downObj), Field(_upObj), Field(_canvasGroup), Field(_trail))

// --- blocking, darkness, marks

static Task<> Play(TutorialRun& run, HardBlocker part)
{
    if (run.Overlay()) run.Overlay()->Block(part.blocks);
    return DoneTask();
}

Task<> Play(TutorialRun& run, SetUIBlockOverlay part)
{
    if (!run.Overlay()) return DoneTask();
    const Color tint{part.overlayColor.r, part.overlayColor.g, part.overlayColor.b, part.alpha};
    run.Overlay()->SetTint(part.overlays ? tint : Color{0, 0, 0, 0});
    if (!part.overlays && !part.overlaysOnly) run.Overlay()->Block(part.blocks);
    return DoneTask();
}

static Task<> FollowWithHighlighter(TutorialRun& run, SetHighlighter part)
{
    do {
        const Vec3 place = co_await GetWorldPosition(run, part.positionProxy);
        if (!run.Overlay()) co_return;
        run.Overlay()->ShowHighlighter(ToViewport(place + part.positionProxy.worldPointOffset), part.size, part.alpha,
                                       part.targets);
        co_await NextFrame();
    } while (part.recalculatesEveryFrame);
}

// Ends the previous highlighter, which may follow a place.
Task<> Play(TutorialRun& run, SetHighlighter part)
{
    run.Keep("highlighter", nullptr);
    if (run.Overlay()) run.Overlay()->HideHighlighter();
    if (part.alpha <= 0) return DoneTask();
    const Task<> following = FollowWithHighlighter(run, part);
    run.Keep("highlighter", MakeEffect([following] { following.Core()->End(); }));
    return DoneTask();
}

static Task<> Play(TutorialRun& run, FloatingLabel part)
{
    const auto sprite = part.spriteAsset.empty()
                            ? nullptr
                            : co_await LoadToGroup<Sprite>(part.spriteBundle + "-" + part.spriteAsset, "tutorial");
    if (run.Overlay()) run.Overlay()->ShowLabel(part.text, part.fontSize, sprite);
}

static Task<> Play(TutorialRun& run, SpawnVfx3D part)
{
    const Vec3 place = co_await GetWorldPosition(run, part.positionProxy);
    auto* effects = ServicesManager::Get<battle::VfxService>();
    if (!effects) co_return;
    const battle::VfxId id =
        effects->Spawn(part.addressable, Follow(part.positionProxy, place), {.lifetime = part.lifetime});
    run.Show(MakeEffect([id] {
                 if (auto* still = ServicesManager::Get<battle::VfxService>()) still->Dispose(id);
             }),
             part);
}

// --- elements that point at something

Task<Effect> ShowBubble(TutorialRun& run, Bubble part)
{
    constexpr float width = 534, textWidth = 483;
    co_await Delay(part.fadeInTime);
    co_await The<ThemeService>().PreloadThemeAssets("dialog-tutorial");
    const auto widget = co_await LoadToGroup<Template>("tutorials-tutorial_bubble", "tutorial");
    co_await GetWorldPosition(run, part.positionProxy);
    SceneObject* shown = widget && run.Overlay() ? run.Overlay()->Add(*widget) : nullptr;
    const auto* bubble = shown ? shown->Get<TutorialBubble>() : nullptr;
    if (!bubble) co_return nullptr;
    if (ZorvikText* text = bubble->GetTextMesh())
    {
        text->SetText(CleanLine(part.text));
        text->Host()->SetSize({textWidth + part.extraTextWidth, text->Host()->LocalRect().height});
    }
    if (SceneObject* container = bubble->GetContainer())
    {
        Anchoring anchoring = container->GetAnchoring();
        if (part.usePivot) anchoring.pivot = part.pivot;
        container->SetAnchoring(anchoring);
        container->SetSize({width + part.extraWidth, container->LocalRect().height});
    }
    PlaceFollower::Follow(*shown, part.positionProxy);
    co_return ShownUntilThen(shown);
}

void TutorialBubble::OnLateFrame()
{
    SceneObject *container = _container.Get(), *screen = Host()->Parent();
    if (!container || !screen || Host()->GetAnchoring().anchorMin == outOfSight) return;
    container->SetAnchoredPosition({});
    const auto own = WorldCorners(*container), room = WorldCorners(*screen);
    const float margin = (room[2].x - room[0].x) / 100;
    container->SetPosition(container->Position() +
                           Vec3{WayInside(own[0].x, own[2].x, room[0].x + margin, room[2].x - margin),
                                WayInside(own[0].y, own[2].y, room[0].y + margin, room[2].y - margin), 0});
}

static Task<> Play(TutorialRun& run, Bubble part)
{
    run.Show(co_await ShowBubble(run, part), part);
}

void DragHandController::Init(const DragHand& part)
{
    _part = part;
    Host()->SetLocalScale({part.scale, part.scale, part.scale});
    Reset();
}

void DragHandController::Reset()
{
    _time = 0;
    const HasPositionProxy &start = _part.positionProxyA, &end = _part.positionProxyB;
    const auto from = start.GetPosition(), to = end.GetPosition();
    if (from) _posA = ToViewport(*from + start.worldPointOffset);
    if (to) _posB = ToViewport(*to + end.worldPointOffset);
    _duration = Length(_posB - _posA) / std::max(_part.dragSpeed, 0.01f);
    _trail->Clear();
    SetShown(_trail, false);
    ShowPressed(true);
    MoveTo(_posA, 0);
}

void DragHandController::ShowPressed(bool isPressed)
{
    SetShown(_downObj, isPressed);
    SetShown(_upObj, !isPressed);
}

void DragHandController::MoveTo(Vec2 viewport, float share)
{
    TutorialOverlay::PlaceAt(*Host(), viewport);
    const float opacity =
        _part.animationCurveEnabled && !_part.animationCurve.IsEmpty() ? _part.animationCurve.At(share) : 1;
    _canvasGroup->SetOpacity(opacity);
    _trail->SetColors({1, 0.89f, 0.51f, opacity}, {1, 1, 1, 0});
}

void DragHandController::OnFrame()
{
    if (_part.positionProxyA.IsCovered())
    {
        Reset();
        return MoveTo(outOfSight, 0);
    }
    constexpr float rest = 1;
    _time += static_cast<float>(MainLoop::UnscaledFrameTime());
    if (_time <= _part.waitPre) return;
    const float share = (_time - _part.waitPre) / std::max(_duration, 0.01f);
    SetShown(_trail, true);
    MoveTo(Easing::Ease(Easing::Types::EaseOutCubic, _posA, _posB, share), std::min(share, 1.0f));
    if (share >= 1) ShowPressed(false);
    if (_time > _part.waitPre + _duration + rest) Reset();
}

Task<Ref<DragHandController>> ShowDragHand(TutorialRun& run, DragHand part)
{
    co_await GetWorldPosition(run, part.positionProxyA);
    co_await GetWorldPosition(run, part.positionProxyB);
    const auto hand = co_await LoadToGroup<Template>("tutorials-drag_hand", "tutorial");
    SceneObject* shown = hand && run.Overlay() ? run.Overlay()->Add(*hand) : nullptr;
    auto* controller = shown ? shown->Get<DragHandController>() : nullptr;
    if (controller) controller->Init(part);
    co_return controller;
}

static Task<> Play(TutorialRun& run, DragHand part)
{
    const Ref<DragHandController> hand = co_await ShowDragHand(run, part);
    if (!hand) co_return;
    run.Show(ShownUntilThen(hand->Host()), part);
    if (!part.highlightDestination || part.positionProxyB.Style() != PlaceStyle::Tile) co_return;
    SpawnVfx3D glow;
    glow.addressable = "VFX_pvp_laneglow_individual";
    glow.positionProxy = part.positionProxyB;
    glow.disposeAfterNStepParts = part.disposeAfterNStepParts;
    glow.autoDisposeAfterStepEnds = true;
    co_await run.PlayWithin(glow);
}

// --- dialogs

Effect StandAside()
{
    TutorialOverlay::StandAside(true);
    return MakeEffect([] { TutorialOverlay::StandAside(false); });
}

Task<> Play(TutorialRun&, DialogBubble part)
{
    const Effect aside = StandAside();
    const Task<> open = DialogBubbleDialog::Show(std::move(part));
    const Effect closed = MakeEffect([open] { // the dialog may have no button to close it
        if (open.IsRunning()) DialogBubbleDialog::Close();
    });
    co_await open;
}

static const PartKinds kinds{PartKind::Of<HardBlocker>(StepPartTypes::HardBlocker),
                             PartKind::Of<SetUIBlockOverlay>(StepPartTypes::SetUIBlockOverlay),
                             PartKind::Of<SetHighlighter>(StepPartTypes::SetHighlighter),
                             PartKind::Of<FloatingLabel>(StepPartTypes::FloatingLabel),
                             PartKind::Of<SpawnVfx3D>(StepPartTypes::SpawnVfx3D),
                             PartKind::Of<Bubble>(StepPartTypes::Bubble),
                             PartKind::Of<DragHand>(StepPartTypes::DragHand),
                             PartKind::Of<DialogBubble>(StepPartTypes::DialogBubble)};
} // namespace tutorial
