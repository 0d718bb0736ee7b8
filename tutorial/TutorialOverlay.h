#pragma once
// What a tutorial shows above all screens: darkness, elements above it, marks and texts. Each tutorial has its own copy
// of the template "tutorials-tutorial_overlay"; destroying it removes them all.
//
//     overlay->SetClicksEnabled(false);                  // the player can't touch anything
//     overlay->Focus({Tag::Home_BattleButton}, {0, 0, 0, 0.6f});   // except this, above the dark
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
// The parent of the tutorials' overlays, below all other overlays, so that errors are shown above them.
class TutorialCanvas : public Service
{
  public:
    Ref<engine::SceneObject> root;
    std::shared_ptr<const engine::Template> overlay;
    int dialogs = 0; // number of open dialogs of tutorials, which are below the overlays
};

class TutorialOverlay : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(TutorialOverlay)
  public:
    static TutorialOverlay* Make(); // null without a canvas

    // --- touches
    void SetClicksEnabled(bool enabled);
    void Block(bool blocks);              // counted: touches pass when every block has been lifted
    static void StandAside(bool isAside); // counted: hides all overlays for a tutorial's dialog, which is below
    bool IsBlocking() const;              // an element is focused, or something is highlighted
    bool TakesAllTouches() const;         // nothing below can be touched, except lifted elements

    // --- darkness
    void SetTint(const Color& color);
    void Focus(const TagInfo& element, const Color& darkness);
    void Unfocus(const TagInfo& element);

    // Lifted elements are visible, and can be touched, above everything blocked and dark.
    void Lift(const TagInfo& element);
    void PutBack(const TagInfo& element);

    // --- marks and texts
    void ShowHighlighter(Vec2 viewport, float size, float opacity, bool targets);
    void HideHighlighter() { ShowHighlighter({}, 0, 0, false); }
    void ShowLabel(const std::string& text, float fontSize, std::shared_ptr<const engine::Sprite> sprite);

    // Adds a copy of a template, which lets touches through. PlaceAt centres it at a point of the screen.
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

// Adds a copy of the frame that covers the element exactly, and that layouts ignore.
engine::SceneObject* Cover(engine::SceneObject& element, const engine::Template& frame);

// Returns the text of a key, or the text itself, with "\n" as a new line.
std::string CleanLine(const std::string& line, bool localize = true);
} // namespace tutorial
