// Small scenes of their own: a question that leads somewhere, a look away from a hero, an enemy who is presented.
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/GameController.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/GameplayCameraService.h"
#include "services/above/IShopDialogs.h"
#include "toolkit/screens/ScreenDirector.h"
#include "tutorial/parts/Flow.h"
#include "tutorial/parts/Steering.h"
#include "tutorial/parts/Tags.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/NavigationController.h"
#include "widgets/RewardDialogs.h"

namespace tutorial
{
struct BranchingShowMe : StepPart
{
    RECORD(BranchingShowMe)
    std::string title, description;
    std::string button1Text, button2Text;      // no, and yes
    std::string button1ShowMe, button2ShowMe;  // where they lead; without it he stays
    bool nav1Direct = true, nav2Direct = true; // also keys of SO_GoToLocationData
    std::string shopOfferId;                   // is claimed first
    std::string button1ExternalTutorial, button2ExternalTutorial;
    std::optional<StoryDialogue> preStoryDialogue, postStoryDialogue;
};

struct EnsureDefocusHero : StepPart
{
    RECORD(EnsureDefocusHero)
};

struct SummonSequence : StepPart
{
    RECORD(SummonSequence)
    std::string enemyId, tomeId;
    float tomeTapDelay = 0, timelineInitialTime = 0; // seconds
};

REFLECT(BranchingShowMe, StepPart, Field(title), Field(description), Field(button1Text), Field(button2Text),
        Field(button1ShowMe), Field(button2ShowMe), Field(nav1Direct), Field(nav2Direct), Field(shopOfferId),
        Field(button1ExternalTutorial), Field(button2ExternalTutorial), Field(preStoryDialogue),
        Field(postStoryDialogue))
REFLECT(EnsureDefocusHero, StepPart)
REFLECT(SummonSequence, StepPart, Field(enemyId), Field(tomeId), Field(tomeTapDelay), Field(timelineInitialTime))

// --- a question

static bool IsShowingRewards()
{
    const auto* director = ServicesManager::Get<ScreenDirector>();
    return director && dynamic_cast<const RewardsDialog*>(director->GetCurrentDialog());
}

static Task<> ClaimOffer(TutorialRun& run, std::string offerId)
{
    auto* shop = ServicesManager::Get<IShopDialogs>();
    if (!shop) co_return;
    const Task<bool> bought = shop->ShowOfferDetail(offerId);
    co_await AwaitLoadFinish();
    MacroTaggedButton claim;
    claim.tag = Tag::ShopOfferDetail_Claim;
    claim.tagFocus.emplace();
    claim.image.emplace();
    co_await run.PlayWithin(claim);
    if (!co_await bought) co_return;
    while (IsShowingRewards()) co_await NextFrame();
}

static Task<> Lead(std::string way, bool isDirect)
{
    if (way.empty()) return DoneTask();
    if (isDirect) return NavigationController::DirectNavigationCheck(std::move(way));
    return NavigationController::RunNavigationTask(NavigationInstruction::From(way, true));
}

static Task<> Play(TutorialRun& run, BranchingShowMe part)
{
    using Answer = ConfirmationDialog::RequestState;
    co_await run.PlayWithin(part.preStoryDialogue);
    if (!part.shopOfferId.empty()) co_await ClaimOffer(run, part.shopOfferId);
    co_await run.PlayWithin(part.postStoryDialogue);
    const Answer answer = co_await ConfirmationDialog::Ask({.titleText = part.title,
                                                            .bodyText = part.description,
                                                            .cancelButtonText = part.button1Text,
                                                            .confirmButtonText = part.button2Text,
                                                            .cancelOnDividerClick = false});
    const bool isYes = answer == Answer::Confirm;
    co_await AwaitLoadFinish();
    co_await Lead(isYes ? part.button2ShowMe : part.button1ShowMe, isYes ? part.nav2Direct : part.nav1Direct);
    PlayExternalTutorial next;
    next.externalTutorialAddressable = isYes ? part.button2ExternalTutorial : part.button1ExternalTutorial;
    if (!next.externalTutorialAddressable.empty()) co_await run.PlayWithin(next);
}

// --- nobody is selected

static bool IsCameraMoving()
{
    const auto* cameras = ServicesManager::Get<battle::GameplayCameraService>();
    return cameras && cameras->IsMoving();
}

static Task<> Play(TutorialRun& run, EnsureDefocusHero)
{
    while (IsCameraMoving()) co_await NextFrame();
    const auto* picking = ServicesManager::Get<battle::EntityPickingService>();
    if (!picking || !picking->GetSelected()) co_return;
    co_await run.PlayWithin(SimulateNeutralClick());
    co_await NextFrame(); // the camera sets out
    while (IsCameraMoving()) co_await NextFrame();
}

// --- an enemy, as if he were summoned

// The screen that presents him isn't there yet.
static Task<> Play(TutorialRun& run, SummonSequence part)
{
    Logger::Warning("There is no screen to present an enemy", Owner::Default,
                    {{"tutorial", run.Name()}, {"enemyId", part.enemyId}});
    return DoneTask();
}

static const PartKinds kinds{PartKind::Of<BranchingShowMe>(StepPartTypes::BranchingShowMe),
                             PartKind::Of<EnsureDefocusHero>(StepPartTypes::EnsureDefocusHero),
                             PartKind::Of<SummonSequence>(StepPartTypes::SummonSequence)};
} // namespace tutorial
