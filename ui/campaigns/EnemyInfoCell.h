#pragma once
// A small picture of an enemy in a level. A tap shows a tooltip about it.
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"
#include "widgets/TooltipManager.h"

namespace data
{
struct LevelDataT;
}

namespace campaigns
{
// Returns the enemies that may appear in a level, without duplicates.
std::vector<LevelUtility::EnemySpawnData> EnemiesOf(const data::LevelDataT& level);

class EnemyInfoCell : public ScrollViewContentCell, public ITooltipable
{
    REFLECTED(EnemyInfoCell)
  public:
    void InitWithEnemyData(const LevelUtility::EnemySpawnData* enemy, EnemyTooltipContainer* tooltip); // null hides it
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
