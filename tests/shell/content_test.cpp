#include "shell/ContentDownloadService.h"
#include "tests/shell/ShellTest.h"

namespace
{
// Downloads 10 MB for each address, as fast as a test wants; some attempts fail.
struct TestSource : IContentSource
{
    struct Download_ : IContentDownload
    {
        TestSource* source;
        double start = Clock::Seconds();
        bool fails;

        explicit Download_(TestSource* from) : source(from), fails(from->failures > 0 && from->failures-- > 0) {}
        bool IsDone() const override { return DownloadedBytes() == TotalBytes() || fails; }
        bool HasFailed() const override { return fails; }
        std::int64_t TotalBytes() const override { return 10'000'000; }
        std::int64_t DownloadedBytes() const override
        {
            return std::min(TotalBytes(),
                            static_cast<std::int64_t>((Clock::Seconds() - start) * source->bytesPerSecond));
        }
    };

    int failures = 0, cleared = 0, begun = 0;
    double bytesPerSecond = 5'000'000;
    bool knowsSizes = true;
    std::set<std::string> here; // what has been downloaded already

    bool SetAddress(const std::string& address) override { return !address.empty(); }
    Task<bool> Start() override { return DoneTask(true); }
    Task<std::int64_t> SizeOf(std::vector<std::string> addresses) override
    {
        if (!knowsSizes) throw std::runtime_error("no answer");
        return DoneTask(std::int64_t(here.contains(addresses.front()) ? 0 : 10'000'000));
    }
    std::shared_ptr<IContentDownload> Download(const std::vector<std::string>& addresses) override
    {
        begun++;
        if (failures == 0) here.insert(addresses.front());
        return std::make_shared<Download_>(this);
    }
    void ClearCache() override { cleared++; }
};

class Content : public ShellTest
{
  protected:
    const std::shared_ptr<TestSource> source = std::make_shared<TestSource>();
    const Owned<ContentDownloadService> content = Make<ContentDownloadService>(source);
    std::vector<DownloadStatus> told;

    struct Listener : Object
    {
        std::vector<DownloadStatus>& told;
        explicit Listener(std::vector<DownloadStatus>& to) : told(to)
        {
            DownloadStatusChanged::RegisterListener<&Listener::OnStatus>(this);
        }
        void OnStatus(const DownloadStatus& status) { told.push_back(status); }
    };
    const Owned<Listener> listener = Make<Listener>(told);
};
} // namespace

TEST_F(Content, IsDownloadedWhileThePlayerSeesTheProgress)
{
    EXPECT_FALSE(Finish(content->DownloadDependencies("map"))); // the source of downloads isn't known yet
    EXPECT_FALSE(content->OnGotConfig(""));
    ASSERT_TRUE(content->OnGotConfig("https://content.example.com/3.0.2.4355"));
    EXPECT_TRUE(Finish(content->DownloadDependencies(std::vector<std::string>())));

    content->SetSlowDownloadThreshold(6'000'000);
    const auto download = content->DownloadDependencies("map");
    Frames(120);
    ASSERT_FALSE(told.empty());
    EXPECT_EQ(
        ContentDownloadService::GetDownloadProgressString({.totalBytes = 10'485'760, .bytesDownloaded = 5'242'880}),
        "5.0 of 10.0 MB");
    EXPECT_TRUE(content->HasSlowDownload());
    EXPECT_TRUE(Finish(download));
    EXPECT_FALSE(content->HasSlowDownload());
    EXPECT_EQ(told.back().bytesDownloaded, told.back().totalBytes);
    EXPECT_FALSE(Find("Download(Clone)"));

    const int begun = source->begun;
    EXPECT_TRUE(Finish(content->DownloadDependencies("map")));
    EXPECT_EQ(source->begun, begun); // the map is here
}

TEST_F(Content, ThatFailsIsTriedAgainAndThenThePlayerIsAsked)
{
    content->OnGotConfig("https://content.example.com");
    source->failures = 5;
    const auto download = content->DownloadDependencies("map");
    Frames(600); // four attempts, with longer and longer pauses
    EXPECT_EQ(source->begun, 4);
    EXPECT_EQ(std::ranges::count(told, true, &DownloadStatus::isDownloadStalled), 3);
    EXPECT_EQ(TextOf("Title"), "No connection");
    TapOn("Retry");
    EXPECT_TRUE(Finish(download));
    EXPECT_EQ(TestLog::Lines("Download failed recovered").size(), 1u);

    // A size that can't be determined is a failure, too.
    source->knowsSizes = false;
    const auto other = content->DownloadDependencies("arena");
    Frames(600);
    EXPECT_TRUE(other.IsRunning());
    EXPECT_EQ(TextOf("Title"), "No connection");
    source->knowsSizes = true;
    TapOn("Retry");
    EXPECT_TRUE(Finish(other));
}

TEST_F(Content, ForLaterWaitsForWhatThePlayerNeeds)
{
    content->OnGotConfig("https://content.example.com");
    const auto needed = content->DownloadDependencies("map");
    content->BackgroundDownloadDependencies();
    Frames(100);
    EXPECT_EQ(source->begun, 1);
    Finish(needed);
    source->failures = 6; // the download retries without asking the player
    Frames(3000);
    EXPECT_TRUE(source->here.contains("map_ridge"));
    EXPECT_TRUE(source->here.contains("map_arena"));
    EXPECT_FALSE(Find("Panel"));
}
