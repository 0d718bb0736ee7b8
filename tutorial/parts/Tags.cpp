#include "tutorial/parts/Tags.h"
#include "ZorvikCore/MainLoop.h"
#include "toolkit/ui/ZorvikButton.h"
#include "tutorial/Reach.h"
#include <algorithm>
#include <stdexcept>

namespace tutorial
{
REFLECT(TagPair, void, Field(tag), Field(tagAdditional), Field(tagEnabled))
REFLECT(TagVisibility, StepPart, Field(pairs))
REFLECT(TagFocus, StepPart, Field(tag), Field(tagAdditional), Field(focus), Field(createDecoy), Field(color),
        Field(alpha))
REFLECT(AwaitTaggedButtonPress, StepPart, Field(tag), Field(tagAdditional), Field(postDelay),
        Field(fireNaturalCallback), Field(disableNaturalCallbackWhenSimulating), Field(tagFocusesItself),
        Field(alternativeTags))
REFLECT(SimulateTaggedButtonPress, StepPart, Field(tag), Field(tagAdditional))
REFLECT(WaitForTagExistence, StepPart, Field(tag), Field(tagAdditional))
REFLECT(MacroTaggedButton, StepPart, Field(waiterIn), Field(waiterOut), Field(highlighter), Field(tagFocus),
        Field(bubble), Field(dialogue), Field(storyDialogue), Field(image), Field(useTaggedButton),
        Field(continueBlockingAfterwards), Field(delayAfterBlock), Field(disableNaturalButtonCallback), Field(tag),
        Field(tagAdditional))

// Hides an element as long as the effect lasts. If something else hides it too, it stays hidden.
static Effect Hide(const TagInfo& element)
{
    const auto asker = std::make_shared<Object>();
    TagDisableRequest::Fire(element, asker.get(), TagRequest::NewHideRequest);
    return MakeEffect([element, asker] { TagDisableRequest::Fire(element, asker.get(), TagRequest::CancelRequest); });
}

static Task<> Play(TutorialRun& run, TagVisibility part)
{
    for (const TagPair& pair : part.pairs)
    {
        const TagInfo element{pair.tag, pair.tagAdditional};
        const std::string what = "hidden " + TagRegistry::NameOf(element.tag, element.key);
        run.Keep(what, nullptr);
        if (!pair.tagEnabled) run.Keep(what, Hide(element));
    }
    return DoneTask();
}

static Task<> Play(TutorialRun& run, TagFocus part)
{
    TutorialOverlay* overlay = run.Overlay();
    const TagInfo element{part.tag, part.tagAdditional};
    if (overlay) overlay->Unfocus(element);
    if (overlay && part.focus) overlay->Focus(element, {part.color.r, part.color.g, part.color.b, part.alpha});
    return DoneTask();
}

// --- presses

static std::vector<Tagger*> FindTagged(const std::vector<TagInfo>& wanted)
{
    std::vector<Tagger*> found;
    for (const TagInfo& element : wanted)
        for (Tagger* tagger : The<TagRegistry>().FindAll(element)) found.push_back(tagger);
    return found;
}

static Effect LiftAbove(TutorialRun& run, const std::vector<TagInfo>& elements)
{
    const Ref<TutorialOverlay> overlay = run.Overlay();
    for (const TagInfo& element : elements)
        if (overlay) overlay->Lift(element);
    return MakeEffect([overlay, elements] {
        for (const TagInfo& element : elements)
            if (overlay) overlay->PutBack(element);
    });
}

static void SetClicksEnabled(TutorialRun& run, bool enabled)
{
    if (run.Overlay()) run.Overlay()->SetClicksEnabled(enabled);
}

// Throws if the tagged elements have no button, so that the template's author notices before a player waits forever.
static void RequireButton(const std::vector<Tagger*>& found)
{
    if (!found.empty() && std::ranges::none_of(found, &Tagger::HasButton))
        throw std::runtime_error(TagRegistry::NameOf(found.front()->GetTag(), found.front()->Key()) +
                                 " can't be pressed: a TaggedButton belongs there, beside a button");
}

static Task<> Play(TutorialRun& run, AwaitTaggedButtonPress part)
{
    std::vector<TagInfo> wanted{{part.tag, part.tagAdditional}};
    for (const Tag other : part.alternativeTags) wanted.push_back({other, {}});
    const bool isOnlyForThis = !part.fireNaturalCallback && part.disableNaturalCallbackWhenSimulating;
    const auto press = Make<AwaitedPress>();
    press->actsToo = part.fireNaturalCallback;
    const Task<> pressed = press->pressed.Get();
    const Effect lifted = LiftAbove(run, wanted);
    SetClicksEnabled(run, true); // otherwise it couldn't be pressed
    if (part.tagFocusesItself && run.Overlay()) run.Overlay()->Focus(wanted.front(), {0, 0, 0, 0.6f});
    while (pressed.IsRunning()) // screens may recreate their buttons
    {
        const std::vector<Tagger*> found = FindTagged(wanted);
        RequireButton(found);
        bool canBePressed = false;
        for (Tagger* element : found)
        {
            if (isOnlyForThis) element->SetInteractable(true);
            element->Await(*press);
            canBePressed |= element->CanBePressed() && IsWithinReach(*element->Host());
        }
        if (!canBePressed && !found.empty() && run.TakesAllTouches()) BringIntoView(*found.front()->Host());
        if (canBePressed)
            run.ForgetMissing();
        else
            run.Miss(TagRegistry::NameOf(part.tag, part.tagAdditional));
        co_await WhenAny(pressed, NextFrame()); // the flow continues within the press, before another one can come
    }
    if (isOnlyForThis)
        for (Tagger* element : FindTagged(wanted)) element->SetInteractable(false);
    if (part.tagFocusesItself && run.Overlay()) run.Overlay()->Unfocus(wanted.front());
    if (part.postDelay > 0) co_await Delay(part.postDelay);
}

static Task<> Play(TutorialRun& run, WaitForTagExistence part)
{
    ListSearch search;
    while (!search.Find(part.tag, part.tagAdditional))
    {
        run.Miss(TagRegistry::NameOf(part.tag, part.tagAdditional));
        co_await NextFrame();
    }
    run.ForgetMissing();
    co_await NextFrame(); // by then the element has been laid out
    if (const Tagger* found = search.Find(part.tag, part.tagAdditional)) BringIntoView(*found->Host());
}

static Task<> Play(TutorialRun& run, SimulateTaggedButtonPress part)
{
    co_await Play(run, WaitForTagExistence{{}, part.tag, part.tagAdditional});
    const auto found = FindTagged({{part.tag, part.tagAdditional}});
    if (!found.empty()) co_await found.front()->SimulatePress();
}

// --- the whole macro

static void PointAtButton(HasPositionProxy& place, const MacroTaggedButton& part)
{
    if (place.IsGiven()) return;
    place.tag = part.tag;
    place.tagAdditional = part.tagAdditional;
}

static void FillIn(MacroTaggedButton& part)
{
    if (part.highlighter)
    {
        PointAtButton(part.highlighter->positionProxy, part);
        if (part.highlighter->alpha == 0) part.highlighter->alpha = 0.6f;
    }
    if (part.bubble) PointAtButton(part.bubble->positionProxy, part);
    if (part.image) PointAtButton(part.image->hasPositionProxy, part);
    if (part.tagFocus && part.tagFocus->tag == Tag::None)
    {
        part.tagFocus->tag = part.tag;
        part.tagFocus->tagAdditional = part.tagAdditional;
    }
}

static Task<> WaitInTheDark(TutorialRun& run, float seconds, float alpha)
{
    if (run.Overlay()) run.Overlay()->SetTint({0, 0, 0, alpha});
    co_await Delay(seconds);
    if (run.Overlay()) run.Overlay()->SetTint({0, 0, 0, 0});
}

static Task<> AwaitPress(TutorialRun& run, MacroTaggedButton part)
{
    AwaitTaggedButtonPress press;
    press.tag = part.tag;
    press.tagAdditional = part.tagAdditional;
    press.fireNaturalCallback = false; // the button acts when all marks have gone
    press.disableNaturalCallbackWhenSimulating = part.disableNaturalButtonCallback;
    const Task<> pressed = run.PlayWithin(press);
    co_await run.PlayWithin(part.tagFocus);
    co_await pressed;
    SetClicksEnabled(run, false);
}

// Lets the button act when all marks have gone. Clicks are off until then: a second tap would act too.
static Task<> ActAfterPress(TutorialRun& run, MacroTaggedButton part)
{
    const Task<> acting = part.disableNaturalButtonCallback
                              ? DoneTask()
                              : run.PlayWithin(SimulateTaggedButtonPress{{}, part.tag, part.tagAdditional});
    do co_await NextFrame();
    while (acting.IsRunning() && !ZorvikButton::IsPerformingAction());
    SetClicksEnabled(run, true);
    co_await acting;
}

Task<> Play(TutorialRun& run, MacroTaggedButton part)
{
    FillIn(part);
    SetClicksEnabled(run, false);
    if (part.waiterIn) co_await run.AwaitMissing(run.PlayWithin(part.waiterIn), part.waiterIn->screenOrDialogAddress);
    co_await run.PlayWithin(WaitForTagExistence{{}, part.tag, part.tagAdditional});
    if (part.delayAfterBlock > 0)
        co_await WaitInTheDark(run, part.delayAfterBlock, part.tagFocus ? part.tagFocus->alpha : 0);
    co_await run.PlayWithin(part.highlighter);
    Effect bubble = part.bubble ? co_await ShowBubble(run, *part.bubble) : nullptr;
    Effect image = part.image ? co_await ShowImage(run, *part.image) : nullptr;
    if (part.dialogue || part.storyDialogue)
    {
        SetClicksEnabled(run, true);
        co_await run.PlayWithin(part.dialogue);
        co_await run.PlayWithin(part.storyDialogue);
        SetClicksEnabled(run, false);
    }
    if (part.useTaggedButton) co_await AwaitPress(run, part);
    bubble.reset();
    image.reset();
    if (part.tagFocus && run.Overlay()) run.Overlay()->Unfocus({part.tagFocus->tag, part.tagFocus->tagAdditional});
    if (part.highlighter) co_await run.PlayWithin(SetHighlighter());
    if (part.useTaggedButton) co_await ActAfterPress(run, part);
    co_await run.PlayWithin(part.waiterOut);
    if (part.continueBlockingAfterwards) SetClicksEnabled(run, false);
}

static const PartKinds kinds{PartKind::Of<TagVisibility>(StepPartTypes::TagVisibility),
                             PartKind::Of<TagFocus>(StepPartTypes::TagFocus),
                             PartKind::Of<AwaitTaggedButtonPress>(StepPartTypes::AwaitTaggedButtonPress),
                             PartKind::Of<SimulateTaggedButtonPress>(StepPartTypes::SimulateTaggedButtonPress),
                             PartKind::Of<WaitForTagExistence>(StepPartTypes::WaitForTagExistence),
                             PartKind::Of<MacroTaggedButton>(StepPartTypes::MacroAwaitTaggedButton)};
} // namespace tutorial
