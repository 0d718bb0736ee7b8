#include "shell/ContentDownloadService.h"
#include "KeltoGameDataTypes/runtime/AbGameData.h"
#include "KeltoGameDataTypes/schema/presentation_generated.h"
#include "ZorvikCore/ClientBuild.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Engine.h"
#include "services/GameDefs.h"
#include "services/Mark.h"
#include "shell/AnalyticsService.h"
#include "shell/EntryPoint.h"
#include "shell/OverlayManager.h"
#include "shell/ZorvikTelemetryService.h"
#include "toolkit/LocalizationService.h"

namespace
{
struct ComesWithProgram : IContentSource
{
    struct Nothing : IContentDownload
    {
        bool IsDone() const override { return true; }
        bool HasFailed() const override { return false; }
        std::int64_t TotalBytes() const override { return 0; }
        std::int64_t DownloadedBytes() const override { return 0; }
    };

    bool SetAddress(const std::string&) override { return true; }
    Task<bool> Start() override { return DoneTask(true); }
    Task<std::int64_t> SizeOf(std::vector<std::string>) override { return DoneTask(std::int64_t()); }
    std::shared_ptr<IContentDownload> Download(const std::vector<std::string>&) override
    {
        return std::make_shared<Nothing>();
    }
    void ClearCache() override {}
};

// Seconds to wait before each further attempt.
constexpr double retryDelays[] = {0.5, 1, 2.5};

const char* YesNo(bool value)
{
    return value ? "True" : "False";
}

void LogHere(const char* what, LogFields fields = {})
{
    Logger::Info(what, Owner::Tag10, fields, ReportingMethod::LocalOnly);
}
} // namespace

ContentDownloadService::ContentDownloadService(std::shared_ptr<IContentSource> source)
    : _source(source ? std::move(source) : std::make_shared<ComesWithProgram>())
{
    constexpr const char* key = "content_of_build";
    const std::string build = std::string(ClientBuild::version) + "-" + ClientBuild::number;
    auto& preferences = engine::Engine::Current()->Part<engine::Preferences>();
    if (preferences.Text(key) == build) return;
    preferences.Set(key, build);
    preferences.Save();
    _source->ClearCache();
}

bool ContentDownloadService::OnGotConfig(const std::string& address)
{
    _cdnAddress = address;
    _hasValidCdnAddress = _source->SetAddress(address);
    return _hasValidCdnAddress;
}

Task<bool> ContentDownloadService::UpdateCatalog()
{
    if (!_isStarted) _isStarted = co_await _source->Start();
    if (!_isStarted) Logger::Error("Updating Catalog", Owner::Tag10, {{"step", "init failed"}});
    co_return _isStarted;
}

// --- how much is missing

Task<std::int64_t> ContentDownloadService::CheckDownloadSize(Addresses addresses)
{
    return _source->SizeOf(std::move(addresses));
}

Task<bool> ContentDownloadService::DoesRequiresDownload(Addresses addresses)
{
    co_return co_await CheckDownloadSize(std::move(addresses)) > 0;
}

Task<std::int64_t> ContentDownloadService::GetFirstLevelDownloadSize()
{
    if (!_firstLevelDownloadSize && FirstLevelAddresses)
        _firstLevelDownloadSize = co_await CheckDownloadSize(FirstLevelAddresses());
    co_return _firstLevelDownloadSize.value_or(0);
}

// --- with the player waiting

Task<bool> ContentDownloadService::DownloadDependencies(std::string address)
{
    return DownloadDependencies(address.empty() ? Addresses() : Addresses{std::move(address)});
}

Task<bool> ContentDownloadService::DownloadDependencies(Addresses addresses)
{
    if (addresses.empty()) co_return true;
    const std::string first = addresses.front();
    const bool hasToWait = _isForegroundDownloading;
    while (_isForegroundDownloading)
    {
        if (EntryPoint::IsQuitting()) co_return false;
        co_await _foregroundChange.Next();
    }
    const Mark running(_isForegroundDownloading, _foregroundChange);
    LogHere("Foreground Download Starting", {{"first_addressable", first}, {"waited", YesNo(hasToWait)}});
    const bool isDone = co_await DownloadWithRetries(std::move(addresses), Purpose::PlayerWaits);
    LogHere("Foreground Download Ended", {{"first_addressable", first}, {"result", YesNo(isDone)}});
    co_return isDone;
}

