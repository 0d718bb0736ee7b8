#pragma once
// Loading progress, for the overlays that show it.
#include "ZorvikCore/Event.h"

// From 0 to 1.
struct LoadingPercentChanged : Event<LoadingPercentChanged, float>
{
};

struct DownloadStatus
{
    std::string addressableName;    // what is being downloaded
    bool isPreload = false;         // in advance: nothing waits for it
    bool isDownloadStalled = false; // an attempt has failed, and is about to be repeated
    std::int64_t totalBytes = 0, bytesDownloaded = 0;
    std::uint32_t totalFile = 0, filesDownloaded = 0;
};

struct DownloadStatusChanged : Event<DownloadStatusChanged, const DownloadStatus&>
{
};
