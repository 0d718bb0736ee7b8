#pragma once
// Content that doesn't come with the program: how much of it is missing, and getting it.
//
//     auto* content = ServicesManager::Get<ContentDownloadService>();
//     if (!co_await content->DownloadDependencies(addresses)) co_return;      // the game is being closed
//
// The player waits for such a download, sees how far it is, and is asked to try again when it fails. What game data
// lists for later is downloaded meanwhile, one address after the other.
#include "ZorvikCore/Delegate.h"
#include "ZorvikCore/Services.h"
#include "shell/LoadingEvents.h"

// A download on its way. It is given up and released with its last owner.
class IContentDownload
{
  public:
    virtual ~IContentDownload() = default;
    virtual bool IsDone() const = 0;
    virtual bool HasFailed() const = 0;
    virtual std::int64_t TotalBytes() const = 0;
    virtual std::int64_t DownloadedBytes() const = 0;
};

// Where content comes from.
class IContentSource
{
  public:
    virtual ~IContentSource() = default;
    virtual Task<bool> Start() = 0;
    virtual void SetAddress(std::string address) = 0; // of the server that has it
    virtual Task<std::int64_t> SizeOf(
        std::vector<std::string> addresses) = 0; // what is missing; throws if it isn't known
    virtual std::shared_ptr<IContentDownload> Download(std::vector<std::string> addresses) = 0;
    virtual void ClearCache() = 0;
};

class ContentDownloadService : public Service
{
  public:
    // Without a source, all content has come with the program.
    explicit ContentDownloadService(std::shared_ptr<IContentSource> source = nullptr);

    void OnGameLaunch(); // forgets what another build has downloaded
    void OnGotConfig();  // the platform has said where content is
    Task<bool> UpdateCatalog();

    // In bytes. They throw if it can't be found out.
    Task<std::int64_t> CheckDownloadSize(std::vector<std::string> addresses);
    Task<bool> DoesRequiresDownload(std::vector<std::string> addresses);
    Task<std::int64_t> GetFirstLevelDownloadSize();
    Delegate<std::vector<std::string>()> FirstLevelAddresses; // set by who knows what a level needs

    // With the player waiting. False only when the game is being closed, or nobody has said yet where content is.
    Task<bool> DownloadDependencies(std::vector<std::string> addresses);
    Task<bool> DownloadDependencies(std::string address);

    void BackgroundDownloadDependencies();

    void SetSlowDownloadThreshold(std::int64_t bytesPerSecond) { _slowDownloadBytesPerSecThreshold = bytesPerSecond; }
    bool HasSlowDownload() const;

    // "12 of 40 MB"; empty when there is nothing to tell.
    static std::string GetDownloadProgressString(const DownloadStatus& status);

  private:
    std::shared_ptr<IContentSource> _source;
    std::int64_t _slowDownloadBytesPerSecThreshold = -1;
};