static void Tell(const char* what, bool isForeground)
{
    auto* telemetry = ServicesManager::Get<ZorvikTelemetryService>();
    if (telemetry && isForeground) telemetry->SendCriticalError(what);
}

// Makes up to four attempts. When they all fail, the player is asked to try again; a download for later returns.
Task<bool> ContentDownloadService::DownloadWithRetries(Addresses addresses, Purpose purpose)
{
    const bool isForeground = purpose == Purpose::PlayerWaits;
    const LogFields fields{
        {"first_addressable", addresses.front()}, {"cdn", _cdnAddress}, {"isBackgroundDownload", YesNo(!isForeground)}};
    if (!_hasValidCdnAddress)
    {
        Logger::Error("Downloading Addressable before CDN", Owner::Tag10,
                      {{"addressable", addresses.front()}, {"count", std::to_string(addresses.size())}});
        co_return false;
    }
    DownloadStatus status{.addressableName = addresses.front(),
                          .isPreload = !isForeground,
                          .totalFile = static_cast<std::uint32_t>(addresses.size())};
    for (bool hasFailed = false; !EntryPoint::IsQuitting(); hasFailed = true)
    {
        bool isDone = co_await TryToDownload(addresses, status);
        for (std::size_t retry = 0; !isDone && retry < std::size(retryDelays) && !EntryPoint::IsQuitting(); retry++)
        {
            Logger::Info(
                "Download retrying", Owner::Tag10,
                {{"first_addressable", addresses.front()}, {"cdn", _cdnAddress}, {"retry", std::to_string(retry + 1)}});
            status.isDownloadStalled = true;
            DownloadStatusChanged::Fire(status);
            status.isDownloadStalled = false;
            co_await Delay(retryDelays[retry]);
            isDone = co_await TryToDownload(addresses, status);
        }
        if (EntryPoint::IsQuitting()) break;
        if (isDone && hasFailed)
        {
            Logger::Info("Download failed recovered", Owner::Tag10, fields);
            Tell("Download fail recovered", isForeground);
        }
        if (isDone) co_return true;
        DownloadStatusChanged::Fire(status); // for listeners, the download has stopped here
        Logger::Error("Download failed", Owner::Tag10, fields);
        Tell("Download failed", isForeground);
        const Ref<OverlayManager> overlays = ServicesManager::Get<OverlayManager>();
        if (!isForeground || !overlays) co_return false;
        co_await overlays->ShowDownloadFailed("addressable id: " + addresses.front());
    }
    co_return false;
}

// A download whose size can't be determined, or that can't start, has failed too, and is retried.
Task<bool> ContentDownloadService::TryToDownload(Addresses addresses, DownloadStatus status)
{
    const std::string first = addresses.front();
    try
    {
        co_return co_await Download(std::move(addresses), std::move(status));
    }
    catch (const std::exception&)
    {
        Logger::Exception(std::current_exception(), "Issue while downloading addressable", Owner::Tag10,
                          {{"first_addressable", first}});
        co_return false;
    }
}

Task<bool> ContentDownloadService::Download(Addresses addresses, DownloadStatus status)
{
    status.totalBytes = co_await _source->SizeOf(addresses);
    if (status.totalBytes < 1) co_return true;
    const double start = Clock::Seconds();
    if (_logDownloading) LogHere("DownloadStatus Asset: Started", {{"first_addressable", addresses.front()}});
    const auto download = _source->Download(addresses);
    const auto type = status.isPreload ? DownloadOverlayType::Mini : DownloadOverlayType::FullScreen;
    const Ref<OverlayManager> overlays = ServicesManager::Get<OverlayManager>();
    if (overlays) co_await overlays->ShowDownloadOverlay(type);
    if (!status.isPreload)
    {
        _lastDownloadBPSUpdate = start;
        _totalBytesDownloadedAtLastUpdate = 0;
    }
    while (!download->IsDone() && !EntryPoint::IsQuitting())
    {
        status.bytesDownloaded = std::min(download->DownloadedBytes(), status.totalBytes);
        DownloadStatusChanged::Fire(status);
        if (!status.isPreload) MeasureSpeed(download->DownloadedBytes());
        co_await NextFrame();
    }
    if (!status.isPreload) _avgDownloadBytesPerSec = -1;
    if (_logDownloading)
        LogHere("DownloadStatus Asset: Finished",
                {{"first_addressable", addresses.front()}, {"status", download->HasFailed() ? "Failed" : "Succeeded"}});
    if (overlays) overlays->HideDownloadOverlay(type);
    if (!download->IsDone() || download->HasFailed()) co_return false;

    status.bytesDownloaded = status.totalBytes;
    status.filesDownloaded = status.totalFile;
    DownloadStatusChanged::Fire(status);
    if (auto* analytics = ServicesManager::Get<AnalyticsService>())
        for (const auto& address : addresses)
            analytics->SendDownloadBundle(address, status.totalBytes, Clock::Seconds() - start);
    co_return true;
}

