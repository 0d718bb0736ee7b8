#include "battle/hud/IncomingEnemyTooltip.h"
#include "KeltoGameDataTypes/schema/combat_objects_generated.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Format.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/EnemyTexts.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/VfxService.h"
#include "engine/motion/Animator.h"
#include "services/campaigns/EnemyUtility.h"
#include "services/heroes/Hero.h"
#include "toolkit/LocalizationService.h"

namespace battle
{
using namespace GameEvents;

REFLECT(IncomingEnemyTooltip, ViewModel, Prop(Avatar), Prop(ElementIcon), Prop(BuffIcon), Prop(HasElement),
        Prop(HasBuff), Prop(Title), Prop(Description), Prop(CounterTip), Prop(HasCounterTip))
REFLECT(WaveAttributePreview, ViewModel, Prop(IsShown), Prop(ElementIcon), Prop(Label), Prop(WaveNumber), Field(_index))

constexpr float INFO_TIMEOUT = 4; // seconds

// --- introductions

void IncomingEnemyTooltip::OnCreated()
{
    Host()->SetActive(false);
}

void IncomingEnemyTooltip::TryShowEnemyInfo(const EnemyGameplayView& enemy, bool fixedDuration)
{
    const EnemyState& state = enemy.State();
    const data::EnemyDataT* row = state.EnemyData;
    if (!row) return;
    const std::string shown = "enemy " + row->Name.Str() + " " + state.CreepBuffId1;
    if (shown != _shown)
    {
        const data::CreepBuffDataT* buff = EnemyTexts::GetBuff(state.CreepBuffId1);
        SetAvatar(EnemyUtility::GetIcon(*row));
        SetTitle(EnemyTexts::GetEnemyNameWithBuffInfo(*row, buff));
        SetDescription(EnemyTexts::GetEnemyDescWithBuffInfo(*row, buff));
        SetElementIcon(Hero::GetAttributeIcon(row->Element));
        SetHasElement(true);
        SetBuffIcon(buff ? buff->IconAddress.Str() : "");
        SetHasBuff(buff != nullptr);
        SetCounterTip(EnemyTexts::GetCounterTip(row->Element));
        SetHasCounterTip(!CounterTip().empty());
    }
    Show(enemy, shown, fixedDuration);
}

void IncomingEnemyTooltip::TryShowRuneInfo(const RuneView& rune)
{
    const data::RunesDataT* row = rune.RuneData();
    if (!row) return;
    const std::string shown = "rune " + row->Id.Str();
    if (shown != _shown)
    {
        SetAvatar(row->IconAddress.Str());
        SetTitle(Translate(row->TitleStringId.Str()));
        SetDescription(Translate(row->DescStringId.Str()));
        SetHasElement(false);
        SetHasBuff(false);
        SetHasCounterTip(false);
    }
    Show(rune, shown, false);
}

void IncomingEnemyTooltip::Show(const IEntityView& view, std::string shown, bool fixedDuration)
{
    TargetingInfo ring;
    ring.Init(view.GetTransformMarker(data::EntityMarkers::Root), {}, TargetingInfo::Axes::World, {},
              view.EntityHandle()); // the ring disappears when the enemy does
    The<VfxService>().PlaySelectionVfx(ring, INFO_TIMEOUT);
    const bool isSame = shown == _shown;
    if (!isSame || !_fixedDuration) _shownSince = Clock::Seconds();
    if (isSame) return;
    _shown = std::move(shown);
    _fixedDuration = fixedDuration;
    Host()->SetActive(true);
    Play("in");
}

void IncomingEnemyTooltip::Timeout()
{
    if (_shown.empty() || _fixedDuration) return;
    _shown.clear();
    Play("out");
    The<VfxService>().StopSelectionVfx();
}

void IncomingEnemyTooltip::OnFrame()
{
    if (_shown.empty() || Clock::Seconds() - _shownSince <= INFO_TIMEOUT) return;
    _shown.clear();
    _fixedDuration = false;
    Play("out");
}

void IncomingEnemyTooltip::Play(const char* state)
{
    if (auto* animator = Host()->Get<engine::Animator>()) animator->Play(state);
}

// --- the coming waves

void WaveAttributePreview::OnCreated()
{
    EnemyWavePreviewAttribute::RegisterListener<&WaveAttributePreview::OnAttributes>(this);
    EnemyWavePreviewNumber::RegisterListener<&WaveAttributePreview::OnNumber>(this);
    ClientLevelRestartEvent::RegisterListener<&WaveAttributePreview::OnLevelRestarted>(this);
    GameStateChanged::RegisterListener<&WaveAttributePreview::OnStateChanged>(this);
}

void WaveAttributePreview::OnAttributes(const std::vector<data::ElementSystemTypes>& elements)
{
    _attributes = elements;
    Show(true);
}

void WaveAttributePreview::Show(bool isShown)
{
    const auto index = static_cast<std::size_t>(_index);
    SetIsShown(isShown && index < _attributes.size());
    if (!IsShown()) return;
    SetElementIcon(Hero::GetAttributeIcon(_attributes[index]));
    SetLabel(Translate(_index == 0 ? "label_this_wave" : "label_next_wave"));
}

void WaveAttributePreview::OnNumber(int wave)
{
    SetWaveNumber(Translate("label_current_wave", wave));
}

void WaveAttributePreview::OnLevelRestarted(const frames::LevelRestartEventDataT&)
{
    OnAttributes({});
    SetWaveNumber({});
}

void WaveAttributePreview::OnStateChanged(GameState, GameState now)
{
    Show(now != GameState::Paused && now != GameState::SettingsShown && now != GameState::WaitingForBattleEnd &&
         now != GameState::WaitingForBattleEndTutorial);
}
} // namespace battle
