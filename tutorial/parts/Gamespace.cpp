#include "tutorial/parts/Gamespace.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/visuals/CombatFloatyService.h"
#include "battle/visuals/VfxService.h"
#include "engine/assets/Template.h"
#include "engine/ui/Image.h"
#include "toolkit/ui/Resources.h"

using namespace engine;

namespace tutorial
{
struct SetText : SetGamespace
{
    RECORD(SetText)
    float fontSize = 25;
    std::string text; // shown as it is, not a key
};

struct SetImage : SetGamespace
{
    RECORD(SetImage)
    std::string uniqueId, spriteAddressable;
    float rotation = 0; // degrees
    Vec3 scale{1, 1, 1};
};

struct SetGamespaceUI : StepPart // has no effect
{
    RECORD(SetGamespaceUI)
};

REFLECT(SetGamespace, DisposableStepPart, Field(hasPositionProxy), Field(lifetime))
REFLECT(SetImageCustom, SetGamespace, Field(addressable), Field(scale), Field(rotation))
REFLECT(SetText, SetGamespace, Field(fontSize), Field(text))
REFLECT(SetImage, SetGamespace, Field(uniqueId), Field(spriteAddressable), Field(rotation), Field(scale))
REFLECT(SetGamespaceUI, StepPart)

static Task<> Play(TutorialRun& run, SetText part)
{
    const Vec3 place = co_await GetWorldPosition(run, part.hasPositionProxy);
    auto* floaties = ServicesManager::Get<battle::CombatFloatyService>();
    if (!floaties) co_return;
    const std::uint32_t id =
        floaties->Request(battle::FloatyStyle::NormalStatic, part.text, Follow(part.hasPositionProxy, place),
                          {.size = part.fontSize, .lifetime = part.lifetime});
    run.Show(MakeEffect([id] {
                 if (auto* still = ServicesManager::Get<battle::CombatFloatyService>()) still->Dispose(id);
             }),
             part);
    co_await NextFrame();
}

static Task<Ref<SceneObject>> MakeImage(TutorialRun& run, SetImageCustom part)
{
    const auto image = co_await LoadToGroup<Template>(part.addressable, "tutorial");
    co_await GetWorldPosition(run, part.hasPositionProxy);
    SceneObject* shown = image && run.Overlay() ? run.Overlay()->Add(*image) : nullptr;
    if (!shown)
    {
        Logger::Error("An image of a tutorial is missing", Owner::Default, {{"addressable", part.addressable}});
        co_return nullptr;
    }
    shown->SetLocalRotation(Quat::FromEulerDegrees({0, 0, part.rotation}));
    shown->SetLocalScale(part.scale);
    PlaceFollower::Follow(*shown, part.hasPositionProxy);
    co_return shown;
}

Task<Effect> ShowImage(TutorialRun& run, SetImageCustom part)
{
    co_return ShownUntilThen(co_await MakeImage(run, std::move(part)));
}

static Task<> Play(TutorialRun& run, SetImageCustom part)
{
    run.Show(co_await ShowImage(run, part), part);
    co_await NextFrame();
}

static Task<> Play(TutorialRun& run, SetImage part)
{
    SetImageCustom custom;
    custom.addressable = "tutorials-gamespace_image";
    custom.hasPositionProxy = part.hasPositionProxy;
    custom.scale = part.scale;
    custom.rotation = part.rotation;
    const auto sprite = co_await LoadToGroup<Sprite>(part.spriteAddressable, "tutorial");
    const Ref<SceneObject> image = co_await MakeImage(run, custom);
    if (Image* picture = image ? image->Get<Image>() : nullptr) picture->SetSprite(sprite);
    run.Show(ShownUntilThen(image), part);
    co_await NextFrame();
}

static Task<> Play(TutorialRun&, SetGamespaceUI)
{
    return DoneTask();
}

static const PartKinds kinds{PartKind::Of<SetText>(StepPartTypes::SetGamespaceText),
                             PartKind::Of<SetImage>(StepPartTypes::SetGamespaceImage),
                             PartKind::Of<SetImageCustom>(StepPartTypes::SetGamespaceImageCustom),
                             PartKind::Of<SetGamespaceUI>(StepPartTypes::SetGamespaceUI)};
} // namespace tutorial