void ContentDownloadService::MeasureSpeed(std::int64_t downloadedBytes)
{
    const double now = Clock::Seconds(), passed = now - _lastDownloadBPSUpdate;
    if (passed < 1) return;
    const std::int64_t bytes = downloadedBytes - std::exchange(_totalBytesDownloadedAtLastUpdate, downloadedBytes);
    _avgDownloadBytesPerSec = static_cast<double>(bytes) / passed;
    _lastDownloadBPSUpdate = now;
    Logger::Verbose(Format("Download Speed is {0}, {1} over {2}, threshold is {3}", _avgDownloadBytesPerSec, bytes,
                           passed, _slowDownloadBytesPerSecThreshold),
                    Owner::Tag10);
}

bool ContentDownloadService::HasSlowDownload() const
{
    return _avgDownloadBytesPerSec > 0 && _slowDownloadBytesPerSecThreshold > 0 &&
           _avgDownloadBytesPerSec < static_cast<double>(_slowDownloadBytesPerSecThreshold);
}

// --- for later

void ContentDownloadService::BackgroundDownloadDependencies()
{
    if (_hasValidCdnAddress) DownloadForLater().Forget();
}

Task<> ContentDownloadService::DownloadForLater()
{
    const auto* gameData = ServicesManager::Get<AbGameDataService>();
    if (!gameData) co_return;
    Addresses wanted;
    for (const auto* row : gameData->GetNonKeyedItemList<SO_PredownloadAddresses>(false))
        wanted.push_back(row->Address);
    LogHere("Starting Background Downloads");
    co_await WhenAny(GetFirstLevelDownloadSize()); // measured first: later downloads change it
    for (const std::string& address : wanted)
        while (!co_await DownloadForLater(address))
        {
            if (EntryPoint::IsQuitting()) co_return;
            co_await Delay(0.1);
        }
    LogHere("All Background Downloads Finished");
}

Task<bool> ContentDownloadService::DownloadForLater(std::string address)
{
    LogHere("Background Download Starting", {{"addressable", address}});
    if (_isForegroundDownloading)
        LogHere("Background Download Delayed due to foreground download.", {{"addressable", address}});
    while (_isForegroundDownloading) co_await _foregroundChange.Next();
    const bool isDone = co_await DownloadWithRetries({address}, Purpose::ForLater);
    LogHere("Background Download Ended", {{"addressable", address}, {"success", YesNo(isDone)}});
    co_return isDone;
}

// --- texts

std::string ContentDownloadService::GetDownloadProgressString(const DownloadStatus& status)
{
    const auto* localization = ServicesManager::Get<LocalizationService>();
    if (!localization || status.totalBytes == 0 || status.totalBytes == status.bytesDownloaded) return {};
    if (status.isDownloadStalled) return TranslateOr("loading_download_stalled", "");
    std::string text;
    const auto megabytes = [](std::int64_t bytes) { return static_cast<float>(bytes) / 1'048'576; };
    if (!localization->GetFormattedString("loading_download_progress", text,
                                          {megabytes(status.bytesDownloaded), megabytes(status.totalBytes)}))
        return {};
    return SO_GameDefs::Current().ShowDownloadDebugOverlay ? text + "(" + status.addressableName + ")" : text;
}
