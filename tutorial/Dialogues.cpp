#include "tutorial/Dialogues.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/Utf8.h"
#include "engine/assets/Template.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "services/GameDefs.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Easing.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/TooltipManager.h"
#include <algorithm>
#include <regex>

using namespace engine;

namespace tutorial
{
REFLECT_ENUM(DialogueAnchor, Top, Bottom, Center)
REFLECT_ENUM(StoryType, None, Left, Right)
REFLECT(Dialogue, StepPart, Field(heroId), Field(fadeIn), Field(fadeOut), Field(lines), Field(anchor),
        Field(blocksScreen), Field(alignment))
REFLECT(StoryDialogue, StepPart, Field(speakerName), Field(speakerAddressable), Field(lines), Field(anchor),
        Field(sidedness), Field(alignment), Field(flipImage), Field(blocksScreen))
REFLECT(StoryOverlay, StepPart, Field(hideAfter), Field(text), Field(image))
REFLECT(TutorialReader, Component, Field(_label), Field(_tapToContinue), Field(_canvasGroup), Field(_buttons))
REFLECT(TutorialDialogue, TutorialReader, Field(_anchor), Field(_screenBlocker))
REFLECT(TutorialStoryDialogue, TutorialDialogue, Field(_storyType), Field(_speakerName), Field(_dialogueImage))
REFLECT(TutorialStoryOverlay, TutorialReader, Field(_image), Field(_fadeInDuration), Field(_fadeOutDuration))

// --- writing

std::string WrittenUpTo(const std::string& line, std::size_t letter, std::size_t next)
{
    static const std::regex colors("<color=[^>]*>|<style=[^>]*>|</color>|</style>");
    if (next >= line.size()) return line;
    return line.substr(0, letter) + "<color=#ffffff30>" + line.substr(letter, next - letter) +
           "</color></style><color=#ffffff00>" + std::regex_replace(line.substr(next), colors, "");
}

void TutorialReader::OnCreated()
{
    for (const auto& button : _buttons)
        if (button) button->clicked.Add<&TutorialReader::OnTap>(this);
    SetOpacity(0);
}

Task<> TutorialReader::Write(std::string line, int taps)
{
    const double letterTime = SO_GameDefs::Current().TUTORIAL_DIALOGUE_SCROLL_DELAY;
    const int atOnce = MainLoop::FrameTime() > letterTime ? 2 : 1;
    std::size_t at = 0;
    for (int letters = 0; at < line.size() && taps == _taps; letters++)
    {
        while (at < line.size() && line[at] == '<') at = std::min(line.find('>', at), line.size() - 1) + 1;
        std::string_view rest = std::string_view(line).substr(at);
        if (!rest.empty()) TakeCodePoint(rest);
        const std::size_t next = line.size() - rest.size();
        _label->SetText(WrittenUpTo(line, at, next));
        if (letterTime > 0 && letters % atOnce == 0) co_await Delay(letterTime * atOnce);
        at = next;
    }
    _label->SetText(line);
}

Task<> TutorialReader::ShowHint(double seconds, int taps)
{
    co_await Delay(seconds);
    if (taps == _taps) _tapToContinue->SetLocalizedString("tap_to_continue");
}

Task<> TutorialReader::Read(std::string line, double secondsBeforeHint)
{
    _tapToContinue->SetText(" ");
    co_await Write(CleanLine(line), _taps);
    co_await Delay(0.1); // so that a tap meant to complete the line doesn't continue
    const int taps = _taps;
    ShowHint(secondsBeforeHint, taps).Forget();
    while (taps == _taps) co_await _tapped.Next();
    _tapToContinue->SetText(" ");
}

void TutorialReader::SetOpacity(float opacity)
{
    _canvasGroup->SetOpacity(opacity);
    _canvasGroup->SetTakesInput(opacity > 0);
    _canvasGroup->SetBlocksInput(opacity > 0);
}

Task<> TutorialReader::Fade(float opacity, double seconds)
{
    const float start = _canvasGroup->Opacity();
    for (double time = 0; time < seconds && start != opacity; time += MainLoop::FrameTime())
    {
        SetOpacity(Easing::Ease(Easing::Types::EaseOutCubic, start, opacity, static_cast<float>(time / seconds)));
        co_await NextFrame();
    }
    SetOpacity(opacity);
}

// --- the plain box

void TutorialDialogue::OnCreated()
{
    TutorialReader::OnCreated();
    SetShown(_screenBlocker, false);
}

void TutorialDialogue::Begin(TextAlignment alignment, bool blocksScreen)
{
    SetShown(_screenBlocker, blocksScreen);
    _label->SetText("");
    if (Label* label = _label->GetLabel()) label->SetAlignment(alignment);
}

Task<> TutorialDialogue::Show(Dialogue dialogue)
{
    constexpr double fadeDuration = 0.5;
    Begin(dialogue.alignment, dialogue.blocksScreen);
    Fade(1, dialogue.fadeIn ? fadeDuration : 0).Forget();
    for (const std::string& line : dialogue.lines) co_await Read(line, 0);
    if (dialogue.fadeOut) co_await Fade(0, fadeDuration);
    SetShown(_screenBlocker, false);
}

template <class T, class Fits>
static T* FindBox(TutorialRun& run, Fits fits)
{
    const TutorialOverlay* overlay = run.Overlay();
    const auto boxes = overlay ? overlay->Host()->GetInChildren<T>() : std::vector<T*>();
    const auto found = std::ranges::find_if(boxes, fits);
    if (found == boxes.end())
        Logger::Warning("A tutorial has no box for its text", Owner::Default, {{"tutorial", run.Name()}});
    return found == boxes.end() ? nullptr : *found;
}

Task<> Play(TutorialRun& run, Dialogue part)
{
    auto* box = FindBox<TutorialDialogue>(run, [&](const TutorialDialogue* one) {
        return one->GetAnchor() == part.anchor && !dynamic_cast<const TutorialStoryDialogue*>(one);
    });
    if (!box) co_return;
    for (auto* other : run.Overlay()->Host()->GetInChildren<TutorialDialogue>())
        if (other != box) other->Hide();
    co_await box->Show(part);
}

// --- the box with a speaker

Task<> TutorialStoryDialogue::LoadIcon(std::string address, bool isFlipped)
{
    const auto sprite = address.empty() ? nullptr : co_await LoadToGroup<Sprite>(address, "tutorial");
    SetShown(_dialogueImage, sprite != nullptr);
    if (!sprite || !_dialogueImage) co_return;
    _dialogueImage->SetSprite(sprite);
    SceneObject* image = _dialogueImage->Host();
    const Vec3 scale = image->LocalScale();
    image->SetLocalScale({isFlipped ? -std::abs(scale.x) : std::abs(scale.x), scale.y, scale.z});
}

Task<> TutorialStoryDialogue::Show(StoryDialogue dialogue)
{
    const float height = dialogue.anchor == DialogueAnchor::Top      ? 0.8f
                         : dialogue.anchor == DialogueAnchor::Bottom ? 0.2f
                                                                     : 0.5f;
    TutorialOverlay::PlaceAt(*Host(), {0.5f, height});
    co_await LoadIcon(dialogue.speakerAddressable, dialogue.flipImage);
    Begin(dialogue.alignment, dialogue.blocksScreen);
    _speakerName->SetText(CleanLine(dialogue.speakerName));
    SetOpacity(1);
    for (const std::string& line : dialogue.lines) co_await Read(line, 0);
    SetShown(_screenBlocker, false);
    SetOpacity(0);
}

Task<> Play(TutorialRun& run, StoryDialogue part)
{
    const StoryType side = part.sidedness == StoryType::None ? StoryType::Left : part.sidedness;
    auto* box = FindBox<TutorialStoryDialogue>(
        run, [&](const TutorialStoryDialogue* one) { return one->GetStoryType() == side; });
    return box ? box->Show(std::move(part)) : DoneTask();
}

// --- the full-screen picture

Task<> TutorialStoryOverlay::Show(std::string text, std::string image)
{
    const auto picture = co_await LoadToGroup<Sprite>(image, "tutorial");
    if (picture) _image->SetSprite(picture);
    _label->SetText("");
    co_await Fade(1, _fadeInDuration);
    co_await Read(text, 1);
    co_await Fade(0, _fadeOutDuration);
}

static Task<> Play(TutorialRun& run, StoryOverlay part)
{
    The<TooltipManager>().ClearTooltip();
    const auto story = co_await LoadToGroup<Template>("tutorial_story_overlay", "screen_overlays");
    if (!story || !run.Overlay()) co_return;
    const Ref<SceneObject> shown = Copy(*story->Root(), run.Overlay()->Host());
    if (auto* overlay = shown->Get<TutorialStoryOverlay>()) co_await overlay->Show(part.text, part.image);
    if (part.hideAfter && shown) Destroy(shown.Get());
}

static const PartKinds kinds{PartKind::Of<Dialogue>(StepPartTypes::Dialogue),
                             PartKind::Of<StoryDialogue>(StepPartTypes::StoryDialogue),
                             PartKind::Of<StoryOverlay>(StepPartTypes::StoryOverlay)};
} // namespace tutorial
