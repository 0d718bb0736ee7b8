#pragma once
// A hero as he stands in menus: a copy of his template, the one named by his AssetName, with this added.
//
//     auto* view = model->GetOrAdd<HeroBarracksView>();
//     view->Init();
//     view->PlayLevelUpAnim();
#include "KeltoGameDataTypes/Enums.h"
#include "engine/scene/SceneObject.h"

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

    void OnFrame() override;
};
} // namespace battle
