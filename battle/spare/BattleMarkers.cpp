#include "battle/spare/BattleMarkers.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/draw/Material.h"
#include "engine/ui/Image.h"
#include "engine/world/WorldShapes.h"
#include "services/campaigns/EnemyUtility.h"

namespace battle
{
REFLECT(AbilityBufferVisual, engine::Component, Field(_rotationSpeed))
REFLECT(AbilityTarget, engine::Component, Field(_image))
REFLECT(AbilityPreview, engine::Component, Field(_image))
REFLECT(SummoningAnim, engine::Component, Field(_effect), Field(_effectTime))
REFLECT(BaseTile, engine::Component, Field(top), Field(side), Field(topChild), Field(sideChild))
REFLECT(DecorTile, engine::Component)
REFLECT(WaveOptionSelectEnemyCell, ViewModel, Prop(EnemyName), Prop(EnemyIcon))
REFLECT(HeroController, engine::Component)
REFLECT(HeroButtonContainer, engine::Component)

void AbilityBufferVisual::OnFrame()
{
    const float degrees = _rotationSpeed * static_cast<float>(MainLoop::FrameTime());
    Host()->SetLocalRotation(Host()->LocalRotation() * Quat::FromAxisDegrees({0, 0, 1}, degrees));
}

// --- targets

void AbilityTarget::Set(const sim::IHasPosition& target, Vec3 offset)
{
    Host()->SetActive(true);
    Host()->SetPosition(target.GetPosition() + offset);
    Unhighlight();
}

void AbilityTarget::Set(const sim::IHasPosition& target, Int2 tiles)
{
    Set(target, Vec3{static_cast<float>(tiles.x), 0, static_cast<float>(tiles.y)});
}

void AbilityTarget::Highlight()
{
    Show({1, 1, 1});
}

void AbilityTarget::Unhighlight()
{
    Show({0.5f, 0.5f, 0.5f});
}

void AbilityTarget::Show(const Color& color)
{
    if (_image) _image->SetColor(color);
}

void AbilityPreview::Set(engine::Share<engine::Sprite> sprite)
{
    if (_image) _image->SetSprite(std::move(sprite));
}

// --- summoning

void SummoningAnim::Init(Completed completed)
{
    _completeCallback = std::move(completed);
    if (_effect) _effect->SetActive(true);
    Play().Forget();
}

Task<> SummoningAnim::Play()
{
    const auto turn = _plays.Next();
    co_await Delay(_effectTime);
    if (turn.IsLatest()) End(true);
}

void SummoningAnim::OnPointerClick(engine::PointerEvent&)
{
    (void)_plays.Next(); // so that Play doesn't end it again
    End(false);
}

void SummoningAnim::OnDisabled()
{
    (void)_plays.Next();
}

void SummoningAnim::End(bool isComplete)
{
    if (_effect) _effect->SetActive(false);
    _completeCallback(isComplete);
}

// --- decorated tiles

void DecorTile::SetMaterial(Ref<engine::SceneObject> BaseTile::* part, const engine::Share<engine::Material>& material,
                            const char* message) const
{
    const auto tiles = Host()->GetInChildren<BaseTile>(engine::Inactive::Include);
    engine::SceneObject* object = tiles.empty() ? nullptr : (tiles.front()->*part).Get();
    auto* picture = object ? object->Get<engine::WorldPicture>() : nullptr;
    if (!picture) return Logger::Error("No mesh renderer for DecorTile", Owner::Default);
    Logger::Info(message + (material ? material->Address() : std::string()), Owner::Default);
    picture->SetMaterials({material});
}

void DecorTile::UpdateBaseMaterial(engine::Share<engine::Material> material)
{
    SetMaterial(&BaseTile::topChild, material, "Update base material: ");
}

void DecorTile::UpdateSideMaterial(engine::Share<engine::Material> material)
{
    SetMaterial(&BaseTile::sideChild, material, "Update side material: ");
}

void DecorTile::Rotate(Vec3 degrees)
{
    Host()->SetLocalRotation(Host()->LocalRotation() * Quat::FromEulerDegrees(degrees));
}

void DecorTile::Reload()
{
    const auto collect = [this](const char* name, std::vector<Ref<engine::SceneObject>>& objects) {
        const engine::SceneObject* parent = Host()->FindChild(name);
        if (!parent || parent->ChildCount() == 0) return;
        objects.clear();
        for (std::size_t i = 0; i < parent->ChildCount(); i++) objects.emplace_back(parent->Child(i));
    };
    collect("Sidings", sidingObjects);
    collect("Decor", decorObjects);
}

void WaveOptionSelectEnemyCell::InitWithEnemyData(const data::EnemyDataT& enemy)
{
    SetEnemyName(enemy.Name);
    SetEnemyIcon(EnemyUtility::GetIcon(enemy));
}
} // namespace battle
