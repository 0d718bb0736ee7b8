#pragma once
// An enemy of a level as a small picture. A tap tells about the enemy.
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"
#include "widgets/TooltipManager.h"

namespace data
{
struct LevelDataT;
}

namespace campaigns
{
// The enemies that may come in a level, each once.
std::vector<LevelUtility::EnemySpawnData> EnemiesOf(const data::LevelDataT& level);

class EnemyInfoCell : public ScrollViewContentCell, public ITooltipable
{
    REFLECTED(EnemyInfoCell)
  public:
    void InitWithEnemyData(const LevelUtility::EnemySpawnData* enemy, EnemyTooltipContainer* tooltip); // hidden without
    void SetSelected(bool selected);
    void TriggerTooltip() override;
    Task<> OnContentCellSelected() override;

  private:
    void UpdateTooltipData() const;
    Task<> ShowPictures(LevelUtility::EnemySpawnData enemy);

    Ref<engine::SceneObject> _selectedFrame;
    Ref<engine::Image> _avatar, _elementIcon, _buffIcon;
    Ref<EnemyTooltipContainer> _tooltip;
    LevelUtility::EnemySpawnData _enemy{};
    Turns _fillings;
};
} // namespace campaigns
