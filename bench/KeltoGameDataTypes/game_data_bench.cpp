// Loading all families, verified and hashed, costs at most three times as much as reading and hashing their bytes. A
// lookup after the first allocates nothing and costs at most twice a plain find in a hash map. The argument is the
// number of copies of the sample's rows.
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Md5.h"
#include <benchmark/benchmark.h>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

static fs::path FolderWith(std::int64_t copies)
{
    const fs::path data = GameDataFolders::BesideProgram();
    if (copies == 1) return data;
    const fs::path many = data.string() + "-" + std::to_string(copies);
    std::ostringstream command; // puts paths in quotes
    command << "cd " << data / "../../.." << " && " << data / "../gamedata"
            << " KeltoGameDataTypes/schema sample/data sample/assets " << many << " " << copies;
    if (!fs::exists(many) && std::system(command.str().c_str()) != 0) throw std::runtime_error("no game data");
    return many;
}

static std::string ReadAndHash(const fs::path& path)
{
    std::string bytes(fs::file_size(path), '\0');
    std::ifstream(path, std::ios::binary).read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    benchmark::DoNotOptimize(Md5(bytes));
    return bytes;
}

static void ReadAndHashAll(benchmark::State& state)
{
    const fs::path folder = FolderWith(state.range());
    std::int64_t size = 0;
    for (auto _ : state)
        for (const data::Family* family : data::AllFamilies())
            size += static_cast<std::int64_t>(ReadAndHash(folder / (std::string(family->name) + ".bin")).size());
    state.SetBytesProcessed(size);
}
BENCHMARK(ReadAndHashAll)->Arg(1)->Arg(100)->Unit(benchmark::kMillisecond);

static void LoadAll(benchmark::State& state)
{
    const fs::path folder = FolderWith(state.range());
    for (auto _ : state)
        for (const data::Family* family : data::AllFamilies())
            benchmark::DoNotOptimize(family->load(ReadAndHash(folder / (std::string(family->name) + ".bin"))));
}
BENCHMARK(LoadAll)->Arg(1)->Arg(100)->Unit(benchmark::kMillisecond);

static void FindRow(benchmark::State& state)
{
    const SO_HeroData heroes(ReadAndHash(FolderWith(state.range()) / "HeroData.bin"));
    for (const auto key : heroes.GetKeys()) heroes.GetItem(key);
    for (auto _ : state)
        for (const auto key : heroes.GetKeys()) benchmark::DoNotOptimize(heroes.GetItem(key));
}
BENCHMARK(FindRow)->Arg(1)->Arg(100);

static void FindInHashMap(benchmark::State& state)
{
    const SO_HeroData heroes(ReadAndHash(FolderWith(state.range()) / "HeroData.bin"));
    std::unordered_map<std::string_view, const data::HeroDataT*> rows;
    for (const auto key : heroes.GetKeys()) rows[key] = heroes.GetItem(key);
    for (auto _ : state)
        for (const auto key : heroes.GetKeys()) benchmark::DoNotOptimize(rows.find(key)->second);
}
BENCHMARK(FindInHashMap)->Arg(1)->Arg(100);
