#pragma once
// Marks, bubbles and hands. Each lasts as long as the effect that its function returns, or as its part says.
#include "engine/motion/Curve.h"
#include "tutorial/Place.h"
#include "tutorial/TutorialRun.h"

namespace engine
{
class Trail;
}

namespace tutorial
{
struct SetHighlighter : StepPart
{
    RECORD(SetHighlighter)
    float size = 400;
    HasPositionProxy positionProxy;
    float alpha = 0; // 0 removes the highlighter
    bool targets = false;
    bool recalculatesEveryFrame = false;
};

struct SetUIBlockOverlay : StepPart
{
    RECORD(SetUIBlockOverlay)
    bool overlaysOnly = false, blocks = false, overlays = false;
    Color overlayColor{0, 0, 0, 1};
    float alpha = 0;
};

struct Bubble : DisposableStepPart
{
    RECORD(Bubble)
    std::string text;
    Vec2 pivot{0.5f, 0.5f};
    bool usePivot = false;
    float extraWidth = 0, extraTextWidth = 0;
    float fadeInTime = 0; // seconds before it is shown
    HasPositionProxy positionProxy;
};

// A hand that repeatedly drags from one place to another.
struct DragHand : DisposableStepPart
{
    RECORD(DragHand)
    HasPositionProxy positionProxyA, positionProxyB;
    float dragSpeed = 0.4f; // screens per second
    float scale = 1;
    float waitPre = 0.3f, waitPost = 1; // seconds; waitPost has no effect: the hand always rests for one second
    bool ignorePerspectiveInSpeedCalculation = false;
    bool highlightDestination = false; // if it is a tile
    bool animationCurveEnabled = false;
    engine::Curve animationCurve; // the hand's opacity along the way
};

enum class DialogBubbleDisplay
{
    TextOnly,
    Image,
    MultiImage,
    Spinner
};

struct SpritePair
{
    RECORD(SpritePair)
    std::string spriteAddressable;
};

struct DialogBubble : StepPart
{
    RECORD(DialogBubble)
    std::string text;
    std::vector<std::string> captions;
    bool uncloseable = false;
    DialogBubbleDisplay displayType{};
    std::vector<SpritePair> spritePacks;
    bool useArrow = false;
};

Task<> Play(TutorialRun& run, SetHighlighter part);
Task<> Play(TutorialRun& run, SetUIBlockOverlay part);
Task<> Play(TutorialRun& run, DialogBubble part);
Effect StandAside(); // hides the tutorials' overlays while a tutorial's dialog is open below them
Task<Effect> ShowBubble(TutorialRun& run, Bubble part);

class TutorialBubble : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(TutorialBubble)
  public:
    void OnLateFrame() override; // keeps the bubble on the screen
    ZorvikText* GetTextMesh() const { return _text.Get(); }
    engine::SceneObject* GetContainer() const { return _container.Get(); }

  private:
    Ref<ZorvikText> _text;
    Ref<engine::SceneObject> _container;
};

class DragHandController : public engine::Component, public engine::IFrameStep
{
    REFLECTED(DragHandController)
  public:
    // The start and end of the drag are looked up each time it restarts.
    void Init(const DragHand& part);
    void Reset(); // back to the start
    void OnFrame() override;

  private:
    void ShowPressed(bool isPressed);
    void MoveTo(Vec2 viewport, float share);

    DragHand _part;
    Ref<engine::SceneObject> _downObj, _upObj;
    Ref<engine::GroupFader> _canvasGroup;
    Ref<engine::Trail> _trail;
    Vec2 _posA, _posB;
    float _duration = 0, _time = 0;
};

// Shows a hand. Returns null if its template or the run's overlay is missing.
Task<Ref<DragHandController>> ShowDragHand(TutorialRun& run, DragHand part);
} // namespace tutorial
