#include "shell/ContentDownloadService.h"

ContentDownloadService::ContentDownloadService(std::shared_ptr<IContentSource> source) : _source(std::move(source)) {}

void ContentDownloadService::OnGameLaunch() {}

void ContentDownloadService::OnGotConfig() {}

Task<bool> ContentDownloadService::UpdateCatalog()
{
    return DoneTask(true);
}

Task<std::int64_t> ContentDownloadService::CheckDownloadSize(std::vector<std::string>)
{
    return DoneTask(std::int64_t());
}

Task<bool> ContentDownloadService::DoesRequiresDownload(std::vector<std::string>)
{
    return DoneTask(false);
}

Task<std::int64_t> ContentDownloadService::GetFirstLevelDownloadSize()
{
    return DoneTask(std::int64_t());
}

Task<bool> ContentDownloadService::DownloadDependencies(std::vector<std::string>)
{
    return DoneTask(true);
}

Task<bool> ContentDownloadService::DownloadDependencies(std::string)
{
    return DoneTask(true);
}

void ContentDownloadService::BackgroundDownloadDependencies() {}

bool ContentDownloadService::HasSlowDownload() const
{
    return false;
}

std::string ContentDownloadService::GetDownloadProgressString(const DownloadStatus&)
{
    return {};
}
