#pragma once
// Knows which tutorials the player has played and which are playing now, and reports them to the game server.
//
// Screens use services/above/ITutorials.h; this header is for the tutorials themselves.
#include "ZorvikCore/Change.h"
#include "ZorvikCore/DateTime.h"
#include "services/GameService.h"
#include "services/above/ITutorials.h"
#include "toolkit/ui/Tagger.h"
#include "tutorial/TutorialRun.h"
#include <deque>
#include <set>

namespace data
{
struct LevelDataT;
struct TutorialsDataT;
} // namespace data

namespace sim
{
struct BattleLog;
}

namespace tutorial
{
// Never fired, only a marker: it has a listener while a tutorial that blocks others is playing.
struct TutorialLock : Event<TutorialLock>
{
};

// A part of a tutorial that is reported, and its place among all reported parts.
struct TutorialTelemetryOrder
{
    RECORD(TutorialTelemetryOrder)
    std::string InternalId, SequenceName;
    int SequenceOrder = 0, StepNumber = 0, StepPartNumber = 0;
    StepPartTypes StepPartType{};
    std::string Description;
    int Version = 0;
    std::string Flag;
};

struct SO_TutorialTelemetryOrder : engine::Asset
{
    RECORD(SO_TutorialTelemetryOrder)
    std::vector<TutorialTelemetryOrder> orders;
};

class TutorialService : public GameService, public ITutorials
{
  public:
    TutorialService();
    ~TutorialService() override;

    // --- startup
    Task<TaskResult> LoadOrder(Ref<net::ServerCommunicator> server);
    Task<TaskResult> LoadHands(Ref<net::ServerCommunicator> server);
    Task<TaskResult> LoadRecords(Ref<net::ServerCommunicator> server);
    Task<TaskResult> InitTutorials(Ref<net::ServerCommunicator> server);

    // --- for everybody
    int GetTutorialRecords(const std::string& tutorialId) const override;
    bool IsTutorialNotComplete(const std::string& tutorialId) const override;
    bool IsAnyTutorialRunning() const override;
    bool IsTutorialRunning(const std::string& id) const override;
    bool IsAnyContingencyRunning() const override;
    bool PausesBattle() const override;
    bool TakesTouches() const override;
    bool HasTutorial(const std::string& key, const std::string& screen) const override;
    TutorialStart CheckLoadTutorial(ITutorialLoader& loader, std::string key, TutorialChoice choice) override;
    TutorialStart Play(std::string address, std::string checkpoint) override;

    // --- for tutorials
    void StartTutorialRecord(const std::string& tutorialId);
    void EndTutorialRecord(const std::string& tutorialId);
    bool ForgetTutorialRecord(const std::string& tutorialId); // until the next session; false if it wasn't played
    std::vector<std::string> PlayedTutorials() const;         // in lowercase
    bool IsAnyHintPlaying() const;
    double SecondsSinceLastHint() const;
    Task<> NextEnd() { return _end.Next(); } // of any tutorial or hint
    TutorialStart Play(TutorialRun::Options options);
    void OnPartCompleted(const TutorialRun& run, const RunningPart& part);
    void EndByForce(TutorialRun& run); // the tutorial counts as played
    void ForgetEndedRuns();

    int EndOfMainline = 0, EndOfShort = 0; // the last part of each, by its number among all reported parts

  private:
    struct Choice
    {
        const data::TutorialsDataT* row = nullptr;
        std::string address;
        std::string context; // why there is no tutorial
    };

    static Choice FindTutorial(const std::string& key, const std::string& screen, TutorialChoice choice,
                               const TutorialService& service);
    Task<bool> StartFor(Ref<TutorialRun> run, std::string key, std::string screen, TutorialChoice choice);
    Task<bool> Start(Ref<TutorialRun> run);
    Task<> PlayToEnd(Ref<TutorialRun> run, std::shared_ptr<const Sequence> sequence);
    TutorialRun& Add(TutorialRun::Options options);
    void EndRecordOf(const TutorialRun& run);
    void GiveUp(TutorialRun& run);

    void EndByForce(const std::function<bool(const TutorialRun&)>& isMeant);
    void OnForceEnd(ForceEndTutorialStyles styles);
    void OnBattleEnd(const data::LevelDataT*, const sim::BattleLog& log);
    void OnSessionExpired()
    {
        if (_recordsCame->IsSet()) _recordsCame.emplace();
    }
    void OnNewSession(net::ServerCommunicator& server);
    void OnTaggerChanged(Tagger& tagger, bool isThere);
    Task<> LoadAgain(Ref<net::ServerCommunicator> server);
    Task<> TellEnd(std::string tutorialId);
    Task<> SendTelemetry();
    void Report(const TutorialTelemetryOrder& order, const RunningPart& part);

    struct Telemetry
    {
        int order = 0;
        DateTime time;
        std::string internalId, partType, description, sequenceName, flag;
        int style = 0;
    };

    std::optional<Completion<>> _recordsCame{std::in_place}; // a new one while a session is renewed
    std::map<std::string, int> _records;                     // how often each was played to its end, by lowercase name
    std::multiset<std::string> _untold;                      // tutorials whose end the server may not know of yet
    std::vector<Owned<TutorialRun>> _runs;                   // in the order of their start
    std::map<std::string, TutorialTelemetryOrder> _orders;   // by InternalId
    std::deque<Telemetry> _telemetry;
    Change _end;
    double _sentAt = -1000, _lastHintAt = -1000; // in game time
    bool _isSending = false;
};
} // namespace tutorial
