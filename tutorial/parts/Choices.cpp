// Small scenes: a question whose answers lead somewhere, deselecting a hero, presenting an enemy.
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/store_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/hud/SelectedEntityGameplayHud.h"
#include "battle/visuals/EnemyGameplayView.h"
#include "battle/visuals/EntityPickingService.h"
#include "battle/visuals/Figure.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/GameplayEntityViewFactory.h"
#include "battle/visuals/HeroBarracksView.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "services/above/IShopDialogs.h"
#include "services/store/StoreService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Animations.h"
#include "tutorial/TutorialService.h"
#include "tutorial/parts/Flow.h"
#include "tutorial/parts/Steering.h"
#include "tutorial/parts/Tags.h"
#include "ui/collectibles/SummonResultsScreenController.h"
#include "ui/collectibles/SummonResultsView.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/NavigationController.h"

namespace tutorial
{
struct BranchingShowMe : StepPart
{
    RECORD(BranchingShowMe)
    std::string title, description;
    std::string button1Text, button2Text;      // no, and yes
    std::string button1ShowMe, button2ShowMe;  // where the answers lead; without one, the player stays
    bool nav1Direct = true, nav2Direct = true; // whether these may also be levels and campaigns
    std::string shopOfferId;                   // claimed before the question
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

// Has the player claim an offer. If it can't be claimed, it is skipped: usually the player already has it.
static Task<> ClaimOffer(TutorialRun& run, std::string offerId)
{
    auto* shop = ServicesManager::Get<IShopDialogs>();
    const auto* row = The<AbGameDataService>().GetItem<SO_StoreOfferData>(offerId);
    if (!shop || The<StoreService>().GetOfferState(row) != StoreOfferState::Purchasable) co_return;
    const OfferDetail offer = shop->ShowOfferDetail(offerId);
    co_await AwaitLoadFinish();
    MacroTaggedButton claim;
    claim.tag = Tag::ShopOfferDetail_Claim;
    claim.tagFocus.emplace();
    claim.image.emplace();
    co_await run.PlayWithin(claim);
    const Effect aside = StandAside(); // hides the overlays for the dialog that shows the purchase
    co_await offer.bought;
}

static Task<bool> Ask(TutorialRun&, BranchingShowMe part)
{
    const Effect aside = StandAside();
    const auto answer = co_await ConfirmationDialog::Ask({.titleText = part.title,
                                                          .bodyText = part.description,
                                                          .cancelButtonText = part.button1Text,
                                                          .confirmButtonText = part.button2Text,
                                                          .cancelOnDividerClick = false});
    co_return answer == ConfirmationDialog::RequestState::Confirm;
}

static Task<> Lead(std::string way, bool isDirect)
{
    if (way.empty()) return DoneTask();
    if (isDirect) return NavigationController::DirectNavigationCheck(std::move(way));
    return NavigationController::RunNavigationTask(NavigationInstruction::From(way, true));
}

static Task<> Play(TutorialRun& run, BranchingShowMe part)
{
    co_await run.PlayWithin(part.preStoryDialogue);
    if (!part.shopOfferId.empty()) co_await ClaimOffer(run, part.shopOfferId);
    co_await run.PlayWithin(part.postStoryDialogue);
    const bool isYes = co_await Ask(run, part);
    co_await AwaitLoadFinish();
    co_await Lead(isYes ? part.button2ShowMe : part.button1ShowMe, isYes ? part.nav2Direct : part.nav1Direct);
    PlayExternalTutorial next;
    next.externalTutorialAddressable = isYes ? part.button2ExternalTutorial : part.button1ExternalTutorial;
    if (!next.externalTutorialAddressable.empty()) co_await run.PlayWithin(next);
}

// --- deselecting a hero

// Ignores a camera that shows an ability while a tutorial pauses the battle: it stays there until the battle goes on.
static bool IsCameraMoving()
{
    const auto* cameras = ServicesManager::Get<battle::GameplayCameraService>();
    const bool stays = cameras && cameras->InActionCamState() && The<TutorialService>().PausesBattle();
    return cameras && cameras->IsMoving() && !stays;
}

static Task<> Play(TutorialRun& run, EnsureDefocusHero)
{
    while (IsCameraMoving()) co_await NextFrame();
    const auto* picking = ServicesManager::Get<battle::EntityPickingService>();
    if (!picking || !picking->GetSelected()) co_return;
    co_await run.PlayWithin(SimulateNeutralClick());
    co_await NextFrame(); // the camera starts moving
    while (IsCameraMoving()) co_await NextFrame();
}

// --- presenting an enemy, as if it were summoned

// Hides the player's heroes as long as the effect lasts.
static Effect HideHeroes()
{
    std::vector<Ref<engine::SceneObject>> hidden;
    const auto* view = ServicesManager::Get<battle::SimViewService>();
    if (const auto* player = view ? view->GetLocalPlayerView() : nullptr)
        for (const auto* hero : player->GetViewList())
            if (hero->Host()->ActiveSelf()) hidden.emplace_back(hero->Host());
    for (const auto& hero : hidden) hero->SetActive(false);
    return MakeEffect([hidden] {
        for (const auto& hero : hidden)
            if (hero) hero->SetActive(true);
    });
}

static Task<> ShowEnemy(Ref<collectibles::SummonResultsScreenController> screen, Ref<battle::EnemyGameplayView> enemy,
                        SummonSequence part)
{
    const Ref<collectibles::SummonResultsView> stage = screen->View();
    if (!stage) co_return;
    stage->SetDirectorTime(part.timelineInitialTime);
    HasPositionProxy middle;
    middle.tile = Int2{2, 5};
    if (const auto place = middle.GetPosition()) stage->GetWorldHierarchy()->SetPosition(*place);
    co_await Delay(part.tomeTapDelay);
    const auto* figure = stage ? stage->GetBarracksView() : nullptr;
    const auto configs = figure ? figure->Host()->GetInChildren<battle::EnemyViewDataConfig>(engine::Inactive::Include)
                                : std::vector<battle::EnemyViewDataConfig*>();
    if (configs.empty()) co_return;
    const Ref<engine::SceneObject> unit = configs.front()->Host();
    const Ref<engine::Animator> animator = configs.front()->_animator;
    while (unit && !unit->Active()) co_await NextFrame(); // until the book is open
    if (animator) animator->SetFlag("blocked", true);
    co_await PlayAndWaitForAnimation(animator, "deploy");
    if (!screen) co_return;
    for (auto* panel :
         screen->Host()->GetInChildren<battle::SelectedEnemyGameplayHudContent>(engine::Inactive::Include))
    {
        if (!enemy) break; // this battle doesn't know the enemy
        panel->ForceSetData(*enemy.Get());
        panel->Host()->SetActive(true);
    }
    co_await PlayAndWaitForAnimation(animator, "stall");
}

static Task<> Play(TutorialRun& run, SummonSequence part)
{
    constexpr const char* address = "ui-screen-unit_summon_results";
    const auto* row = Row<SO_EnemyData>(part.enemyId);
    auto* factory = ServicesManager::Get<battle::GameplayEntityViewFactory>();
    auto& director = The<ScreenDirector>();
    if (!row || !factory) co_return;
    if (run.Overlay()) run.Overlay()->Block(true);
    co_await collectibles::SummonResultsScreenController::ShowForUnit(part.tomeId, {.EnemyData = row});
    frames::EnemySpawnInitDataT spawned;
    spawned.UnitId = part.enemyId;
    spawned.SpawnLevel = 100;
    const Ref<battle::EnemyGameplayView> enemy = factory->CreateEnemyView(spawned, *row);
    const Effect hidden = HideHeroes();
    if (run.Overlay()) run.Overlay()->Block(false); // so that the player can open the book
    if (auto* screen = dynamic_cast<collectibles::SummonResultsScreenController*>(director.GetCurrentScreen()))
        co_await ShowEnemy(screen, enemy, part);
    while (director.IsScreenOrDialogInStack(address)) co_await director.Changed();
    if (enemy) factory->ReturnView(*enemy.Get());
}

static const PartKinds kinds{PartKind::Of<BranchingShowMe>(StepPartTypes::BranchingShowMe),
                             PartKind::Of<EnsureDefocusHero>(StepPartTypes::EnsureDefocusHero),
                             PartKind::Of<SummonSequence>(StepPartTypes::SummonSequence)};
} // namespace tutorial
