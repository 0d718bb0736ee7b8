// Parts for the usual start and end of a tutorial battle.
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameEvents.h"
#include "battle/game/GameController.h"
#include "battle/visuals/SimViewService.h"
#include "tutorial/TutorialService.h"
#include "tutorial/parts/Contingencies.h"
#include "tutorial/parts/Flow.h"
#include "tutorial/parts/Steering.h"
#include "tutorial/parts/Tags.h"

using TutorialEvents::VictoryButtons;

namespace tutorial
{
struct MacroLevelInitialized : StepPart
{
    RECORD(MacroLevelInitialized)
    std::vector<std::string> initContingencies;
    std::vector<TagPair> initInvisibileTags;
    std::optional<RestrictDeployment> restrictDeployment;
    bool startWithBlocker = false;
};

struct MacroEndOfGameVictory : StepPart
{
    RECORD(MacroEndOfGameVictory)
    bool home = false, mainMenu = false, nextLevel = false, retry = false, map = false; // buttons to allow
    std::optional<Dialogue> dialogue;
    std::optional<StoryDialogue> storyDialogue;
    std::vector<StoryDialogue> additionalStoryDialogue;
    std::optional<DialogBubble> dialogBubble;
    std::optional<Bubble> bubble;
    std::optional<Flag> flag;
    Vec2 customImageWorldOffset{0.2f, 0.2f}; // offset of the hand
    bool forceAction = false;                // the player must press the button
    bool forceSuggestion = false;            // a hand points at the button
    bool allowLoss = true;
    float delayAfterGameEnd = 0, delayBeforeVictoryDialog = 0; // seconds
    float dialogueOrDialogBubbleDarken = 0.5f;
    std::string tryFirstClearFlowCondition;
    std::optional<MacroTaggedButton> firstClearMacro; // played if the first win brings a hero
    std::optional<Dialogue> firstClearSummonDialogue;
    std::optional<StoryDialogue> firstClearSummonStoryDialogue;
    float delayAfterSummonedHeroShown = 0;
};

REFLECT(MacroLevelInitialized, StepPart, Field(initContingencies), Field(initInvisibileTags), Field(restrictDeployment),
        Field(startWithBlocker))
REFLECT(MacroEndOfGameVictory, StepPart, Field(home), Field(mainMenu), Field(nextLevel), Field(retry), Field(map),
        Field(dialogue), Field(storyDialogue), Field(additionalStoryDialogue), Field(dialogBubble), Field(bubble),
        Field(flag), Field(customImageWorldOffset), Field(forceAction), Field(forceSuggestion), Field(allowLoss),
        Field(delayAfterGameEnd), Field(delayBeforeVictoryDialog), Field(dialogueOrDialogBubbleDarken),
        Field(tryFirstClearFlowCondition), Field(firstClearMacro), Field(firstClearSummonDialogue),
        Field(firstClearSummonStoryDialogue), Field(delayAfterSummonedHeroShown))

// --- the start

static Task<> ShowBattleInterface(TutorialRun& run, bool isVisible)
{
    return run.PlayWithin(SetScreenDirectorCameraVisibility{{}, isVisible});
}

static Task<> Play(TutorialRun& run, MacroLevelInitialized part)
{
    co_await ShowBattleInterface(run, false);
    if (part.startWithBlocker && run.Overlay()) run.Overlay()->Block(true);
    BasicWaitEvent started;
    started.type = TutorialEvents::BasicWaitEventType::SimulationInitialized;
    co_await run.PlayWithin(started);
    OnScreenOrDialogEvent screen;
    screen.screenOrDialogAddress = "ui-screen-level";
    co_await run.PlayWithin(screen);
    co_await run.PlayWithin(WaitForTagExistence{{}, Tag::Level_Sidebar, {}});
    SetContingency hints;
    for (const std::string& address : part.initContingencies) hints.pairs.push_back({address, true});
    if (!hints.pairs.empty()) co_await run.PlayWithin(hints);
    if (!part.initInvisibileTags.empty()) co_await run.PlayWithin(TagVisibility{{}, part.initInvisibileTags});
    co_await run.PlayWithin(part.restrictDeployment);
    co_await ShowBattleInterface(run, true);
}

// --- the end

namespace
{
// Holds back the victory's buttons until the tutorial releases them, at the latest when it ends.
class VictoryHold : public Object
{
  public:
    VictoryHold() { TutorialEvents::VictoryDialogInitialized::RegisterListener<&VictoryHold::OnInitialized>(this); }
    ~VictoryHold() override { Release(); }

