// A player with 500 heroes and 2,000 pieces of gear. Requests are answered and saved in less than half a millisecond,
// and synced to disk afterwards; after a restart the server has loaded the player in less than 20.
#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/debug_generated.h"
#include "ZorvikCore/UniqueId.h"
#include "sample/game_server/SampleWorld.h"
#include <benchmark/benchmark.h>
#include <unistd.h>

using namespace gamemsg;

namespace
{
struct Folder
{
    std::filesystem::path path = std::filesystem::temp_directory_path() / ("kelto-bench-" + std::to_string(getpid()));
    Folder() { std::filesystem::remove_all(path); }
    ~Folder() { std::filesystem::remove_all(path); }
};

template <class T>
void Ask(SampleWorld& world, const T& request)
{
    if (!world.Begin()) std::abort();
    const auto& account = world.accounts.begin()->second;
    const ResponseT reply =
        world.PlayerOf(account).Answer({.MessageType = MessageTypeOf<T>().id, .MessageData = PackMessage(request)});
    const auto bytes = PackMessage(reply);
    world.KeepAnswer(account, UniqueId::NewRandom(), {bytes.begin(), bytes.end()}, false);
    if (!world.End(true)) std::abort();
}

std::unique_ptr<SampleWorld> Open(const Folder& folder)
{
    return std::make_unique<SampleWorld>(folder.path, GameDataFolders::BesideProgram(), 1);
}

void MakeRich(SampleWorld& world)
{
    Ask(world, DebugGiveRewardRequestT{.Reward = "hero hero_sun_lancer 490"});
    Ask(world, DebugGiveRewardRequestT{.Reward = "equipment gear_vigor 2000"});
}

void Purchase(benchmark::State& state)
{
    const Folder folder;
    const auto world = Open(folder);
    MakeRich(*world);
    DebugGiveCurrencyRequestT gift;
    gift.CurrencyRecord = std::make_shared<DebugCurrencyRecordT>();
    gift.CurrencyRecord->CurrencyId = "soft_currency";
    gift.CurrencyRecord->Quantity = 1;
    for (auto _ : state) Ask(*world, gift);
}

void Question(benchmark::State& state)
{
    const Folder folder;
    const auto world = Open(folder);
    MakeRich(*world);
    for (auto _ : state) Ask(*world, GetCurrenciesRequestT());
}

void Start(benchmark::State& state)
{
    const Folder folder;
    MakeRich(*Open(folder));
    for (auto _ : state) Ask(*Open(folder), GetCurrenciesRequestT());
}
} // namespace

BENCHMARK(Purchase)->Unit(benchmark::kMicrosecond);
BENCHMARK(Question)->Unit(benchmark::kMicrosecond);
BENCHMARK(Start)->Unit(benchmark::kMillisecond);
