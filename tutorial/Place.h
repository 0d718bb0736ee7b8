#pragma once
// A place that a part points at: a tile, a hero, a tagged element, or a point of the screen.
//
//     "positionProxy": { "tag": "Level_HeroBuildButton", "tagAdditional": "hero_tide_guard" }
//     "positionProxy": { "tile": "8, 4", "worldPointOffset": "0, 0.5, 0" }
//
// In a battle all of them are points on its ground, which its camera sees; elsewhere they lie in the interface.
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
    std::optional<PlaceStyle> style; // otherwise it follows from what is given
    std::optional<Int2> tile;
    std::string heroId;
    std::optional<Vec3> viewportPoint; // from 0, 0 lower left to 1, 1 upper right
    Tag tag = Tag::None;
    std::string tagAdditional;
    Vec3 worldPointOffset;

    PlaceStyle Style() const;
    bool IsGiven() const { return style || tile || viewportPoint || !heroId.empty() || tag != Tag::None; }
    void ReplaceTag(Tag newTag, const std::string& key); // only of one that points at a tag

    engine::SceneObject* Element() const; // of the interface, or nothing

    // Without the offset. Nothing if it can't be found now.
    std::optional<Vec3> GetPosition() const;

    bool IsCovered() const; // by a dialog above the screen or the battle that it lies in
};

constexpr Vec2 outOfSight{-9, -9}; // of the viewport

// Waits for a tagged element. What can't be found is logged, and lies at the origin.
Task<Vec3> GetWorldPosition(TutorialRun& run, HasPositionProxy place);

Vec2 ToViewport(Vec3 world);

// For effects and texts on the battlefield, which go with a hero.
battle::TargetingInfo Follow(const HasPositionProxy& place, Vec3 position);

// An element of the overlay that points there, also while the place moves.
class PlaceFollower : public engine::Component, public engine::ILateFrameStep
{
    REFLECTED(PlaceFollower)
  public:
    static void Follow(engine::SceneObject& element, HasPositionProxy place);
    void OnLateFrame() override;

  protected:
    float HeightOfTarget() const; // as a share of the screen; 0 for a point

  private:
    HasPositionProxy _place;
};

battle::HeroGameplayView* FindHeroOfPlayer(const std::string& heroId); // in the battle, or nothing
} // namespace tutorial
