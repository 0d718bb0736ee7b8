#pragma once
// Texts that appear letter by letter: a tap shows the whole line, the next one continues.
//
//     { "StoryDialogue": { "lines": ["first_battle_hello"] } }
//
// The boxes are in the tutorial's overlay, one for each anchor and each side.
#include "ZorvikCore/Change.h"
#include "engine/draw/TextLayout.h"
#include "tutorial/TutorialRun.h"

class ZorvikButton;

namespace tutorial
{
enum class DialogueAnchor
{
    Top,
    Bottom,
    Center
};

enum class StoryType
{
    None,
    Left,
    Right
};

struct Dialogue : StepPart
{
    RECORD(Dialogue)
    std::string heroId;
    bool fadeIn = true, fadeOut = true;
    std::vector<std::string> lines; // localization keys, or plain texts; one tap for each
    DialogueAnchor anchor = DialogueAnchor::Top;
    bool blocksScreen = true; // a tap anywhere continues
    engine::TextAlignment alignment = engine::TextAlignment::Left;
};

struct StoryDialogue : StepPart
{
    RECORD(StoryDialogue)
    std::string speakerName = "name_guide", speakerAddressable = "guide";
    std::vector<std::string> lines;
    DialogueAnchor anchor = DialogueAnchor::Center;
    StoryType sidedness = StoryType::Left;
    engine::TextAlignment alignment = engine::TextAlignment::Left;
    bool flipImage = false, blocksScreen = true;
};

struct StoryOverlay : StepPart
{
    RECORD(StoryOverlay)
    bool hideAfter = true;
    std::string text, image;
};

Task<> Play(TutorialRun& run, Dialogue part);
Task<> Play(TutorialRun& run, StoryDialogue part);

// Base class of the text boxes. Writes their texts, and counts the player's taps.
class TutorialReader : public engine::Component
{
    REFLECTED(TutorialReader)
  public:
    void OnCreated() override;

  protected:
    // Writes a line, and ends when the player has read it.
    Task<> Read(std::string line, double secondsBeforeHint);
    Task<> Fade(float opacity, double seconds);
    void SetOpacity(float opacity);

    Ref<ZorvikText> _label, _tapToContinue;
    Ref<engine::GroupFader> _canvasGroup;

  private:
    Task<> Write(std::string line, int taps);
    Task<> ShowHint(double seconds, int taps);
    void OnTap()
    {
        _taps++;
        _tapped.Tell();
    }

    std::vector<Ref<ZorvikButton>> _buttons; // a press of any of them is a tap
    int _taps = 0;
    Change _tapped;
};

class TutorialDialogue : public TutorialReader
{
    REFLECTED(TutorialDialogue)
  public:
    DialogueAnchor GetAnchor() const { return _anchor; }
    Task<> Show(Dialogue dialogue);
    void Hide() { SetOpacity(0); }

    void OnCreated() override;

  protected:
    void Begin(engine::TextAlignment alignment, bool blocksScreen);

    Ref<engine::SceneObject> _screenBlocker; // covers the screen

  private:
    DialogueAnchor _anchor{};
};

class TutorialStoryDialogue : public TutorialDialogue
{
    REFLECTED(TutorialStoryDialogue)
  public:
    StoryType GetStoryType() const { return _storyType; }
    Task<> Show(StoryDialogue dialogue);

  private:
    Task<> LoadIcon(std::string address, bool isFlipped);

    StoryType _storyType{};
    Ref<ZorvikText> _speakerName;
    Ref<engine::Image> _dialogueImage;
};

// A full-screen picture with one text.
class TutorialStoryOverlay : public TutorialReader
{
    REFLECTED(TutorialStoryOverlay)
  public:
    Task<> Show(std::string text, std::string image);

  private:
    Ref<engine::Image> _image;
    float _fadeInDuration = 0.5f, _fadeOutDuration = 0.5f;
};

// Returns the line with only its beginning visible, up to `letter`, then faintly to `next`. The rest keeps its space.
std::string WrittenUpTo(const std::string& line, std::size_t letter, std::size_t next);
} // namespace tutorial
