#include "battle/visuals/GamespaceUI.h"
#include "battle/visuals/GameplayCameraService.h"
#include "engine/world/Camera.h"
#include "engine/world/World.h"
#include "toolkit/screens/ScreenDirector.h"
#include <algorithm>

namespace battle
{
REFLECT(GamespaceUI, engine::Component, Field(_defaultPriority), Field(_lowPriority), Field(_highPriority))

void GamespaceUI::Init()
{
    GameEvents::OnBattleCleanup::RegisterListener<&GamespaceUI::HandleCleanup>(this);
    GamespaceUIEvents::Create::RegisterListener<&GamespaceUI::Register>(this);
    GamespaceUIEvents::Destroy::RegisterListener<&GamespaceUI::Unregister>(this);
    engine::CamerasMovedEvent::RegisterListener<&GamespaceUI::PlaceAll>(this);
    _screenParent = Host()->Parent();
    The<ScreenDirector>().AddToSafeSpaceAgnostic(Host());
    Host()->SetSiblingIndex(0);
    Host()->SetAnchoredPosition({});
}

void GamespaceUI::Deinitialize()
{
    if (!_screenParent) return;
    Host()->SetParent(_screenParent.Get());
    Host()->SetSiblingIndex(0);
}

engine::SceneObject* GamespaceUI::GetAttachmentTransform(GamespaceUIEvents::RenderPriority priority) const
{
    using enum GamespaceUIEvents::RenderPriority;
    const auto& wanted = priority == High ? _highPriority : priority == Low ? _lowPriority : _defaultPriority;
    return wanted ? wanted.Get() : Host();
}

// Ids are case-insensitive.
static bool AreEqual(std::string_view a, std::string_view b)
{
    return std::ranges::equal(a, b,
                              [](unsigned char x, unsigned char y) { return std::tolower(x) == std::tolower(y); });
}

void GamespaceUI::Register(const GamespaceUIEvents::Element& request)
{
    const auto isKnown = [&request](const Element& element) { return AreEqual(element.id, request.id); };
    if (!request.sceneObject || !request.target.IsValid() || std::ranges::any_of(_elements, isKnown)) return;
    engine::SceneObject& object = *request.sceneObject;
    object.SetParent(GetAttachmentTransform(request.renderPriority), engine::Keep::LocalPlace);
    const Vec3 scale = request.scale.value_or(Vec3{});
    object.SetLocalScale(LengthSquared(scale) < 1e-10f ? Vec3{1, 1, 1} : scale);
    object.SetName(request.id);
    _elements.push_back({request.id, &object, request.target, request.prepooled});
    Place(_elements.back());
}

void GamespaceUI::Unregister(const std::string& id)
{
    const auto found = std::ranges::find_if(_elements, [&id](const Element& e) { return AreEqual(e.id, id); });
    if (found == _elements.end()) return;
    if (!found->prepooled) engine::Destroy(found->object.Get());
    _elements.erase(found);
}

void GamespaceUI::PlaceAll()
{
    for (const Element& element : _elements) Place(element);
}

void GamespaceUI::Place(const Element& element)
{
    engine::SceneObject* object = element.object.Get();
    if (!object || !object->ActiveSelf()) return;
    const Vec2 place = WorldToCanvasPoint(element.target.GetPosition());
    if (LengthSquared(place - object->GetAnchoring().anchoredPosition) > 0.01f) object->SetAnchoredPosition(place);
}

Vec2 GamespaceUI::WorldToCanvasPoint(Vec3 world)
{
    const auto& cameras = The<GameplayCameraService>();
    const engine::Camera* camera = cameras.LevelMainCamera();
    if (!camera) return {-1e7f, -1e6f};
    const Vec3 share = camera->ToViewport(world);
    const Vec2 canvas = cameras.CanvasResolution();
    return {canvas.x * (share.x - 0.5f), canvas.y * (share.y - 0.5f)};
}
} // namespace battle
