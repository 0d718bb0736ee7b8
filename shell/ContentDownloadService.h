#pragma once
// Downloads content that doesn't ship with the program, and knows how much of it is missing.
//
//     auto& content = The<ContentDownloadService>();
//     if (!co_await content.DownloadDependencies(addresses)) co_return;      // the game is being closed
//
// The player waits for such a download, sees its progress, and is asked to try again if it fails. What game data lists
// for later is downloaded in the background, one address at a time.
#include "ZorvikCore/Change.h"
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Services.h"
#include "shell/LoadingEvents.h"

// A running download. It is cancelled and released with its last owner.
class IContentDownload
{
  public:
    virtual ~IContentDownload() = default;
    virtual bool IsDone() const = 0; // also when it has failed
    virtual bool HasFailed() const = 0;
    virtual std::int64_t TotalBytes() const = 0;
    virtual std::int64_t DownloadedBytes() const = 0;
};

// Where content comes from.
class IContentSource
{
  public:
    virtual ~IContentSource() = default;
    virtual bool SetAddress(const std::string& address) = 0; // of the server; false if the source can't use it
    virtual Task<bool> Start() = 0;                          // once, when the source has its address
    virtual Task<std::int64_t> SizeOf(
        std::vector<std::string> addresses) = 0; // of missing content; throws if the source can't say
    virtual std::shared_ptr<IContentDownload> Download(const std::vector<std::string>& addresses) = 0;
    virtual void ClearCache() = 0;
};

class ContentDownloadService : public Service
{
  public:
    using Addresses = std::vector<std::string>;

    // Without a source, all content ships with the program. What another build has downloaded is discarded.
    explicit ContentDownloadService(std::shared_ptr<IContentSource> source = nullptr);

    bool OnGotConfig(const std::string& address); // the content's address, from the platform; false if it can't be used
    Task<bool> UpdateCatalog();

    // Sizes are in bytes. These functions throw if the size can't be determined.
    Task<std::int64_t> CheckDownloadSize(Addresses addresses);
    Task<bool> DoesRequiresDownload(Addresses addresses);
    Task<std::int64_t> GetFirstLevelDownloadSize();
    Delegate<Addresses()> FirstLevelAddresses; // set by the layer that knows what a level needs

    // Downloads while the player waits. Returns false if the game is closing, or the content's address isn't known yet.
    Task<bool> DownloadDependencies(Addresses addresses);
    Task<bool> DownloadDependencies(std::string address);

    void BackgroundDownloadDependencies();

    void SetSlowDownloadThreshold(std::int64_t bytesPerSecond) { _slowDownloadBytesPerSecThreshold = bytesPerSecond; }
    bool HasSlowDownload() const;
    void EnableDownloadLogging(bool enable) { _logDownloading = enable; } // logs each attempt

    // Returns a text such as "12 of 40 MB", or an empty one when there is nothing to show.
    static std::string GetDownloadProgressString(const DownloadStatus& status);

  private:
    enum class Purpose
    {
        PlayerWaits,
        ForLater
    };

    Task<> DownloadForLater(); // what game data lists
    Task<bool> DownloadForLater(std::string address);
    Task<bool> DownloadWithRetries(Addresses addresses, Purpose purpose);
    Task<bool> TryToDownload(Addresses addresses, DownloadStatus status);
    Task<bool> Download(Addresses addresses, DownloadStatus status);
    void MeasureSpeed(std::int64_t downloadedBytes);

    const std::shared_ptr<IContentSource> _source;
    std::string _cdnAddress;
    bool _hasValidCdnAddress = false, _isStarted = false;
    bool _isForegroundDownloading = false, _logDownloading = false;
    Change _foregroundChange;
    std::optional<std::int64_t> _firstLevelDownloadSize;

    std::int64_t _slowDownloadBytesPerSecThreshold = -1; // -1: none
    double _avgDownloadBytesPerSec = -1, _lastDownloadBPSUpdate = 0;
    std::int64_t _totalBytesDownloadedAtLastUpdate = 0;
};
