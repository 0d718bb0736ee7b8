#include "widgets/GrantedRewards.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/assets/Template.h"
#include "engine/ui/Rectangles.h"
#include "services/account/AccountService.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Resources.h"
#include "widgets/FloatyText.h"
#include "widgets/RewardDialogs.h"
#include "widgets/TooltipManager.h"
#include <algorithm>

using namespace engine;

static constexpr std::size_t mostThatFloat = 3;
static constexpr const char* floatAddress = "floaty-rewards";

Task<> GrantedRewards::Show(std::vector<LootReward> rewards, Ref<SceneObject> from)
{
    if (rewards.empty()) return DoneTask();
    if (rewards.size() > mostThatFloat) return RewardsDialog::Ask(std::move(rewards));
    return Float(std::move(rewards), std::move(from));
}

Task<> GrantedRewards::Float(std::vector<LootReward> rewards, Ref<SceneObject> from, bool showAmount)
{
    const auto made = co_await LoadToGroup<Template>(floatAddress, "ui_menus");
    auto& director = The<ScreenDirector>();
    if (!made || !director.GetCanvas()) co_return;
    static Ref<SceneObject> latest; // replaced by the next rewards
    if (latest) Destroy(latest.Get());
    SceneObject* object = Copy(*made->Root(), director.GetCanvas()->Host());
    latest = object;
    director.AddToOverlay(object);
    The<TooltipManager>().KeepOnTop();
    if (from) object->SetPosition(from->Position());
    KeepInParent(*object, 20);
    auto* text = object->Get<FloatyTextItemMulti>();
    if (!text)
    {
        Destroy(object);
        co_return;
    }
    text->Init(rewards, showAmount, false);
    const auto gone = std::make_shared<Completion<>>();
    text->Show(true, [gone] { gone->Set(); });
    const Ref<SceneObject> living = object;
    const Ref<ScreenDirector> screens = &director;
    const auto* before = director.GetCurrentDialog();
    const auto end = WhenAny(gone->Get(), Delay(text->GetFadeDuration() + 1)); // in case the fade dies with its object
    while (screens && end.IsRunning())
    {
        const auto* dialog = screens->GetCurrentDialog();
        const auto* screen = screens->GetCurrentScreen();
        if (living && dialog && dialog != before && screen) // lets a new dialog cover these rewards
            living->SetParent(screen->Host(), Keep::WorldPlace);
        co_await WhenAny(end, screens->Changed());
    }
    if (living) Destroy(living.Get());
}

Task<> GrantedRewards::RevealHero(std::vector<LootReward> rewards)
{
    const auto hero = std::find_if(rewards.rbegin(), rewards.rend(),
                                   [](const LootReward& reward) { return reward.Type == LootReward::LootType::Hero; });
    return hero != rewards.rend() ? The<AccountService>().ShowHeroRewardPreview(*hero, true).ended : DoneTask();
}