    Task<> IsThere() const { return _isThere.Get(); }
    void Release()
    {
        const Delegate<void()> release = std::exchange(_release, {});
        if (release) release();
    }

  private:
    void OnInitialized(const Delegate<void()>& release)
    {
        _release = release;
        _isThere.Set();
    }

    Delegate<void()> _release;
    Completion<> _isThere;
};

struct VictoryButton
{
    bool MacroEndOfGameVictory::* isAllowed;
    VictoryButtons button;
    Tag tag; // a hand points at the first that is allowed
};
} // namespace

static const VictoryButton victoryButtons[] = {
    {&MacroEndOfGameVictory::home, VictoryButtons::Home, Tag::Victory_Home},
    {&MacroEndOfGameVictory::retry, VictoryButtons::Restart, Tag::Victory_Retry},
    {&MacroEndOfGameVictory::map, VictoryButtons::Map, Tag::Victory_Map},
    {&MacroEndOfGameVictory::nextLevel, VictoryButtons::NextLevel, Tag::Victory_Next},
    {&MacroEndOfGameVictory::mainMenu, VictoryButtons::MainMenu, Tag::None}};

static Tag FindTarget(const MacroEndOfGameVictory& part)
{
    for (const VictoryButton& one : victoryButtons)
        if (part.*one.isAllowed) return one.tag;
    return Tag::None;
}

static RestrictVictoryButtons ForbidOthers(const MacroEndOfGameVictory& part)
{
    int forbidden = 0;
    for (const VictoryButton& one : victoryButtons)
        if (!(part.*one.isAllowed)) forbidden |= static_cast<int>(one.button);
    return {{}, static_cast<VictoryButtons>(forbidden), true};
}

static VictoryButtons ReturnFromPreview(const MacroEndOfGameVictory& part)
{
    using enum VictoryButtons;
    return part.map ? Map : part.retry ? Restart : part.mainMenu ? MainMenu : part.nextLevel ? NextLevel : Home;
}

// Waits for the end of the battle, and returns whether the player has won it.
static Task<bool> AwaitEnd(TutorialRun& run)
{
    const auto* game = ServicesManager::Get<battle::GameController>();
    if (const sim::BattleLog* known = game ? game->GetEndLog() : nullptr) co_return HasWon(*known);
    bool isWon = false;
    co_await Hear<battle::GameEvents::OnBattleEnd>(run, [&isWon](const auto*, const sim::BattleLog& log) {
        isWon = HasWon(log);
        return true;
    });
    co_return isWon;
}

static Task<> WaitForSlowMotion()
{
    const auto isSlow = [] {
        const auto* battle = ServicesManager::Get<battle::SimViewService>();
        return battle && battle->GetGameSimView().GetSimState() == sim::SimControllerState::Running &&
               battle->GetGameSimView().GetCurSimTickMode() == sim::TickModePreferences::SlowMo;
    };
    do co_await NextFrame();
    while (isSlow());
}

static Task<> Talk(TutorialRun& run, MacroEndOfGameVictory part)
{
    const bool talks =
        part.dialogue || part.storyDialogue || part.dialogBubble || !part.additionalStoryDialogue.empty();
    if (!talks) co_return;
    if (run.Overlay()) run.Overlay()->SetTint({0, 0, 0, part.dialogueOrDialogBubbleDarken});
    co_await run.PlayWithin(part.dialogue);
    co_await run.PlayWithin(part.storyDialogue);
    for (const StoryDialogue& further : part.additionalStoryDialogue) co_await run.PlayWithin(further);
    co_await run.PlayWithin(part.dialogBubble);
    if (run.Overlay()) run.Overlay()->SetTint({0, 0, 0, 0});
}

// Returns whether the player has won a hero. If so, the player continues from the hero's screen, and the victory's
// buttons don't come back.
static Task<bool> PresentHero(TutorialRun& run, MacroEndOfGameVictory part, Task<> buttonsAreThere)
{
    if (!part.firstClearMacro || !The<ConditionsChecker>().HasMetAllConditions(part.tryFirstClearFlowCondition, true))
        co_return false;
    TutorialEvents::SetHeroPreviewReturn::Fire(ReturnFromPreview(part));
    const bool talks = part.firstClearSummonDialogue || part.firstClearSummonStoryDialogue;
    if (talks && run.Overlay()) run.Overlay()->Block(true); // the hero stays until the dialogue has ended
    const Task<> shown = Hear<TutorialEvents::SummonedHeroShown>(run, [] { return true; });
    while (shown.IsRunning() && buttonsAreThere.IsRunning())
    {
        run.Miss("SummonedHeroShown");
        co_await NextFrame();
    }
    run.ForgetMissing();
    const bool hasWonOne = shown.IsDone();
    if (hasWonOne)
    {
        co_await Delay(part.delayAfterSummonedHeroShown);
        co_await run.PlayWithin(part.firstClearSummonDialogue);
        co_await run.PlayWithin(part.firstClearSummonStoryDialogue);
    }
    if (talks && run.Overlay()) run.Overlay()->Block(false);
    if (hasWonOne) co_await run.PlayWithin(part.firstClearMacro);
    co_return hasWonOne;
}

static Task<> LeadOn(TutorialRun& run, MacroEndOfGameVictory part, Tag target, Ref<VictoryHold> hold)
{
    SetImageCustom hand;
    hand.rotation = 30;
    hand.hasPositionProxy.tag = target;
    hand.hasPositionProxy.worldPointOffset = {part.customImageWorldOffset.x, part.customImageWorldOffset.y, 0};
    const Effect image = co_await ShowImage(run, hand);
    const Effect bubble = part.bubble ? co_await ShowBubble(run, *part.bubble) : nullptr;
    AwaitTaggedButtonPress press;
    press.tag = target;
    if (part.forceAction)
        co_await run.PlayWithin(TagFocus{{}, target, {}});
    else
        press.alternativeTags = {Tag::Victory_Next, Tag::Victory_Home, Tag::Victory_Retry, Tag::Victory_RetryAuto,
                                 Tag::Victory_Map};
    if (hold) hold->Release();
    co_await run.PlayWithin(press);
}

static Task<> Play(TutorialRun& run, MacroEndOfGameVictory part)
{
    const auto hold = Make<VictoryHold>();
    if (part.forceAction) co_await run.PlayWithin(ForbidOthers(part));
    co_await run.PlayWithin(RestrictGameEnd{{}, false, part.allowLoss});
    if (!co_await AwaitEnd(run))
    {
        The<TutorialService>().EndByForce(run);
        throw FlowCancelled{};
    }
    co_await run.PlayWithin(part.flag);
    co_await WaitForSlowMotion();
    co_await Delay(part.delayAfterGameEnd);
    co_await Talk(run, part);
    co_await Delay(part.delayBeforeVictoryDialog);
    co_await run.PlayWithin(RestrictGameEnd{{}, true, part.allowLoss});
    if (co_await PresentHero(run, part, hold->IsThere())) co_return;
    const Tag target = FindTarget(part);
    co_await hold->IsThere();
    if (target == Tag::None || (!part.forceAction && !part.forceSuggestion)) co_return;
    co_await LeadOn(run, part, target, hold.get());
}

static const PartKinds kinds{PartKind::Of<MacroLevelInitialized>(StepPartTypes::MacroLevelInitialized),
                             PartKind::Of<MacroEndOfGameVictory>(StepPartTypes::MacroEndOfGameVictory)};
} // namespace tutorial
