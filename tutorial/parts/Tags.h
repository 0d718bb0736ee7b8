#pragma once
// Parts that control tagged elements, and the usual way to have one pressed:
//
//     { "MacroAwaitTaggedButton": { "tag": "Home_BattleButton", "image": {}, "tagFocus": {} } }
#include "tutorial/Dialogues.h"
#include "tutorial/parts/Gamespace.h"
#include "tutorial/parts/Presentation.h"
#include "tutorial/parts/Waits.h"

namespace tutorial
{
struct TagPair
{
    RECORD(TagPair)
    Tag tag = Tag::None;
    std::string tagAdditional; // the key of one element; without it, all with the tag
    bool tagEnabled = false;
};

struct TagVisibility : StepPart
{
    RECORD(TagVisibility)
    std::vector<TagPair> pairs;
};

struct TagFocus : StepPart
{
    RECORD(TagFocus)
    Tag tag = Tag::None;
    std::string tagAdditional;
    bool focus = true;
    bool createDecoy = true; // has no effect: the element stays where it is
    Color color{0, 0, 0, 1};
    float alpha = 0.6f;
};

struct AwaitTaggedButtonPress : StepPart
{
    RECORD(AwaitTaggedButtonPress)
    Tag tag = Tag::None;
    std::string tagAdditional;
    float postDelay = 0;                               // seconds
    bool fireNaturalCallback = true;                   // the press also runs the button's own action
    bool disableNaturalCallbackWhenSimulating = false; // without the above: pressable once, even if disabled
    bool tagFocusesItself = false;
    std::vector<Tag> alternativeTags;
};

struct SimulateTaggedButtonPress : StepPart
{
    RECORD(SimulateTaggedButtonPress)
    Tag tag = Tag::None;
    std::string tagAdditional;
};

struct WaitForTagExistence : StepPart
{
    RECORD(WaitForTagExistence)
    Tag tag = Tag::None;
    std::string tagAdditional;
};

// Plays the members that are given. Marks without a place of their own point at the button.
struct MacroTaggedButton : StepPart
{
    RECORD(MacroTaggedButton)
    std::optional<OnScreenOrDialogEvent> waiterIn, waiterOut;
    std::optional<SetHighlighter> highlighter;
    std::optional<TagFocus> tagFocus;
    std::optional<Bubble> bubble;
    std::optional<Dialogue> dialogue;
    std::optional<StoryDialogue> storyDialogue;
    std::optional<SetImageCustom> image; // by default a tapping hand
    bool useTaggedButton = true;
    bool continueBlockingAfterwards = false;
    float delayAfterBlock = 0; // seconds in the dark before anything is shown
    bool disableNaturalButtonCallback = false;
    Tag tag = Tag::None;
    std::string tagAdditional;
};

Task<> Play(TutorialRun& run, MacroTaggedButton part);
} // namespace tutorial
