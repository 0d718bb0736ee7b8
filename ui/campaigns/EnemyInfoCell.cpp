#include "ui/campaigns/EnemyInfoCell.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "battle/hud/EnemyTexts.h"
#include "services/campaigns/EnemyUtility.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"

using namespace engine;

namespace campaigns
{
REFLECT(EnemyInfoCell, ScrollViewContentCell, Field(_selectedFrame), Field(_avatar), Field(_elementIcon),
        Field(_buffIcon))

std::vector<LevelUtility::EnemySpawnData> EnemiesOf(const data::LevelDataT& level)
{
    const auto& abGameData = The<AbGameDataService>();
    const auto gameplay = LevelUtility::GetGameplayLevelData(level.GameplayData, abGameData);
    if (!gameplay) return {};
    return LevelUtility::GetEnemySpawnData(*gameplay, The<GameDataService>(), abGameData);
}

void EnemyInfoCell::InitWithEnemyData(const LevelUtility::EnemySpawnData* enemy, EnemyTooltipContainer* tooltip)
{
    Host()->SetActive(enemy);
    SetSelected(false);
    _tooltip = tooltip;
    if (tooltip) tooltip->SetActive(false); // only a hidden tooltip can appear
    if (!enemy) return;
    _enemy = *enemy;
    _buffIcon->Host()->SetActive(false);
    ShowPictures(*enemy).Forget();
}

Task<> EnemyInfoCell::ShowPictures(LevelUtility::EnemySpawnData enemy)
{
    const auto turn = _fillings.Next();
    const auto avatar = EnemyUtility::LoadEnemyIcon(*enemy.enemy);
    const auto element = Hero::LoadAttributeIcon(enemy.enemy->Element);
    const auto buff = enemy.buff ? LoadForWidget<Sprite>(Host(), enemy.buff->IconAddress.Str(), "ui_menus")
                                 : DoneTask(Share<Sprite>());
    const Share<Sprite> avatarPicture = co_await avatar, elementPicture = co_await element, buffPicture = co_await buff;
    if (!turn.IsLatest()) co_return;
    if (avatarPicture) _avatar->SetSprite(avatarPicture);
    if (elementPicture) _elementIcon->SetSprite(elementPicture);
    if (!buffPicture) co_return;
    _buffIcon->SetSprite(buffPicture);
    _buffIcon->Host()->SetActive(true);
}

void EnemyInfoCell::SetSelected(bool selected)
{
    _selectedFrame->SetActive(selected);
}

void EnemyInfoCell::UpdateTooltipData() const
{
    const EnemyTooltipContainer& tooltip = *_tooltip;
    const auto& [enemy, buff] = _enemy;
    const auto set = [](const Ref<ZorvikText>& text, const std::string& value) {
        if (text) text->SetText(value);
    };
    const auto fill = [](const Ref<Slider>& gauge, float value) {
        if (gauge) gauge->SetValueSilently(value);
    };
    set(tooltip.enemyName, battle::EnemyTexts::GetEnemyNameWithBuffInfo(*enemy, buff));
    set(tooltip.enemyDescription, battle::EnemyTexts::GetEnemyDescWithBuffInfo(*enemy, buff));
    std::string moves;
    if (enemy->AirGroundType == data::AirGroundTypes::Grounded) moves = tooltip.groundedUnitText;
    if (enemy->AirGroundType == data::AirGroundTypes::Aerial) moves = tooltip.arielUnitText;
    set(tooltip.groundOrFly, Translate(moves));
    fill(tooltip.damageRatingSlider, enemy->UiDamageRating);
    fill(tooltip.healthRatingSlider, enemy->UiHealthRating);
    fill(tooltip.armorRatingSlider, enemy->UiArmorRating);
    fill(tooltip.speedRatingSlider, enemy->UiSpeedRating);
}

void EnemyInfoCell::TriggerTooltip()
{
    auto& tooltips = The<TooltipManager>();
    if (!_enemy.enemy) return;
    if (!_tooltip)
        return tooltips.ShowGenericTooltip(Host(), Translate(_enemy.enemy->Name), Translate(_enemy.enemy->Description));
    UpdateTooltipData();
    tooltips.ShowCustomTooltip(Host(), _tooltip.Get(), {}, "", "");
}

Task<> EnemyInfoCell::OnContentCellSelected()
{
    TriggerTooltip();
    return DoneTask();
}
} // namespace campaigns
