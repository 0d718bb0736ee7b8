#pragma once
// A hero in menus: a copy of the template named by its AssetName, with this component added.
//
//     auto* view = model->GetOrAdd<HeroBarracksView>();
//     view->Init();
//     view->PlayLevelUpAnim();
#include "battle/visuals/Figure.h"

namespace battle
{
class HeroBarracksView : public engine::Component, public engine::IFrameStep
{
    REFLECTED(HeroBarracksView)
  public:
    void Init(); // turns the hero to the viewer

    void PlayBarracksIdle();
    void PlaySummoningAnim();
    void PlayLevelUpAnim();

    const TransformMarker& GetTransformMarker(data::EntityMarkers marker) const;

    void OnFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;

  private:
    void Play(engine::NameHash state);

    std::unique_ptr<Figure> _figure;
    std::unique_ptr<FidgetController> _fidgetController;
};
} // namespace battle
