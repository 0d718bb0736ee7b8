#include "services/campaigns/EnemyUtility.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Words.h"
#include "engine/draw/Sprite.h"
#include "toolkit/ui/Resources.h"

std::string EnemyUtility::GetIcon(const data::EnemyDataT& enemy)
{
    return Format("atlas-enemy_icons[{0}]", ToLower(enemy.Icon.Str()));
}

Task<std::shared_ptr<const engine::Sprite>> EnemyUtility::LoadEnemyIcon(const data::EnemyDataT& enemy)
{
    return LoadToGroup<engine::Sprite>(GetIcon(enemy), "main_combat");
}
