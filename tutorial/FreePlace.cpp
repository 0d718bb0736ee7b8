#include "tutorial/FreePlace.h"
#include "KeltoRules/PathMath.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/hud/IncomingEnemyTooltip.h"
#include "battle/visuals/LevelMapView.h"
#include "battle/visuals/SimViewService.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "engine/ui/Rectangles.h"
#include "toolkit/screens/ScreenDirector.h"
#include "tutorial/Place.h"
#include "tutorial/Reach.h"
#include "tutorial/TutorialOverlay.h"
#include <algorithm>
#include <cmath>

using namespace engine;

namespace tutorial
{
// All points are shares of the screen.
using Points = std::vector<Vec2>;

static void AddHands(const SceneObject& overlay, Points& points)
{
    constexpr float length = 160;
    const Vec2 screen = overlay.LocalRect().Size();
    for (const auto* hand : overlay.GetInChildren<PlaceFollower>())
        for (const float share : {0.0f, 0.5f, 1.0f})
        {
            const Anchoring place = hand->Host()->GetAnchoring();
            const Vec3 wrist = hand->Host()->LocalRotation() * Vec3{0, -length * share, 0};
            const Vec2 away = place.anchoredPosition + Vec2{wrist.x, wrist.y};
            points.push_back(place.anchorMin + Vec2{away.x / screen.x, away.y / screen.y});
        }
}

static void AddBattle(Points& points)
{
    const auto* view = ServicesManager::Get<battle::SimViewService>();
    const auto* map = view ? view->GetMapView() : nullptr;
    if (!map) return;
    constexpr float step = 0.5f;
    for (const sim::Path* path : map->GetGroundPaths())
    {
        const float length = path->ComputeXZLength();
        for (float at = 0; at < length; at += step)
            points.push_back(ToViewport(sim::PathMath::EvalStraightPathAtDistance(path->Points, at)));
        points.push_back(ToViewport(path->Points.front() + Vec3{0, 2, 0}));
        for (const Vec3 around : {Vec3{0, 1.5f, 0}, Vec3{-0.9f, 0, 0}, Vec3{0.9f, 0, 0}, Vec3{0, 0, -0.7f}})
            points.push_back(ToViewport(path->Points.back() + around));
    }
}

static void Add(const SceneObject& element, Points& points)
{
    const Vec2 screen = Engine::Current()->Part<Screen>().Size();
    const Rect rect = element.LocalRect();
    for (const float height : {rect.y, rect.Center().y, rect.Top()})
        if (const auto pixels = LocalToScreen(element, {rect.Center().x, height}))
            points.push_back({pixels->x / screen.x, pixels->y / screen.y});
}

static void AddTagged(Tag tag, Points& points)
{
    for (const Tagger* tagged : The<TagRegistry>().FindAll({tag, {}}))
        if (IsWithinReach(*tagged->Host())) Add(*tagged->Host(), points);
}

// What tutorials speak of, by screen.
static constexpr std::pair<std::string_view, Tag> spokenOf[] = {{"home", Tag::Home_QuestChain},
                                                                {"home", Tag::Home_BattleButton},
                                                                {"barracks", Tag::Barracks_Hero},
                                                                {"team_select", Tag::TeamSelect_HeroSelected}};

// Only the battle's own screen shows its map, though the battle goes on below other screens.
static Points FindWhatIsSeen(const SceneObject& overlay)
{
    Points points;
    AddHands(overlay, points);
    const auto& director = The<ScreenDirector>();
    const std::string screen = director.GetCurrentScreenKey();
    for (const auto& [where, tag] : spokenOf)
        if (screen == where) AddTagged(tag, points);
    if (screen != "level") return points;
    AddBattle(points);
    AddTagged(Tag::Level_HeroBuildButton, points);
    AddTagged(Tag::Level_DeploymentContainer, points);
    for (const auto* enemy : director.GetCurrentScreen()->Host()->GetInChildren<battle::IncomingEnemyTooltip>())
        if (enemy->IsSeen()) Add(*enemy->Host(), points);
    return points;
}

namespace
{
struct BoxPlace
{
    Vec2 size, middle;
};
} // namespace

static BoxPlace FindFreePlace(const SceneObject& overlay, const std::vector<Vec2>& sizes, float scale, Vec2 wanted)
{
    constexpr float side = 24, above = 46, step = 0.01f; // the speaker's name stands out above the box
    const Vec2 screen = overlay.LocalRect().Size();
    const float halfWidth = std::min(0.5f, (sizes.front().x * scale / 2 + side) / screen.x);
    BoxPlace best{sizes.front(), {std::clamp(wanted.x, halfWidth, 1 - halfWidth), wanted.y}};
    const Points points = FindWhatIsSeen(overlay);
    if (points.empty()) return best;
    float least = 1e9f, smaller = 0;
    for (const Vec2 size : sizes)
    {
        const Vec2 half{(size.x * scale / 2 + side) / screen.x, (size.y * scale / 2 + above) / screen.y};
        for (const float x : {0.5f, half.x, 1 - half.x})
            for (float y = half.y; y <= 1 - half.y; y += step)
            {
                const auto hidden = std::ranges::count_if(points, [&](Vec2 point) {
                    return std::abs(point.x - x) < half.x && std::abs(point.y - y) < half.y;
                });
                const float cost =
                    static_cast<float>(hidden) + std::abs(y - wanted.y) + std::abs(x - wanted.x) / 10 + smaller;
                if (cost < least - 0.001f) best = {size, {x, y}}, least = cost;
            }
        smaller += 0.1f;
    }
    return best;
}

Task<> AwaitRest(Ref<SceneObject> overlay)
{
    constexpr double rest = 0.3, patience = 3, frame = 0.05; // seconds; one long frame is no rest
    Points last;
    for (double atRest = 0, waited = 0; atRest < rest && waited < patience;)
    {
        co_await NextFrame();
        if (!overlay) co_return;
        Points now = FindWhatIsSeen(*overlay);
        now.push_back(ToViewport({}));
        const double passed = MainLoop::UnscaledFrameTime();
        waited += passed;
        atRest = now == last ? atRest + std::min(passed, frame) : 0;
        last = std::move(now);
    }
}

Task<> StandFree(Ref<SceneObject> box, std::vector<Vec2> sizes, Vec2 wanted)
{
    std::optional<Vec2> placed;
    for (Vec2 before; box && box->Parent(); co_await NextFrame())
    {
        const Vec2 now = ToViewport({}), last = std::exchange(before, now);
        if (placed == now || (placed && now != last)) continue; // the box waits until the camera stands still
        placed = now;
        const BoxPlace place = FindFreePlace(*box->Parent(), sizes, box->LocalScale().x, wanted);
        box->SetSize(place.size);
        TutorialOverlay::PlaceAt(*box.Get(), place.middle);
    }
}
} // namespace tutorial
