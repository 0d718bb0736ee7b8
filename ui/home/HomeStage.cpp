#include "ui/home/HomeStage.h"
#include "ZorvikCore/Words.h"
#include "battle/visuals/HeroBarracksView.h"
#include "engine/assets/Template.h"
#include "engine/draw/Ahead.h"
#include "engine/draw/Screen.h"
#include "engine/draw/SpriteDescription.h"
#include "engine/motion/Animator.h"
#include "engine/world/WorldShapes.h"
#include "toolkit/ui/Resources.h"

using namespace engine;

namespace home
{
REFLECT(HomeStage, Component, Field(_heroPlace), Field(_camera), Field(_wideView), Field(_wideLens))

static constexpr float phoneShape = 9 / 16.f; // the broadest for which the high view is meant

// Heroes are drawn as small as battles show them: from near by they need more pixels.
static Share<Sprite> Enlarged(const Share<Sprite>& sprite)
{
    constexpr float factor = 3.5f;
    const SpriteDescription& small = sprite->Description();
    auto large = std::make_shared<SpriteDescription>();
    large->size = small.size * factor;
    large->spill = {small.spill.left * factor, small.spill.top * factor, small.spill.right * factor,
                    small.spill.bottom * factor};
    large->layers.emplace_back().sprite = sprite;
    large->key = "enlarged " + sprite->Name();
    return std::make_shared<Sprite>(large->key, large);
}

Task<> HomeStage::DrawBeforehand(std::string assetName, std::string resourceGroup)
{
    const auto model = co_await LoadToGroup<Template>(ToLower(assetName), std::move(resourceGroup));
    std::vector<Task<>> drawings;
    if (model)
        for (const auto* picture : model->Root()->GetInChildren<WorldPicture>(Inactive::Include))
            if (picture->GetSprite()) drawings.push_back(DrawAhead(Enlarged(picture->GetSprite())));
    co_await WhenAll(std::move(drawings));
}

Task<> HomeStage::ShowHero(std::string assetName, std::string resourceGroup)
{
    const auto turn = _heroes.Next();
    co_await DrawBeforehand(assetName, resourceGroup);
    const auto model = co_await LoadToGroup<Template>(ToLower(assetName), std::move(resourceGroup));
    if (!turn.IsLatest() || !model || !_heroPlace) co_return;
    if (_hero) Destroy(_hero.Get());
    SceneObject* hero = Copy(*model->Root(), _heroPlace.Get());
    hero->SetLocalPosition({});
    for (auto* picture : hero->GetInChildren<WorldPicture>(Inactive::Include))
        if (picture->GetSprite()) picture->SetSprite(Enlarged(picture->GetSprite()));
    _hero = hero;
    hero->GetOrAdd<battle::HeroBarracksView>()->Init();
    PlayIdle();
}

void HomeStage::PlayIdle()
{
    if (!_hero) return;
    _hero.Get()->GetOrAdd<battle::HeroBarracksView>()->PlayBarracksIdle();
}

void HomeStage::Greet()
{
    auto* animator = _hero ? _hero.Get()->Get<Animator>() : nullptr;
    if (animator) animator->CrossFade("barracks_fidget", 0.1f);
}

void HomeStage::FitToScreen()
{
    Camera* camera = _camera.Get();
    if (!camera || !_wideView) return;
    SceneObject& eye = *camera->Host();
    if (!_highView) _highView = {eye.LocalPosition(), eye.LocalRotation(), camera->GetLens()};
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    const SceneObject& wide = *_wideView.Get();
    View view = screen.x > screen.y ? View{wide.LocalPosition(), wide.LocalRotation(), _wideLens} : *_highView;
    if (const float breadth = screen.x / screen.y / phoneShape; screen.x <= screen.y && breadth > 1)
        view.lens.fieldOfView = // as high as on a phone, and with more beside it
            ToDegrees(2 * std::atan(std::tan(ToRadians(view.lens.fieldOfView) / 2) * breadth));
    eye.SetLocalPosition(view.position);
    eye.SetLocalRotation(view.rotation);
    camera->SetLens(view.lens);
}
} // namespace home
