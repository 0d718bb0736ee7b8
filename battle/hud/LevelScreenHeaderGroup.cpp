#include "battle/hud/LevelScreenHeaderGroup.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "ZorvikCore/DateTime.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "battle/client/GameEvents.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/GameplayCameraService.h"
#include "battle/visuals/VfxService.h"
#include "engine/motion/Animator.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Label.h"
#include "services/GameDefs.h"
#include "toolkit/LocalizationService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikText.h"
#include <cmath>

namespace battle
{
using namespace GameEvents;

REFLECT(LevelScreenHeaderGroup, engine::Component, Field(_pveContainer), Field(_pvpContainer), Field(_leftPlayerName),
        Field(_rightPlayerName), Field(_leftPlayerAvatar), Field(_rightPlayerAvatar), Field(_leftSendMoreAnimator),
        Field(_rightSendMoreAnimator), Field(_sendMoreAnimator), Field(_matchTimeRemaining), Field(_roundLabel),
        Field(_matchTimeInfinite), Field(_waveTimeSlider), Field(_waveTimeSliderAnimator), Field(_leftPlayerLowHealth),
        Field(_rightPlayerLowHealth))

constexpr float explosionTime = 0.4f; // seconds at the end of a round

static void Play(const Ref<engine::Animator>& animator, const char* state)
{
    if (!animator) return;
    animator->Host()->SetActive(true);
    animator->Play(state);
}

void LevelScreenHeaderGroup::Initialize(const GameplayLevelData& level, const LevelScreen::InitData& data)
{
    Deinitialize();
    _isPvp = level.IsPvp();
    SetShown(_pveContainer, !_isPvp);
    SetShown(_pvpContainer, _isPvp);
    if (_isPvp)
        InitializePvP(data);
    else
        InitializePvE();
}

void LevelScreenHeaderGroup::Deinitialize()
{
    SimTimeElapsedTotalEvent::UnregisterListener<&LevelScreenHeaderGroup::UpdateClock>(this);
    SimTimeDeltaEvent::UnregisterListener<&LevelScreenHeaderGroup::OnSimTimeAdvanced>(this);
    ClientRoundStartEvent::UnregisterListener<&LevelScreenHeaderGroup::OnPvpRoundChanged>(this);
    ClientCombatControllerStartedEvent::UnregisterListener<&LevelScreenHeaderGroup::OnCombatControllerStarted>(this);
    ClientPlayerSendMoreCountChanged::UnregisterListener<&LevelScreenHeaderGroup::OnSendMoreCountChanged>(this);
    PreClientSendMoreRequested::UnregisterListener<&LevelScreenHeaderGroup::OnPreClientSendMoreRequested>(this);
    ClientLevelWillRestart::UnregisterListener<&LevelScreenHeaderGroup::OnLevelWillRestart>(this);
    ClientPlayerHealthChanged::UnregisterListener<&LevelScreenHeaderGroup::OnPlayerHealthChanged>(this);
}

// --- against the computer

void LevelScreenHeaderGroup::InitializePvE()
{
    SimTimeElapsedTotalEvent::RegisterListener<&LevelScreenHeaderGroup::UpdateClock>(this);
    UpdateClock(0);
}

void LevelScreenHeaderGroup::UpdateClock(float)
{
    const SimViewService& view = Battle::View();
    const GameplayLevelData* level = Battle::Level();
    if (!level) return;
    const float fought =
        view.GetCombatStats().WavesStarted() ? view.GetMainSimElapsedTime() - view.GetElapsedTimeAtCombatStart() : 0;
    const int left = static_cast<int>(std::ceil(static_cast<float>(level->MatchSeconds()) - fought));
    _matchTimeRemaining->Host()->SetActive(left >= 1);
    SetShown(_matchTimeInfinite, left < 1);
    if (left >= 1) _matchTimeRemaining->SetText(Format("{0:m':'ss}", TimeSpan::FromSeconds(static_cast<double>(left))));
}

// --- matches

static void ShowPlayerName(const Ref<ZorvikText>& text, const std::string& name)
{
    if (!text || name.empty()) return;
    if (auto* label = text->GetLabel()) label->SetPlain(true); // a player's name may contain markup
    text->SetText(name);
}

static Task<> FillAvatar(Ref<engine::Image> image, std::string address)
{
    if (!image || address.empty()) co_return;
    auto sprite = co_await LoadToGroup<engine::Sprite>(std::move(address), "main_combat");
    if (sprite && image) image->SetSprite(std::move(sprite));
}

void LevelScreenHeaderGroup::InitializePvP(const LevelScreen::InitData& data)
{
    ShowPlayerName(_leftPlayerName, data.localPlayerName);
    ShowPlayerName(_rightPlayerName, data.opponentPlayerName);
    FillAvatar(_leftPlayerAvatar, data.localPlayerAvatar).Forget();
    FillAvatar(_rightPlayerAvatar, data.opponentPlayerAvatar).Forget();
    if (_roundNumber == 1) ShowRound("Round {0}");
    SetShown(_leftPlayerLowHealth, false);
    SetShown(_rightPlayerLowHealth, false);
    SetShown(_sendMoreAnimator, false);
    _sendMoreShown = false;

    SimTimeDeltaEvent::RegisterListener<&LevelScreenHeaderGroup::OnSimTimeAdvanced>(this);
    ClientRoundStartEvent::RegisterListener<&LevelScreenHeaderGroup::OnPvpRoundChanged>(this);
    ClientCombatControllerStartedEvent::RegisterListener<&LevelScreenHeaderGroup::OnCombatControllerStarted>(this);
    ClientPlayerSendMoreCountChanged::RegisterListener<&LevelScreenHeaderGroup::OnSendMoreCountChanged>(this);
    PreClientSendMoreRequested::RegisterListener<&LevelScreenHeaderGroup::OnPreClientSendMoreRequested>(this);
    ClientLevelWillRestart::RegisterListener<&LevelScreenHeaderGroup::OnLevelWillRestart>(this);
    ClientPlayerHealthChanged::RegisterListener<&LevelScreenHeaderGroup::OnPlayerHealthChanged>(this);
}

void LevelScreenHeaderGroup::ShowRound(const char* text)
{
    _roundLabel->SetText(Translate(text, _roundNumber));
}

void LevelScreenHeaderGroup::OnPvpRoundChanged(const frames::RoundStartEventDataT& round)
{
    const auto isThere = [](bool there) { return there ? "True" : "False"; };
    const bool hasView = ServicesManager::Has<SimViewService>();
    if (!hasView || !_roundLabel || !_waveTimeSliderAnimator)
        Logger::Error("RoundStartEvent Failed because of missing element", Owner::Default,
                      {{"data", "True"},
                       {"SimViewService", isThere(hasView)},
                       {"MatchTimeRemaining", isThere(static_cast<bool>(_roundLabel))},
                       {"WaveTimeSliderAnimator", isThere(static_cast<bool>(_waveTimeSliderAnimator))}});
    if (!hasView || !Battle::IsLocalPlayer(round.PlayerHandle)) return;
    const bool isLast = round.Duration <= 0;
    _roundElapsed = 0;
    _roundDuration = isLast ? 0 : round.Duration - explosionTime;
    ShowRound(isLast ? "Final" : "Round {0}");
    _roundNumber++;
    if (isLast)
    {
        SetShown(_waveTimeSliderAnimator, false);
        return;
    }
    Play(_waveTimeSliderAnimator, "PvpTimerAnimIn");
    ShowSendMore(true);
}

void LevelScreenHeaderGroup::OnCombatControllerStarted(const frames::CombatControllerStartedEventDataT&)
{
    if (Battle::View().GetCombatStats().IsSuddenDeath()) ShowRound("Final");
}

void LevelScreenHeaderGroup::OnSimTimeAdvanced(float seconds)
{
    if (_roundDuration <= 0) return;
    const float before = _roundDuration - _roundElapsed;
    _roundElapsed += seconds;
    const float left = _roundDuration - _roundElapsed;
    const auto passes = [&](float moment) { return before > moment && left <= moment; };

    _waveTimeSlider->SetValueSilently(1 - std::clamp(_roundElapsed / _roundDuration, 0.0f, 1.0f));
    if (passes(explosionTime)) Play(_waveTimeSliderAnimator, "PvpTimerExplode");
    if (passes(Constants().GetPvpRoundEndSendMoreDisable())) ShowSendMore(false);
    if (!passes(0.01f)) return;
    OnCamShake::Fire(1, this);
    TargetingInfo middle;
    middle.Init(Vec3());
    The<VfxService>().Spawn("vfx_PvP_wave_clear", middle, {.lifetime = 10});
}

void LevelScreenHeaderGroup::ShowSendMore(bool isShown)
{
    if (std::exchange(_sendMoreShown, isShown) != isShown)
        Play(_sendMoreAnimator, isShown ? "PvpSurgeSlideIn" : "PvpSurgeSlideOut");
}

void LevelScreenHeaderGroup::OnPreClientSendMoreRequested()
{
    Play(_leftSendMoreAnimator, "pvp_surge_anim_left");
    ShowStair(Battle::View().IsMirrored() ? data::PathEnum::GroundedB : data::PathEnum::GroundedA);
}

void LevelScreenHeaderGroup::OnSendMoreCountChanged(PlayerView& player)
{
    if (player.IsLocalPlayer() || player.SendMoreCount() == 0) return;
    Play(_rightSendMoreAnimator, "pvp_surge_anim_right");
    ShowStair(Battle::View().IsMirrored() ? data::PathEnum::GroundedA : data::PathEnum::GroundedB);
}

void LevelScreenHeaderGroup::ShowStair(data::PathEnum path) const
{
    const LevelMapView* map = Battle::View().GetMapView();
    const sim::Path* way = map ? map->TryGetPathById(path) : nullptr;
    if (!way) return;
    TargetingInfo start;
    start.Init(way->Points.front());
    The<VfxService>().Spawn("vfx_sendmore_stair", start, {.lifetime = 10});
}

void LevelScreenHeaderGroup::OnPlayerHealthChanged(PlayerView& player, int)
{
    const float threshold = SO_GameDefs::Current().LowHealthWarningPercentageThreshold;
    const GameplayLevelData* level = Battle::Level();
    const int start = level ? level->StartingHealth(player.PlayerIndex()) : 0;
    if (threshold <= 0 || start <= 0) return;
    const float share = static_cast<float>(player.Health()) / static_cast<float>(start);
    SetShown(player.IsLocalPlayer() ? _leftPlayerLowHealth : _rightPlayerLowHealth, share <= threshold);
}

void LevelScreenHeaderGroup::OnLevelWillRestart()
{
    _roundDuration = _roundElapsed = 0;
    _roundNumber = 1;
    SetShown(_leftPlayerLowHealth, false);
    SetShown(_rightPlayerLowHealth, false);
}
} // namespace battle
