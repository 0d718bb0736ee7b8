#pragma once
// Small components for templates of the battle: ability markers, decorated tiles, an enemy as a cell.
#include "KeltoRules/Positions.h"
#include "ZorvikCore/Delegate.h"
#include "engine/assets/Assets.h"
#include "engine/draw/Color.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Pointers.h"
#include "toolkit/ui/ViewModel.h"

namespace data
{
struct EnemyDataT;
struct HeroDataT;
} // namespace data

namespace engine
{
class Image;
class Material;
class Sprite;
class WorldPicture;
} // namespace engine

namespace battle
{
// Rotates while an ability waits for its target.
class AbilityBufferVisual : public engine::Component, public engine::IFrameStep
{
    REFLECTED(AbilityBufferVisual)
  public:
    void OnFrame() override;

  private:
    float _rotationSpeed = 10; // degrees per second
};

// Marks a place that an ability can reach.
class AbilityTarget : public engine::Component
{
    REFLECTED(AbilityTarget)
  public:
    void Set(const sim::IHasPosition& target, Vec3 offset);
    void Set(const sim::IHasPosition& target, Int2 tiles);
    void Highlight();
    void Unhighlight();

  private:
    void Show(const Color& color);
    Ref<engine::WorldPicture> _image;
};

class AbilityPreview : public engine::Component
{
    REFLECTED(AbilityPreview)
  public:
    void Set(engine::Share<engine::Sprite> sprite);

  private:
    Ref<engine::Image> _image;
};

// An effect that plays for a while, unless a tap ends it.
class SummoningAnim : public engine::Component, public engine::IPointerClick
{
    REFLECTED(SummoningAnim)
  public:
    using Completed = Delegate<void(bool /*it ran to its end*/)>;
    void Init(Completed completed);
    void OnPointerClick(engine::PointerEvent& event) override;
    void OnDisabled() override;

  private:
    Task<> Play();
    void End(bool isComplete);

    Ref<engine::SceneObject> _effect;
    float _effectTime = 1; // seconds
    Completed _completeCallback;
    Turns _plays;
};

// A tile of a decorated map.
class BaseTile : public engine::Component
{
    REFLECTED(BaseTile)
  public:
    Ref<engine::SceneObject> top, side, topChild, sideChild;
};

class DecorTile : public engine::Component
{
    REFLECTED(DecorTile)
  public:
    void UpdateBaseMaterial(engine::Share<engine::Material> material);
    void UpdateSideMaterial(engine::Share<engine::Material> material);
    void Rotate(Vec3 degrees);
    void Reload(); // loads what stands on the tile

    std::vector<Ref<engine::SceneObject>> decorObjects, sidingObjects;

  private:
    void SetMaterial(Ref<engine::SceneObject> BaseTile::* part, const engine::Share<engine::Material>& material,
                     const char* message) const;
};

class WaveOptionSelectEnemyCell : public ViewModel
{
    REFLECTED(WaveOptionSelectEnemyCell)
  public:
    void InitWithEnemyData(const data::EnemyDataT& enemy);

    PROPERTY(std::string, EnemyName)
    PROPERTY(std::string, EnemyIcon)
};

// Says which hero an object of the scene belongs to.
class HeroController : public engine::Component
{
    REFLECTED(HeroController)
  public:
    const data::HeroDataT* heroData = nullptr;
};

class HeroButtonContainer : public engine::Component
{
    REFLECTED(HeroButtonContainer)
};
} // namespace battle
