#include "tutorial/TutorialService.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/schema/tutorials_generated.h"
#include "KeltoNetworking/game/tutorials_generated.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/TimeService.h"
#include "ZorvikCore/Words.h"
#include "battle/client/GameEvents.h"
#include "battle/visuals/CombatFloatyService.h"
#include "engine/assets/Template.h"
#include "net/ConnectionEvents.h"
#include "net/ServerCommunicator.h"
#include "services/Mark.h"
#include "services/above/ITutorialLoader.h"
#include "shell/EntryPoint.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/GameRunningService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ZorvikButton.h"
#include "tutorial/parts/Waits.h"
#include <algorithm>

namespace tutorial
{
REFLECT(TutorialTelemetryOrder, void, Field(InternalId), Field(SequenceName), Field(SequenceOrder), Field(StepNumber),
        Field(StepPartNumber), Field(StepPartType), Field(Description), Field(Version), Field(Flag))
REFLECT(SO_TutorialTelemetryOrder, void, Field(orders))
static const bool registered = engine::Assets::RegisterRecord<SO_TutorialTelemetryOrder>();

static const LoadsAtStart<&TutorialService::LoadOrder> order{"TutorialService-order"};
static const LoadsAtStart<&TutorialService::LoadHands> pools{"TutorialService-pools",
                                                             {.after = {"TutorialService-order"}}};
static const LoadsAtStart<&TutorialService::LoadRecords> records{"TutorialService-records",
                                                                 {.after = {"TutorialService-pools"}}};
static const LoadsAtStart<&TutorialService::InitTutorials> init{"TutorialService-init",
                                                                {.after = {"TutorialService-records"}}};

TutorialService::TutorialService()
{
    ServicesManager::Share<ITutorials>(this);
    net::SessionExpired::RegisterListener<&TutorialService::OnSessionExpired>(this);
    SessionRenewed::RegisterListener<&TutorialService::OnNewSession>(this);
    ForceEndTutorialsRequest::RegisterListener<&TutorialService::OnForceEnd>(this);
    battle::GameEvents::OnBattleEnd::RegisterListener<&TutorialService::OnBattleEnd>(this);
    TagEnableStateChanged::RegisterListener<&TutorialService::OnTaggerChanged>(this);
}

TutorialService::~TutorialService() = default;

// --- startup, and each new session

Task<TaskResult> TutorialService::LoadOrder(Ref<net::ServerCommunicator>)
{
    const auto table = co_await LoadToGroup<SO_TutorialTelemetryOrder>("tutorial_telemetry_order", "tutorial");
    if (table)
        for (const TutorialTelemetryOrder& row : table->orders)
        {
            _orders[row.InternalId] = row;
            if (row.Description == "battle_4_victory") EndOfMainline = row.SequenceOrder;
            if (row.Description == "battle_4_press_play") EndOfShort = row.SequenceOrder;
        }
    co_return TaskResult::Success(); // without the order, less is reported
}

// Preloads the dragging hand, so that it appears as soon as a tutorial needs it.
Task<TaskResult> TutorialService::LoadHands(Ref<net::ServerCommunicator>)
{
    co_await LoadToGroup<engine::Template>("tutorials-drag_hand", "tutorial");
    co_return TaskResult::Success();
}

Task<TaskResult> TutorialService::LoadRecords(Ref<net::ServerCommunicator> server)
{
    const auto reply = co_await server->GetTutorialRecords();
    _records.clear();
    for (std::size_t i = 0; i < std::min(reply->TutorialIds.size(), reply->TimesPlayed.size()); i++)
        _records[ToLower(reply->TutorialIds[i].Str())] = reply->TimesPlayed[i];
    for (const std::string& tutorialId : _untold) _records[tutorialId]++;
    _recordsCame->Set();
    co_return TaskResult::Success();
}

Task<TaskResult> TutorialService::InitTutorials(Ref<net::ServerCommunicator> server)
{
    co_await server->TutorialInit();
    co_return TaskResult::Success();
}

void TutorialService::OnNewSession(net::ServerCommunicator& server)
{
    LoadAgain(&server).Forget();
}

Task<> TutorialService::LoadAgain(Ref<net::ServerCommunicator> server)
{
    co_await LoadRecords(server);
    if (server) server->TutorialInit().Forget();
}

// --- what has been played

int TutorialService::GetTutorialRecords(const std::string& tutorialId) const
{
    const auto found = _records.find(ToLower(tutorialId));
    return found == _records.end() ? 0 : found->second;
}

bool TutorialService::IsTutorialNotComplete(const std::string& tutorialId) const
{
    return GetTutorialRecords(tutorialId) == 0;
}

void TutorialService::StartTutorialRecord(const std::string& tutorialId)
{
    Logger::Info("start tutorial", Owner::Default, {{"tutorial", tutorialId}}, ReportingMethod::LocalOnly);
    The<net::ServerCommunicator>().StartTutorialRecord(tutorialId).Forget();
}

void TutorialService::EndTutorialRecord(const std::string& tutorialId)
{
    _records[ToLower(tutorialId)]++; // at once; the server's numbers come with the next session
    Logger::Info("end tutorial", Owner::Default, {{"tutorial", tutorialId}}, ReportingMethod::LocalOnly);
    TellEnd(tutorialId).Forget();
}

bool TutorialService::ForgetTutorialRecord(const std::string& tutorialId)
{
    return _records.erase(ToLower(tutorialId)) > 0;
}

std::vector<std::string> TutorialService::PlayedTutorials() const
{
    std::vector<std::string> ids;
    for (const auto& [id, times] : _records) ids.push_back(id);
    return ids;
}

// Notes the end as untold until the server has answered: the next session may load its records before that.
Task<> TutorialService::TellEnd(std::string tutorialId)
{
    const auto untold = _untold.insert(ToLower(tutorialId));
    co_await The<net::ServerCommunicator>().EndTutorialRecord(tutorialId);
    _untold.erase(untold);
}

// --- what is playing

static bool IsPlaying(const TutorialRun& run)
{
    return run.Ended().IsRunning();
}

static bool IsPlaying(const Owned<TutorialRun>& run)
{
    return IsPlaying(*run);
}

bool TutorialService::IsAnyTutorialRunning() const
{
    const auto isFound = [](const auto& run) { return !run->Name().empty(); }; // a run without a tutorial has no name
    return std::ranges::any_of(_runs, [&](const auto& run) { return IsPlaying(run) && isFound(run); });
}

bool TutorialService::IsTutorialRunning(const std::string& id) const
{
    return std::ranges::any_of(_runs,
                               [&](const auto& run) { return IsPlaying(run) && ToLower(run->Name()) == ToLower(id); });
}

bool TutorialService::IsAnyHintPlaying() const
{
    return std::ranges::any_of(_runs, [](const auto& run) { return IsPlaying(run) && run->IsHint(); });
}

double TutorialService::SecondsSinceLastHint() const
{
    return MainLoop::GameTime() - _lastHintAt;
}

bool TutorialService::IsAnyContingencyRunning() const
{
    const auto keepsHeroes = [](const auto& part) {
        const bool isMeant = part->type == StepPartTypes::WaitForEventOnGameStateChanged; // wants a hero to be placed
        return part->common.pausesGame && !isMeant;
    };
    return std::ranges::any_of(
        _runs, [&](const auto& run) { return run->IsHint() && std::ranges::any_of(run->RunningParts(), keepsHeroes); });
}

bool TutorialService::PausesBattle() const
{
    return std::ranges::any_of(_runs, [](const auto& run) {
        return std::ranges::any_of(run->RunningParts(), [](const auto& part) { return part->common.pausesGame; });
    });
}

bool TutorialService::TakesTouches() const
{
    return std::ranges::any_of(_runs, [](const auto& run) { return run->IsBlocking(); });
}

// --- which tutorial is due

static bool IsMet(const Text& conditions, bool& hadError)
{
    return The<ConditionsChecker>().HasMetAllConditions(conditions, true, {}, &hadError);
}

TutorialService::Choice TutorialService::FindTutorial(const std::string& key, const std::string& screen,
                                                      TutorialChoice choice, const TutorialService& service)
{
    Choice found;
    const auto rows = The<AbGameDataService>().GetItemList<SO_TutorialsData>(screen, false);
    found.context =
        rows.empty() ? "Tutorial csv does not contain this screenId" : "Matched no id/conditions in data list";
    for (const data::TutorialsDataT* row : rows)
    {
        bool hadError = false;
        if (!row->Key || ToLower(row->Key.Str()) != ToLower(key) || !IsMet(row->Conditions, hadError)) continue;
        if (hadError)
        {
            found.context = "Data list condition check had error: " + row->Conditions.Str();
            continue;
        }
        const Text& address = choice == TutorialChoice::Secondary ? row->SecondaryAddressableID : row->AddressableID;
        const int played = service.GetTutorialRecords(address.Str());
        if (played < 1 || !row->PlaysOnlyOnce)
            return address.Str().empty() ? found : Choice{row, address.Str(), {}}; // later rows don't apply
        found.context = Format("Played {0} already, set to onlyPlayOnce", played);
    }
    return found;
}

bool TutorialService::HasTutorial(const std::string& key, const std::string& screen) const
{
    return FindTutorial(key, screen, TutorialChoice::Primary, *this).row;
}

TutorialStart TutorialService::CheckLoadTutorial(ITutorialLoader& loader, std::string key, TutorialChoice choice)
{
    if (loader.SkipTutorialCheck())
    {
        Logger::Warning("Skipped over tutorial", Owner::Default,
                        {{"screen", loader.TutorialScreen()}, {"tutorial", key}}, ReportingMethod::LocalOnly);
        return {DoneTask(false), DoneTask()};
    }
    TutorialRun& run = Add({.style = loader.TutorialStyle()});
    const Task<> ended = run.Ended();
    return {StartFor(&run, std::move(key), loader.TutorialScreen(), choice), ended};
}

// Waits for the records first: while a session is being renewed, it isn't known what has been played.
Task<bool> TutorialService::StartFor(Ref<TutorialRun> run, std::string key, std::string screen, TutorialChoice choice)
{
    co_await _recordsCame->Get();
    if (!run) co_return false;
    const Choice found = FindTutorial(key, screen, choice, *this);
    if (found.row && !IsTutorialRunning(found.address)) // two screens may ask at once
    {
        run->SetTutorial(found.address, found.row->SavesState || found.row->PlaysOnlyOnce);
        if (found.row->BlocksOtherTutorials) run->Lock();
        co_return co_await Start(run);
    }
    if (screen == "ui-screen-level" && key >= "campaign_01_01" && key <= "campaign_01_07")
        Logger::Warning("There is no addressableToLoad", Owner::Default,
                        {{"isSecondary", choice == TutorialChoice::Secondary ? "True" : "False"},
                         {"tutorial", key},
                         {"ScreenId", screen},
                         {"Context", found.context}});
    GiveUp(*run.Get());
    co_return false;
}

// --- playing

TutorialRun& TutorialService::Add(TutorialRun::Options options)
{
    _runs.push_back(Make<TutorialRun>(std::move(options)));
    return *_runs.back();
}

TutorialStart TutorialService::Play(std::string address, std::string checkpoint)
{
    return Play({.name = std::move(address), .checkpoint = std::move(checkpoint), .writesRecord = true});
}

TutorialStart TutorialService::Play(TutorialRun::Options options)
{
    TutorialRun& run = Add(std::move(options));
    const Task<> ended = run.Ended();
    return {Start(&run), ended};
}

static bool HasCheckpoint(const Sequence& sequence, const std::string& checkpoint)
{
    const auto isIt = [&](const std::string& id) { return !id.empty() && ToLower(id) == ToLower(checkpoint); };
    return checkpoint.empty() || std::ranges::any_of(sequence.steps, [&](const Sequence::Step& step) {
               return isIt(step.id) ||
                      std::ranges::any_of(step.parts, [&](const auto& part) { return isIt(part.Common().id); });
           });
}

Task<bool> TutorialService::Start(Ref<TutorialRun> run)
{
    const std::string address = run->Name();
    const bool isRunning = ServicesManager::Has<GameRunningService>();
    if (!isRunning) Logger::Error("Attempted to Preload Tutorial Asset without GameRunning", Owner::Default);
    const auto sequence = isRunning ? co_await LoadToGroup<Sequence>(address, "tutorial") : nullptr;
    if (!run) co_return false;
    const std::string& checkpoint = run->GetOptions().checkpoint;
    if (isRunning && !sequence)
    {
        if (auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>())
            telemetry->SendCriticalError("Failed to Preload Tutorial Asset");
        Logger::Error("Failed to Preload Tutorial Asset", Owner::Default, {{"address", address}});
    }
    else if (sequence && !HasCheckpoint(*sequence, checkpoint))
        Logger::Error("Could not find tutorial restore", Owner::Default,
                      {{"Checkpoint ID", checkpoint}, {"address", address}});
    if (!sequence || !HasCheckpoint(*sequence, checkpoint))
    {
        GiveUp(*run.Get());
        co_return false;
    }
    if (run->GetOptions().style == ForceEndTutorialStyles::None) run->SetStyle(sequence->forceEndStyle);
    if (run->GetOptions().writesRecord) StartTutorialRecord(address);
    PlayToEnd(run, sequence).Forget();
    co_return true;
}

Task<> TutorialService::PlayToEnd(Ref<TutorialRun> run, std::shared_ptr<const Sequence> sequence)
{
    co_await run->Play(sequence);
    EndRecordOf(*run.Get());
    run->EndSequence();
    ForgetEndedRuns();
}

// Returns whether the game ends or restarts. A tutorial that this ends isn't recorded: it plays again next time.
static bool IsProgramEnding()
{
    return EntryPoint::IsRestartAskedFor() || EntryPoint::IsQuitting() || !ServicesManager::Has<GameRunningService>();
}

void TutorialService::EndRecordOf(const TutorialRun& run)
{
    if (IsProgramEnding() || !IsPlaying(run)) return;
    if (run.IsHint()) _lastHintAt = MainLoop::GameTime();
    if (run.GetOptions().writesRecord && IsTutorialNotComplete(run.Name())) EndTutorialRecord(run.Name());
}

void TutorialService::GiveUp(TutorialRun& run)
{
    run.EndSequence();
    ForgetEndedRuns();
}

void TutorialService::ForgetEndedRuns()
{
    std::vector<Owned<TutorialRun>> ended; // destroyed last: the end of a run may start or end others
    for (auto& run : _runs)
        if (!IsPlaying(run) && !run->Lasts()) ended.push_back(std::move(run));
    std::erase_if(_runs, [](const auto& run) { return !run; });
    _end.Tell();
}

// --- ending by force

void TutorialService::EndByForce(TutorialRun& run)
{
    Logger::Info("Sequence '" + run.Name() + "' force ending", Owner::Default, {}, ReportingMethod::LocalOnly);
    EndRecordOf(run);
    run.EndByForce();
    ForgetEndedRuns();
}

static bool IsMeant(const TutorialRun& run, ForceEndTutorialStyles styles)
{
    return static_cast<int>(run.GetOptions().style) & static_cast<int>(styles);
}

void TutorialService::EndByForce(const std::function<bool(const TutorialRun&)>& isMeant)
{
    if (IsProgramEnding()) return;
    std::vector<Ref<TutorialRun>> meant;
    for (const auto& run : _runs)
        if (isMeant(*run)) meant.emplace_back(run.get());
    for (const auto& run : meant)
        if (run) EndByForce(*run.Get());
}

// Ends tutorials by force. Hints always end too, or they would hold up the next battle.
void TutorialService::OnForceEnd(ForceEndTutorialStyles styles)
{
    EndByForce([styles](const TutorialRun& run) { return run.IsHint() || IsMeant(run, styles); });
}

static bool AwaitsDefeat(const TutorialRun& run)
{
    return std::ranges::any_of(run.RunningParts(), [](const auto& part) {
        return part->type == StepPartTypes::WaitForEventOnGameOver ||
               part->type == StepPartTypes::WaitForEventOnDefeatRefundHidden;
    });
}

// Ends the hints of a battle that is over, and the tutorials of one that is lost, or that the player has left: their
// advice is no longer useful.
void TutorialService::OnBattleEnd(const data::LevelDataT*, const sim::BattleLog& log)
{
    EndByForce([hasWon = HasWon(log)](const TutorialRun& run) {
        return run.IsHint() || (!hasWon && IsMeant(run, ForceEndTutorialStyles::Combat) && !AwaitsDefeat(run));
    });
}

// --- reports to the game server

void TutorialService::OnPartCompleted(const TutorialRun& run, const RunningPart& part)
{
    const auto known = _orders.find(part.internalId);
    if (known != _orders.end())
        Report(known->second, part);
    else if (run.IsHint())
        Report({.SequenceName = run.Name(), .StepPartType = part.type, .Description = part.common.id}, part);
}

void TutorialService::Report(const TutorialTelemetryOrder& order, const RunningPart& part)
{
    Logger::Verbose(Format("[Tutorial] #{0} <\t({1}%)\t{2}\t{3}\t{4}", order.SequenceOrder,
                           EndOfMainline > 0 ? order.SequenceOrder * 100 / EndOfMainline : 0, part.internalId,
                           ToText(order.StepPartType), order.Description),
                    Owner::Default);
    _telemetry.push_back({order.SequenceOrder, TimeService::UTCNow(), part.internalId, ToText(order.StepPartType),
                          order.Description, order.SequenceName, order.Flag,
                          static_cast<int>(part.common.telemetryStyle)});
    if (!_isSending) SendTelemetry().Forget();
}

Task<> TutorialService::SendTelemetry()
{
    constexpr double pause = 3; // seconds between two requests
    const Mark sending(_isSending);
    while (!_telemetry.empty())
    {
        co_await Delay(std::max(0.0, _sentAt + pause - MainLoop::GameTime()));
        _sentAt = MainLoop::GameTime();
        gamemsg::TutorialTelemetryRequestT request;
        for (const Telemetry& part : std::exchange(_telemetry, {}))
        {
            request.Orders.push_back(part.order);
            request.Times.emplace_back(std::to_string(part.time.FileTime()));
            request.InternalIds.emplace_back(part.internalId);
            request.PartTypes.emplace_back(part.partType);
            request.Descriptions.emplace_back(part.description);
            request.SequenceNames.emplace_back(part.sequenceName);
            request.Flags.emplace_back(part.flag);
            request.TelemetryStyleFlags.push_back(part.style);
        }
        The<net::ServerCommunicator>().SendTutorialTelemetryRequest(request).Forget();
    }
}

// --- tooltips on the battle's screen

void TutorialService::OnTaggerChanged(Tagger& tagger, bool isThere)
{
    static const std::map<Tag, const char*> texts{{Tag::Level_DeploymentContainer_Tooltip, "ui_tooltip_cp_counter"},
                                                  {Tag::Level_BaseHealth_Tooltip, "ui_tooltip_gate_health"},
                                                  {Tag::Level_EnemyCounter_Tooltip, "ui_tooltip_enemies_left"}};
    const auto text = texts.find(tagger.GetTag());
    auto* tagged = isThere && text != texts.end() ? dynamic_cast<TaggedButton*>(&tagger) : nullptr;
    if (!tagged || !tagged->Button()) return;
    tagged->Button()->SetActionCallback([tag = text->first, key = text->second] {
        if (auto* floaties = ServicesManager::Get<battle::CombatFloatyService>()) floaties->Tell(tag, key);
        return DoneTask();
    });
}
} // namespace tutorial
