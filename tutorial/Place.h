#pragma once
// A place that a part points at: a tile, a hero, a tagged element, or a point of the screen.
//
//     "positionProxy": { "tag": "Level_HeroBuildButton", "tagAdditional": "hero_tide_guard" }
//     "positionProxy": { "tile": "8, 4", "worldPointOffset": "0, 0.5, 0" }
//
// In a battle, a place is a point on the ground, as seen by the battle's camera; elsewhere it is in the interface.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Reflect.h"
#include "ZorvikCore/Vectors.h"
#include "toolkit/ui/Tagger.h"

namespace battle
{
class HeroGameplayView;
class TargetingInfo;
} // namespace battle

namespace tutorial
{
class TutorialRun;

enum class PlaceStyle
{
    Tile,
    HeroId,
    Tag,
    Viewport
};

struct HasPositionProxy
{
    RECORD(HasPositionProxy)
    std::optional<PlaceStyle> style; // without it, the members below decide
    std::optional<Int2> tile;
    std::string heroId;
    std::optional<Vec3> viewportPoint; // from 0, 0 lower left to 1, 1 upper right
    Tag tag = Tag::None;
    std::string tagAdditional;
    Vec3 worldPointOffset;

    PlaceStyle Style() const;
    bool IsGiven() const { return style || tile || viewportPoint || !heroId.empty() || tag != Tag::None; }
    void ReplaceTag(Tag newTag, const std::string& key); // only for a place that is given by a tag

    engine::SceneObject* Element() const; // the tagged element, or null

    // Returns the position without the offset, or nullopt if the place can't be found now.
    std::optional<Vec3> GetPosition() const;

    bool IsCovered() const; // by a dialog above the screen or battle that it is in
};

constexpr Vec2 outOfSight{-9, -9}; // a point outside the viewport

// Waits for a tagged element. If the place can't be found, logs a warning and returns the origin.
Task<Vec3> GetWorldPosition(TutorialRun& run, HasPositionProxy place);

Vec2 ToViewport(Vec3 world);

// Returns the target for effects and texts on the battlefield. If the place is a hero, they follow it.
battle::TargetingInfo Follow(const HasPositionProxy& place, Vec3 position);

// Keeps an element of the overlay at a place, even while the place moves.
class PlaceFollower : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(PlaceFollower)
  public:
    static void Follow(engine::SceneObject& element, HasPositionProxy place);
    void OnLateFrame() override;

  private:
    HasPositionProxy _place;
};

battle::HeroGameplayView* FindHeroOfPlayer(const std::string& heroId); // null if it isn't in the battle
} // namespace tutorial
