// A hand that points at an element or a place, from the side where it hides the least of what is read there.
#include "ZorvikCore/MainLoop.h"
#include "engine/ui/Label.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "tutorial/Place.h"
#include <algorithm>
#include <cmath>

using namespace engine;

namespace tutorial
{
// How the hand lies. The finger touches the target at a share of its size.
struct HandPose
{
    Vec2 touch{0.5f, 0};
    float turn = 0; // degrees
    float side = 1; // -1: mirrored

    Quat Rotation() const { return Quat::FromEulerDegrees({0, 0, turn}); }
};

class PointingHand : public PlaceFollower
{
    REFLECTED(PointingHand)
  public:
    void OnLateFrame() override;

  private:
    float Cost(const HandPose& pose, const Rect& target, const std::vector<Rect>& read) const;
    void Choose(const Rect& target);

    HandPose _pose;
    double _untilNextLook = 0; // seconds
};

REFLECT(PointingHand, PlaceFollower)

// The lines of texts, and small buttons, which have only a picture.
static std::vector<Rect> FindWhatIsRead(Vec2 size)
{
    constexpr float widthOfIcons = 160;
    const auto& director = The<ScreenDirector>();
    const ScreenController* dialog = director.GetCurrentDialog();
    const ScreenController* shown = dialog ? dialog : director.GetCurrentScreen();
    std::vector<Rect> found;
    if (!shown) return found;
    const auto add = [&](const SceneObject& object, const Rect& local, float widest) {
        const Rect share = ToViewport(object, local);
        const Rect rect{share.x * size.x, share.y * size.y, share.width * size.x, share.height * size.y};
        if (rect.width > 0 && rect.width < widest) found.push_back(rect);
    };
    for (const Label* label : shown->Host()->GetInChildren<Label>())
        for (const TextLine& line : label->Layout().Lines())
            add(*label->Host(),
                {line.left, line.baseline - line.descender, line.right - line.left, line.ascender + line.descender},
                size.x);
    for (const ZorvikButton* button : shown->Host()->GetInChildren<ZorvikButton>())
        add(*button->Host(), button->Host()->LocalRect(), widthOfIcons);
    return found;
}

static float Distance(const Rect& rect, Vec2 point)
{
    return Length(point - Vec2{std::clamp(point.x, rect.x, rect.Right()), std::clamp(point.y, rect.y, rect.Top())});
}

float PointingHand::Cost(const HandPose& pose, const Rect& target, const std::vector<Rect>& read) const
{
    struct Piece
    {
        Vec2 middle; // from the finger's tip, as the picture has it
        float radius;
    };
    static constexpr Piece hand[] = {{{0, -8}, 14}, {{4, -42}, 18}, {{46, -108}, 62}, {{58, -150}, 46}};
    const Vec2 screen = Host()->Parent()->LocalRect().Size();
    const float scale = std::abs(Host()->LocalScale().x);
    const Vec2 tip{target.x + target.width * pose.touch.x, target.y + target.height * pose.touch.y};
    float cost = std::abs(pose.turn) / 400 + std::abs(pose.touch.x - 0.5f) / 2;
    for (const Piece& piece : hand)
    {
        const Vec3 away = pose.Rotation() * Vec3{piece.middle.x * pose.side, piece.middle.y, 0};
        const Vec2 middle = tip + Vec2{away.x, away.y} * scale;
        const float radius = piece.radius * scale;
        const Rect room{radius, radius, screen.x - 2 * radius, screen.y - 2 * radius};
        cost += Distance(room, middle) / radius;
        cost += float(std::ranges::count_if(read, [&](const Rect& one) { return Distance(one, middle) < radius; }));
    }
    return cost;
}

void PointingHand::Choose(const Rect& target)
{
    constexpr float notable = 0.5f; // less of a difference doesn't move the hand
    const std::vector<Rect> read = FindWhatIsRead(Host()->Parent()->LocalRect().Size());
    HandPose best = _pose;
    float least = Cost(_pose, target, read) - notable;
    for (const float y : {0.05f, 0.5f, 0.95f})
        for (const float x : {0.5f, 0.35f, 0.65f, 0.2f, 0.8f, 0.05f, 0.95f})
            for (int turn = -135; turn <= 180; turn += 45)
                for (const float side : {1.0f, -1.0f})
                {
                    const HandPose pose{{x, y}, float(turn), side};
                    const Vec3 wrist = pose.Rotation() * Vec3{0, -1, 0};
                    const float outwards = y == 0.5f ? wrist.x * (x - 0.5f) : wrist.y * (y - 0.5f);
                    if (outwards < 0.05f) continue; // the hand comes from outside
                    const float cost = Cost(pose, target, read);
                    if (cost < least) best = pose, least = cost;
                }
    _pose = best;
}

// The hand looks around now and then: screens come in, and fill themselves when the server has answered.
void PointingHand::OnLateFrame()
{
    constexpr double pause = 0.5;
    PlaceFollower::OnLateFrame();
    if (!Host()->Parent()) return;
    const Vec2 screen = Host()->Parent()->LocalRect().Size(), share = SizeOfTarget();
    Anchoring place = Host()->GetAnchoring();
    if (place.anchorMin == outOfSight) return;
    const Vec2 size{share.x * screen.x, share.y * screen.y};
    const Rect target{place.anchorMin.x * screen.x - size.x / 2, place.anchorMin.y * screen.y - size.y / 2, size.x,
                      size.y};
    _untilNextLook -= MainLoop::UnscaledFrameTime();
    if (_untilNextLook <= 0)
    {
        Choose(target);
        _untilNextLook = pause;
    }
    place.anchoredPosition = {(_pose.touch.x - 0.5f) * size.x, (_pose.touch.y - 0.5f) * size.y};
    Host()->SetAnchoring(place);
    Host()->SetLocalRotation(_pose.Rotation());
    const Vec3 scale = Host()->LocalScale();
    Host()->SetLocalScale({std::abs(scale.x) * _pose.side, scale.y, scale.z});
}
} // namespace tutorial
