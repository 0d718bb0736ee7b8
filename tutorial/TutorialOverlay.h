#pragma once
// What a tutorial lays over all screens: darkness, elements above it, marks and texts. Each tutorial has its own copy of the
// template "tutorials-tutorial_overlay"; when that goes, nothing of it is left.
//
//     overlay->SetClicksEnabled(false);                  // the player can touch nothing
//     overlay->Focus({Tag::Home_BattleButton}, {0, 0, 0, 0.6f});   // but for this, above the dark
#include "engine/draw/Color.h"
#include "toolkit/ui/Tagger.h"

class ZorvikText;

namespace engine
{
class GroupFader;
class Image;
class Sprite;
class Template;
} // namespace engine

namespace tutorial
{
// Where the tutorials' overlays lie: below all others, so that an error is seen above them.
class TutorialCanvas : public Service
{
  public:
    Ref<engine::SceneObject> root;
    std::shared_ptr<const engine::Template> overlay;
    int dialogs = 0; // of tutorials, open below
};

class TutorialOverlay : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(TutorialOverlay)
  public:
    static TutorialOverlay* Make(); // nothing without a canvas

    // --- touches
    void SetClicksEnabled(bool enabled);
    void Block(bool blocks);              // counted: touches pass when each block was lifted
    static void StandAside(bool isAside); // counted: hides all overlays for a dialog of a tutorial, which lies below
    bool IsBlocking() const;              // an element is focused, or something is highlighted
    bool TakesAllTouches() const;         // screens below are out of reach, but for lifted elements

    // --- darkness
    void SetTint(const Color& color);
    void Focus(const TagInfo& element, const Color& darkness);
    void Unfocus(const TagInfo& element);

    // The elements are seen, and can be touched, above all that is blocked and dark.
    void Lift(const TagInfo& element);
    void PutBack(const TagInfo& element);

    // --- marks and texts
    void ShowHighlighter(Vec2 viewport, float size, float opacity, bool targets);
    void HideHighlighter() { ShowHighlighter({}, 0, 0, false); }
    void ShowLabel(const std::string& text, float fontSize, std::shared_ptr<const engine::Sprite> sprite);

    // A copy that touches go through, with its middle at this place of the screen.
    engine::SceneObject* Add(const engine::Template& element);
    static void PlaceAt(engine::SceneObject& element, Vec2 viewport);

    void OnCreated() override;
    void OnLateFrame() override;

  private:
    void ShowBlocker();
    Task<> FadeLabelIn();
    void OnTouchDown(int id, Vec2 position);
    Task<> ShowTooltipBelow(Vec2 position);

    Ref<engine::Image> _blocker, _darkness;
    Ref<engine::SceneObject> _focusContainer, _highlighter, _targetMark, _additionalUIContainer, _clicksOff;
    Ref<engine::GroupFader> _highlighterFader, _labelFader;
    Ref<ZorvikText> _labelText;
    Ref<engine::Image> _labelImage;
    std::vector<TagInfo> _lifted, _focused;
    int _blockCount = 0;
};

// A copy that covers the element exactly, whatever lays it out.
engine::SceneObject* Cover(engine::SceneObject& element, const engine::Template& frame);

// The text of a key, or the text itself, with "\n" as a new line.
std::string CleanLine(const std::string& line, bool localize = true);
} // namespace tutorial
