#include "KeltoSimulation/GameSim.h"
#include "KeltoGameDataTypes/runtime/LevelUtility.h"
#include "KeltoGameDataTypes/schema/levels_generated.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/SimContext.h"
#include "KeltoSimulation/battle/AiPlayer.h"

namespace sim
{
GameSim::GameSim(const IGameDataProvider& gameData, const IHasAbDataConfig& abTests, const EnvSettings& settings)
    : _context(std::make_unique<SimContext>(settings, gameData, abTests))
{
}

GameSim::~GameSim() = default;

SimInitResultData GameSim::Init(const SimInitData& data)
{
    int stage = 0;
    try
    {
        return SetUp(data, stage);
    }
    catch (...)
    {
        std::string aiLogicId;
        for (const SimInitPlayerInfo& info : data.players)
            if (aiLogicId.empty()) aiLogicId = info.aiLogicId;
        Logger::Exception(std::current_exception(), "Exception in GameSim Init", Owner::Tag10,
                          {{"debug", std::to_string(stage)}, {"aiLogicId", aiLogicId}});
        throw;
    }
}

// `stage` tells the log how far this got if it fails: 0 the level, 2 and 5 each player, 6 the battlefield.
SimInitResultData GameSim::SetUp(const SimInitData& data, int& stage)
{
    if (data.players.size() != (data.mode == GameMode::SinglePlayer ? 1 : 2)) return {};
    const auto* level = _context->GetAbGameDataFetcher().GetItem<SO_LevelData>(data.levelId);
    if (!level)
    {
        Logger::Error("There is no such level", Owner::Tag10, {{"levelId", data.levelId}});
        return {};
    }
    if (!LevelUtility::GetGameplayLevelData(data.levelId, _context->GetAbGameDataFetcher(), true)) return {};

    SimInitResultData result;
    std::vector<std::unique_ptr<Player>> players;
    for (const SimInitPlayerInfo& info : data.players)
    {
        stage = 2;
        PlayerSetup setup;
        setup.playerId = info.playerId;
        setup.playerIndex = static_cast<int>(players.size());
        setup.playerHandle = _playerIds.Next([](PlayerHandle) { return false; });
        setup.hostilityGroup = info.hostilityGroup;
        setup.levelId = data.levelId;
        setup.heroes = HeroUtility::NormalizeHeroProgression(info.heroes, *level, _context->GetGameDataProvider());
        setup.heroLimit = PlayerUtility::GetHeroDeployCap(data.levelId, data.stars < 1, setup.playerIndex,
                                                          _context->GetAbGameDataFetcher());
        result.playerInitData.push_back(
            {setup.playerId, setup.playerIndex, info.aiLogicId, setup.playerHandle, setup.heroes});
        stage = 5;
        if (info.aiLogicId.empty())
            players.push_back(std::make_unique<Player>(*_context, std::move(setup)));
        else
            players.push_back(std::make_unique<AiPlayer>(*_context, std::move(setup), info.aiLogicId));
    }

    stage = 6;
    result.success = _context->GetSimController().Init(data.levelId, data.mode, std::move(players));
    return result;
}

void GameSim::Start(const BattleStart& start, EndCallback onEnd)
{
    _onEnd = std::move(onEnd);
    _context->GetSimController().Start(start);
}

void GameSim::Restart(const BattleStart& start, EndCallback onEnd)
{
    _onEnd = std::move(onEnd);
    _context->GetSimController().Restart(start);
}

void GameSim::Tick()
{
    const IMasterClientTimeSettings& settings = _context->GetEnvSettings().TimeSettings;
    if (settings.GetMasterClientTickPref() == TickModePreferences::Paused) return;
    if (GetSimState() == SimControllerState::GameOver) return;
    _context->Tick();
    if (GetSimState() == SimControllerState::GameOver) FinalizeGameEnd();
}

void GameSim::ForceEndSim(BattleEndReason reason, const std::vector<PlayerHandle>& winners)
{
    _context->GetSimController().EndGame(reason, winners);
    _context->Tick(SimContext::Commands::Wait);
    FinalizeGameEnd();
}

void GameSim::FinalizeGameEnd()
{
    if (_context->GetEnvSettings().ProduceSimUpdaterReport) _context->GetSimViewCollectionSystem().LogReport();
    const EndCallback onEnd = _onEnd;
    const BattleEndData end = _context->GetSimController().GetGameEndData();
    if (onEnd) onEnd(end);
}

SimControllerState GameSim::GetSimState() const
{
    return _context->GetSimController().GetState();
}

void GameSim::PushInputFrame(std::span<const std::uint8_t> frame)
{
    _context->GetSimInputProcessor().PushInput(frame);
}

void GameSim::SubscribeToViewUpdates(PlayerHandle player, ISimListener& listener)
{
    _context->GetSimViewCollectionSystem().SubscribeToViewUpdates(player, listener);
}

ISimContext& GameSim::GetContext() const
{
    return *_context;
}
} // namespace sim
