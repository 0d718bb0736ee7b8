#pragma once
// A hero as he stands in menus: a copy of the template that his AssetName names, with this component added.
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
    void Init(); // turns him to the viewer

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
