#pragma once
// Loads, shows and unloads a battle.
//
//     const auto data = LevelLoadData::LocalLoad("level_1_1", teamId, battleId);
//     co_await GameplayLoadingService::LoadAndPlayLevel(data);                // ends when the battle runs
//
// There is one at a time: another battle ends the previous one. If loading fails, the player sees an error code
// such as "E9S45", and can only restart the game.
#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include "KeltoRules/BattleLog.h"
#include "ZorvikCore/Delegate.h"
#include "shell/LoadingEvents.h"

class GameplayLevelData;
struct HeroInstance;

namespace data
{
struct AiLogicT;
}

namespace engine
{
class Scene;
class SceneObject;
} // namespace engine

namespace gamemsg
{
struct MatchInfoT;
}

namespace battle
{
struct AutoPlayServerLog;
struct LevelScreenData; // battle/above/IBattleScreens.h

struct LevelLoadData
{
    std::string LvlId;
    bool RunAuto = false; // the battle plays itself, as it was won before
    std::string BattleId; // from the game server
    sim::GameMode Mode = sim::GameMode::SinglePlayer;
    std::string LocalTeamId;                                    // the id of the player's team, or
    std::vector<HeroUniqueId> LocalHeroes;                      // its heroes
    std::shared_ptr<const gamemsg::MatchInfoT> RemoteMatchInfo; // of a match that a server runs
    std::shared_ptr<const AutoPlayServerLog> Recording;         // the recorded battle to repeat, with its heroes

    bool IsRemote() const { return RemoteMatchInfo != nullptr; }
    std::vector<HeroUniqueId> LocalGetTeam() const;

    static LevelLoadData LocalLoad(std::string levelId, std::string teamId, std::string battleId, bool runAuto = false,
                                   sim::GameMode mode = sim::GameMode::SinglePlayer);
    static LevelLoadData LocalLoad(std::string levelId, std::vector<HeroUniqueId> heroes, std::string battleId,
                                   bool runAuto = false, sim::GameMode mode = sim::GameMode::SinglePlayer);
    static LevelLoadData RemoteLoad(std::string levelId, std::shared_ptr<const gamemsg::MatchInfoT> match);
};

struct LoadLevelResult
{
    enum class ErrorCode
    {
        Default,
        Exception,
        CommonVfxFailLoad,
        LocalPlayerDataNotSet,
        LocalSimInitFail,
        FailedFindLocalPlayer,
        BadRemoteLoginResponse,
        NoRemoteLoginResponse,
        FailedRemoteConnection,
        CouldNotLoadHeroes,
        CouldNotLoadEnemies,
        CouldNotLoadGameplayLevelData,
        FailedToGetAiLogic
    };

    bool success = false;
    std::string failReason;
    ErrorCode errorCode{};
    int step = 0;

    std::string DisplayCode() const; // such as "E9S45"
};

// A tutorial's request to hide the battle's interface, or to show it again.
enum class GameplayUiVisibilityRequest
{
    None,
    SetHidden,
    SetVisible
};

class GameplayLoadingService : public Service
{
  public:
    using Loaded = Delegate<void()>; // called when the battle begins; not if it can't be loaded

    GameplayLoadingService();
    ~GameplayLoadingService() override;

    static Task<> LoadAndPlayLevel(LevelLoadData data, Loaded onLoaded = {}, bool showOverlay = true);

    // These two steps do the same as LoadAndPlayLevel, for callers that show something else in between.
    static Task<LoadLevelResult> LoadLevel(LevelLoadData data);
    Task<> PlayLoadedLevel(Loaded onLoaded = {});

    float GetLoadProgress() const { return _loadProgress; } // from 0 to 1

    // Loads icons and abilities of heroes for menus; false if one is unavailable.
    static Task<bool> DownloadAndLoadHeroes(std::vector<std::shared_ptr<const HeroInstance>> heroes,
                                            std::string cacheGroup);

    // Returns the addresses of all assets that the level needs. Also used to download the first level in advance.
    static std::vector<std::string> BuildAddressesRequiredForLevel(const GameplayLevelData& level,
                                                                   const std::vector<std::string>& heroIds,
                                                                   const std::vector<std::string>& enemyIds);

    // Ends the battle, and unloads everything that was loaded for it.
    void Cleanup(bool destroyService);
    void OnDestroy() override { Cleanup(false); }

    // Shows an error that only a restart of the game resolves. Ends when the player has closed it.
    Task<> ShowRestartError(std::string titleKey, std::string bodyKey, std::string errorLogString,
                            std::string errorLogReason, std::string displayCode = {});

    void SetGameplayUiVisibilityRequest(GameplayUiVisibilityRequest request) { _uiVisibility = request; }
    GameplayUiVisibilityRequest GetGameplayUiVisibilityRequest() const { return _uiVisibility; }

    const data::AiLogicT* AiLogic() const { return _aiLogic; } // of the AI player, or null

    void CalcLastLoadTimeStats(int& loadTimeMs, int& downloadTimeMs) const;

  private:
    enum class LoadingPercent : int; // the loading bar's percent when a step ends
    struct Load;                     // the state of one load

    static GameplayLoadingService* CreateGameplayLoadingService();
    Task<> LoadAndPlayLevelInternal(LevelLoadData data, Loaded onLoaded, bool showOverlay);
    Task<LoadLevelResult> LoadLevelInternal(LevelLoadData data);
    void OnUpdate();
    void OnLoadStepEnded(LoadingPercent percent);
    void OnDownloadStatusChanged(const DownloadStatus& status);

    // The steps of a load. Each returns whether it has succeeded, or else what went wrong.
    Task<LoadLevelResult> MakeServices();
    Task<LoadLevelResult> ChooseHeroes();
    Task<LoadLevelResult> Download();
    Task<LoadLevelResult> LoadEnvironment();
    Task<LoadLevelResult> LoadUnits();
    Task<LoadLevelResult> MeetPlayers();
    Task<LoadLevelResult> MeetMatchPlayers();
    Task<LoadLevelResult> SetUpBattle();
    Task<LoadLevelResult> SetUpScreen();
    LoadLevelResult Failure(std::string reason, LoadLevelResult::ErrorCode code = {}, bool logs = true) const;
    LoadLevelResult ChooseOpponent(const std::string& logicId);

    Task<> StartMatch(Loaded onLoaded);
    Task<LevelScreenData> DescribePlayers();
    void UnloadGameplayScene();
    void PauseSenders(bool pause) const;

    std::unique_ptr<Load> _load;
    LevelLoadData _curLoadData;
    Ref<engine::Scene> _environment;
    Ref<engine::SceneObject> _sceneRoot; // root of the environment; inactive until the battle begins
    const data::AiLogicT* _aiLogic = nullptr;
    float _loadProgress = 0;
    double _loadSeconds = 0, _downloadSeconds = 0;
    GameplayUiVisibilityRequest _uiVisibility{};
    bool _isCleanedUp = false;
};
} // namespace battle
