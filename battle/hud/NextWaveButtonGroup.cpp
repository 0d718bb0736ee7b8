#include "battle/hud/NextWaveButtonGroup.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/Constants.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/enemies_generated.h"
#include "KeltoGameDataTypes/schema/waves_generated.h"
#include "ZorvikCore/Logger.h"
#include "battle/above/Contingencies.h"
#include "battle/client/GameEvents.h"
#include "battle/client/TickManager.h"
#include "battle/game/GameplayLoadingService.h"
#include "battle/hud/RunningBattle.h"
#include "engine/ui/Image.h"
#include "services/campaigns/EnemyUtility.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"

namespace battle
{
using namespace GameEvents;
using TutorialEvents::Contingency::ContingencySendMoreRequested;

REFLECT(NextWaveButtonGroup, engine::Component, Field(_sendMoreButton), Field(_sendMorePreviewIcon),
        Field(_sendMorePreviewDisabledIcon), Field(_stateOnContainer), Field(_stateOffContainer), Field(_onPressVfx),
        Field(_radialImage), Field(_sendMoreCharges), Field(_sendMoreChargesEnabled), Field(_sendMoreChargesDisabled))

void NextWaveButtonGroup::Initialize(bool isPvp)
{
    Deinitialize();
    Host()->SetActive(isPvp);
    SetShown(_onPressVfx, false);
    if (!isPvp) return;
    const ButtonAction send(this, [this] {
        SendMore();
        return DoneTask();
    });
    _sendMoreButton->SetNormalButtonAction(send);
    _sendMoreButton->SetDisabledButtonAction(send);
    _sendMoreButton->SetIsButtonDisabledDelegate(
        Delegate<bool()>::To<&NextWaveButtonGroup::IsSendMoreButtonDisabled>(this));
    _sendMoreButton->Show(true);
    SetUp().Forget();
}

Task<> NextWaveButtonGroup::SetUp()
{
    const auto turn = _setUps.Next();
    _emptyPip = co_await LoadToGroup<engine::Sprite>(_sendMoreChargesDisabled, "main_combat");
    _filledPip = co_await LoadToGroup<engine::Sprite>(_sendMoreChargesEnabled, "main_combat");
    if (!turn.IsLatest()) co_return; // the screen has gone meanwhile
    OnGameTick::RegisterListener<&NextWaveButtonGroup::OnTick>(this);
    ClientCombatControllerStartedEvent::RegisterListener<&NextWaveButtonGroup::OnCombatControllerStarted>(this);
    ClientCombatStepAdvancedEvent::RegisterListener<&NextWaveButtonGroup::OnNextCombatStep>(this);
    ClientPlayerSendMoreChargesChanged::RegisterListener<&NextWaveButtonGroup::OnSendMoreChargesChanged>(this);
    if (PlayerView* player = Battle::LocalPlayer()) OnSendMoreChargesChanged(*player);
    ReadSendMoreWave();
    OnTick(0);
}

void NextWaveButtonGroup::Deinitialize()
{
    (void)_setUps.Next();
    OnGameTick::UnregisterListener<&NextWaveButtonGroup::OnTick>(this);
    ClientCombatControllerStartedEvent::UnregisterListener<&NextWaveButtonGroup::OnCombatControllerStarted>(this);
    ClientCombatStepAdvancedEvent::UnregisterListener<&NextWaveButtonGroup::OnNextCombatStep>(this);
    ClientPlayerSendMoreChargesChanged::UnregisterListener<&NextWaveButtonGroup::OnSendMoreChargesChanged>(this);
}

void NextWaveButtonGroup::OnCombatControllerStarted(const frames::CombatControllerStartedEventDataT& data)
{
    const bool hasView = ServicesManager::Has<SimViewService>(), hasGame = ServicesManager::Has<GameController>();
    const GameplayLevelData* level = hasGame ? Battle::Level() : nullptr;
    if (!hasView || !level || !_sendMoreButton)
    {
        const auto isThere = [](bool there) { return there ? "True" : "False"; };
        return Logger::Error("RoundStartEvent Failed because of missing element", Owner::Default,
                             {{"data", "True"},
                              {"SimViewService", isThere(hasView)},
                              {"GameplayLoadingService", isThere(ServicesManager::Has<GameplayLoadingService>())},
                              {"GameController", isThere(hasGame)},
                              {"GameControllerData", isThere(level)},
                              {"SendMoreButton", isThere(static_cast<bool>(_sendMoreButton))}});
    }
    if (!Battle::IsLocalPlayer(data.PlayerHandle)) return;
    Host()->SetActive(!Battle::View().GetCombatStats().IsSuddenDeath()); // then, waves come without being called
    _sendMoreButton->Show(level->IsPvp());
}

// --- the button

bool NextWaveButtonGroup::IsSendMoreButtonDisabled() const
{
    const PlayerView* player = Battle::LocalPlayer();
    return !player || player->SendMoreCharges() < 1;
}

void NextWaveButtonGroup::OnTick(float)
{
    const PlayerView* player = Battle::LocalPlayer();
    if (!player) return;
    _radialImage->SetFillAmount(player->PercentToNextSendMoreCharge());
    _sendMoreButton->Refresh();
    SetShown(_stateOffContainer, IsSendMoreButtonDisabled());
    SetShown(_stateOnContainer, !IsSendMoreButtonDisabled());
}

void NextWaveButtonGroup::SendMore()
{
    if (ContingencySendMoreRequested::HasListeners())
    {
        ContingencySendMoreRequested::Fire(); // a tutorial replaces the call
        return;
    }
    const bool isRefused = IsSendMoreButtonDisabled();
    if (PlayerView* player = Battle::LocalPlayer()) player->ClientSideSendMore();
    if (isRefused) return; // no enemies come, so the button shows no effect
    SetShown(_onPressVfx, false);
    SetShown(_onPressVfx, true);
    PreClientSendMoreRequested::Fire();
}

void NextWaveButtonGroup::OnSendMoreChargesChanged(PlayerView& player)
{
    if (!player.IsLocalPlayer()) return;
    const int most = Constants().GetPvpSendMoreMaxCharges();
    for (std::size_t i = 0; i < _sendMoreCharges.size(); i++)
    {
        engine::Image* pip = _sendMoreCharges[i].Get();
        if (!pip) continue;
        pip->SetSprite(static_cast<int>(i) < player.SendMoreCharges() ? _filledPip : _emptyPip);
        pip->Host()->SetActive(static_cast<int>(i) < most && pip->GetSprite());
    }
}

// --- the wave that would come

void NextWaveButtonGroup::OnNextCombatStep(const frames::CombatStepAdvancedEventDataT& data)
{
    if (Battle::IsLocalPlayer(data.PlayerHandle)) ReadSendMoreWave();
}

void NextWaveButtonGroup::ReadSendMoreWave()
{
    const auto* step = Battle::View().GetCombatStats().GetCurrentStep();
    const PlayerView* player = Battle::LocalPlayer();
    if (!step || !player) return;
    // If the step has no wave to send, that of the previous step remains.
    const auto side = static_cast<std::size_t>(player->PlayerIndex());
    if (side < step->SendMoreWaveDatas.size() && !step->SendMoreWaveDatas[side].Str().empty())
        _sendMoreWaveData = step->SendMoreWaveDatas[side];
    ShowPreview().Forget();
}

std::string NextWaveButtonGroup::GetPreviewAddress() const
{
    const auto& abGameData = The<AbGameDataService>();
    if (_sendMoreWaveData.empty()) return {};
    for (const data::EnemyWaveDataT* row : abGameData.GetItemList<SO_EnemyWaveData>(_sendMoreWaveData))
        if (!row->UnitSpawned.Str().empty())
        {
            const auto* enemy = Row<SO_EnemyData>(row->UnitSpawned);
            return enemy ? EnemyUtility::GetIcon(*enemy) : std::string();
        }
    return {};
}

Task<> NextWaveButtonGroup::ShowPreview()
{
    const auto turn = _previews.Next();
    std::string address = GetPreviewAddress();
    std::shared_ptr<const engine::Sprite> sprite;
    if (!address.empty()) sprite = co_await LoadToGroup<engine::Sprite>(std::move(address), "main_combat");
    if (!turn.IsLatest()) co_return;
    for (const auto& icon : {_sendMorePreviewIcon, _sendMorePreviewDisabledIcon})
        if (icon)
        {
            icon->SetSprite(sprite);
            icon->SetEnabled(sprite != nullptr);
        }
}
} // namespace battle
