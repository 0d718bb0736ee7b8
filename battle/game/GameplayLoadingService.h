#pragma once
// Brings a battle onto the screen, and takes it away again.
//
//     const auto data = LevelLoadData::LocalLoad("level_1_1", teamId, battleId);
//     co_await GameplayLoadingService::LoadAndPlayLevel(data);                // ends when the battle runs
//
// There is one at a time: another battle ends the one before. What can't be loaded is told to the player with a code,
// "E9S45", and only a restart leads on.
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
    std::string LocalTeamId;                                    // the team's id, or
    std::vector<HeroUniqueId> LocalHeroes;                      // its heroes
    std::shared_ptr<const gamemsg::MatchInfoT> RemoteMatchInfo; // of a match that a server runs
    std::shared_ptr<const AutoPlayServerLog> Recording;         // this battle is repeated, with its heroes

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

    std::string DisplayCode() const; // "E9S45"
};

// A tutorial hides the battle's interface, and shows it again.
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

    // The same in two steps, for callers who show something else meanwhile.
    static Task<LoadLevelResult> LoadLevel(LevelLoadData data);
    Task<> PlayLoadedLevel(Loaded onLoaded = {});

    float GetLoadProgress() const { return _loadProgress; } // from 0 to 1

    // Icons and abilities of heroes that menus show; false if one can't be had.
    static Task<bool> DownloadAndLoadHeroes(std::vector<std::shared_ptr<const HeroInstance>> heroes,
                                            std::string cacheGroup);

    // For the download of the first level.
    static std::vector<std::string> BuildAddressesRequiredForLevel(const GameplayLevelData& level,
                                                                   const std::vector<std::string>& heroIds,
                                                                   const std::vector<std::string>& enemyIds);

    // Ends the battle, and unloads all that was loaded for it.
    void Cleanup(bool destroyService);
    void OnDestroy() override { Cleanup(false); }

    // Shows an error after which only a restart of the game leads on. Ends when the player has read it.
    Task<> ShowRestartError(std::string titleKey, std::string bodyKey, std::string errorLogString,
                            std::string errorLogReason, std::string displayCode = {});

    void SetGameplayUiVisibilityRequest(GameplayUiVisibilityRequest request) { _uiVisibility = request; }
    GameplayUiVisibilityRequest GetGameplayUiVisibilityRequest() const { return _uiVisibility; }

    const data::AiLogicT* AiLogic() const { return _aiLogic; } // of the computer's player, or nothing

    void CalcLastLoadTimeStats(int& loadTimeMs, int& downloadTimeMs) const;

  private:
    enum class LoadingPercent : int; // the loading bar's percent when a step ends
    struct Load;                     // what one load works on

    static GameplayLoadingService* CreateGameplayLoadingService();
    Task<> LoadAndPlayLevelInternal(LevelLoadData data, Loaded onLoaded, bool showOverlay);
    Task<LoadLevelResult> LoadLevelInternal(LevelLoadData data);
    void OnUpdate();
    void OnLoadStepEnded(LoadingPercent percent);
    void OnDownloadStatusChanged(const DownloadStatus& status);

    // The steps of a load. Each says what went wrong, if something did.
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
    Ref<engine::SceneObject> _sceneRoot; // of the environment; asleep until the battle begins
    const data::AiLogicT* _aiLogic = nullptr;
    float _loadProgress = 0;
    double _loadSeconds = 0, _downloadSeconds = 0;
    GameplayUiVisibilityRequest _uiVisibility{};
    bool _isCleanedUp = false;
};
} // namespace battle
