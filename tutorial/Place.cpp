#include "tutorial/Place.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/game/GameController.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/HeroGameplayView.h"
#include "battle/visuals/SimViewService.h"
#include "battle/visuals/VfxService.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Rectangles.h"
#include "engine/world/Camera.h"
#include "toolkit/screens/ScreenDirector.h"
#include "tutorial/TutorialRun.h"

using namespace engine;

namespace tutorial
{
REFLECT_ENUM(PlaceStyle, Tile, HeroId, Tag, Viewport)
REFLECT(HasPositionProxy, void, Field(style), Field(tile), Field(heroId), Field(viewportPoint), Field(tag),
        Field(tagAdditional), Field(worldPointOffset))

PlaceStyle HasPositionProxy::Style() const
{
    if (style) return *style;
    if (tag != Tag::None) return PlaceStyle::Tag;
    if (!heroId.empty()) return PlaceStyle::HeroId;
    return viewportPoint ? PlaceStyle::Viewport : PlaceStyle::Tile;
}

void HasPositionProxy::ReplaceTag(Tag newTag, const std::string& key)
{
    if (Style() != PlaceStyle::Tag) return;
    tag = newTag;
    if (!key.empty()) tagAdditional = key;
}

REFLECT(PlaceFollower, Component)

static const Camera* BattleCamera()
{
    const auto* cameras = ServicesManager::Get<battle::GameplayCameraService>();
    return cameras ? cameras->LevelMainCamera() : nullptr;
}

static const Canvas* Interface()
{
    return The<ScreenDirector>().GetCanvas();
}

static std::optional<Vec3> FromScreen(Vec2 pixels)
{
    if (const Camera* camera = BattleCamera())
    {
        const Ray ray = camera->RayThrough(pixels);
        const auto distance = Plane().Hit(ray);
        return distance ? std::optional(ray.At(*distance)) : std::nullopt;
    }
    return Interface() ? std::optional(Interface()->FromScreen(pixels)) : std::nullopt;
}

Vec2 ToViewport(Vec3 world)
{
    if (const Camera* camera = BattleCamera())
    {
        const Vec3 point = camera->ToViewport(world);
        return {point.x, point.y};
    }
    const Vec2 size = Engine::Current()->Part<Screen>().Size();
    const Vec2 pixels = Interface() ? Interface()->ToScreen(world) : Vec2{};
    return {pixels.x / size.x, pixels.y / size.y};
}

battle::HeroGameplayView* FindHeroOfPlayer(const std::string& heroId)
{
    const auto* view = ServicesManager::Get<battle::SimViewService>();
    const auto* player = view ? view->GetLocalPlayerView() : nullptr;
    return player ? player->GetHeroViewWithHeroId(heroId) : nullptr;
}

battle::TargetingInfo Follow(const HasPositionProxy& place, Vec3 position)
{
    const auto* hero = place.Style() == PlaceStyle::HeroId ? FindHeroOfPlayer(place.heroId) : nullptr;
    return hero && hero->IsInPlay()
               ? battle::Following(hero->GetTransformMarker(data::EntityMarkers::Root), place.worldPointOffset)
               : battle::Fixed(position + place.worldPointOffset);
}

static std::optional<Vec3> PositionOfTile(Int2 coord)
{
    const auto* view = ServicesManager::Get<battle::SimViewService>();
    const auto* map = view ? view->GetMapView() : nullptr;
    const auto* tile = map ? map->GetTile(coord) : nullptr;
    return tile ? std::optional(tile->GetWorldPosition() + Vec3{0, 0.05f, 0}) : std::nullopt;
}

SceneObject* HasPositionProxy::Element() const
{
    const Tagger* tagger = Style() == PlaceStyle::Tag ? The<TagRegistry>().Find(tag, tagAdditional) : nullptr;
    return tagger ? tagger->Pivot() : nullptr;
}

std::optional<Vec3> HasPositionProxy::GetPosition() const
{
    switch (Style())
    {
    case PlaceStyle::Tile: return PositionOfTile(tile.value_or(Int2{}));
    case PlaceStyle::HeroId: {
        const auto* hero = FindHeroOfPlayer(heroId);
        return hero && hero->IsInPlay()
                   ? std::optional(hero->GetTransformMarker(data::EntityMarkers::Root).GetPosition())
                   : std::nullopt;
    }
    case PlaceStyle::Tag: {
        const SceneObject* pivot = Element();
        if (pivot && !pivot->HasRect()) return pivot->Position(); // in world space
        const auto pixels = pivot ? LocalToScreen(*pivot, pivot->LocalRect().Center()) : std::nullopt;
        return pixels ? FromScreen(*pixels) : std::nullopt;
    }
    case PlaceStyle::Viewport: {
        const Vec2 size = Engine::Current()->Part<Screen>().Size();
        const Vec3 share = viewportPoint.value_or(Vec3{});
        return FromScreen({share.x * size.x, share.y * size.y});
    }
    }
    return {};
}

bool HasPositionProxy::IsCovered() const
{
    const auto& director = The<ScreenDirector>();
    if (!director.GetCurrentDialog()) return false;
    const auto* game = ServicesManager::Get<battle::GameController>();
    if (Style() == PlaceStyle::Viewport) return game && game->GameIsRunning(); // a tutorial may point at the result
    const SceneObject* element = Element();
    if (Style() != PlaceStyle::Tag || (element && !element->HasRect())) return BattleCamera() != nullptr;
    const auto* screen = director.GetCurrentScreen();
    return element && screen && element->IsBelow(*screen->Host());
}

void PlaceFollower::Follow(SceneObject& element, HasPositionProxy place)
{
    auto* follower = element.GetOrAdd<PlaceFollower>();
    follower->_place = std::move(place);
    follower->OnLateFrame();
}

void PlaceFollower::OnLateFrame()
{
    if (_place.IsCovered())
        TutorialOverlay::PlaceAt(*Host(), outOfSight);
    else if (const auto position = _place.GetPosition())
        TutorialOverlay::PlaceAt(*Host(), ToViewport(*position + _place.worldPointOffset));
}

Task<Vec3> GetWorldPosition(TutorialRun& run, HasPositionProxy place)
{
    std::optional<Vec3> position = place.GetPosition();
    while (!position && place.Style() == PlaceStyle::Tag)
    {
        run.Miss(TagRegistry::NameOf(place.tag, place.tagAdditional));
        co_await NextFrame();
        position = place.GetPosition();
    }
    run.ForgetMissing();
    if (!position)
        Logger::Warning("Calculate world position failed", Owner::Default,
                        {{"style", ToText(place.Style())},
                         {"heroId", place.heroId},
                         {"tile", Any(place.tile.value_or(Int2{})).ToText()}});
    co_return position.value_or(Vec3{});
}
} // namespace tutorial
