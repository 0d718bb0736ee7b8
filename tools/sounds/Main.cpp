// Writes sounds and songs to WAV files, to listen to or to measure; all of them if none is named. Prints how long each
// lasts, and how long it took to make.
//
//     sounds heard/ music-outgame coins
#include "engine/audio/Sound.h"
#include "engine/scene/Engine.h"
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>

using namespace engine;

static void WriteWav(const std::filesystem::path& path, const std::vector<float>& samples)
{
    std::ofstream file(path, std::ios::binary);
    const auto write = [&file](auto... values) {
        (file.write(reinterpret_cast<const char*>(&values), sizeof(values)), ...);
    };
    const auto size = static_cast<std::uint32_t>(samples.size() * 2);
    file << "RIFF";
    write(size + 36);
    file << "WAVEfmt ";
    write(16u, std::uint16_t{1}, std::uint16_t{1}, Sound::Rate, Sound::Rate * 2, std::uint16_t{2}, std::uint16_t{16});
    file << "data";
    write(size);
    for (const float sample : samples) write(static_cast<std::int16_t>(sample * 32767));
    if (!file.flush()) throw std::runtime_error("can't write " + path.string());
}

int main(int count, char** arguments)
try
{
    if (count < 2) throw std::runtime_error("usage: sounds FOLDER [SOUND …]");
    const std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    const auto engine = Make<Engine>();
    auto& assets = engine->Part<Assets>();
    assets.AddFolder("sample/assets");
    std::vector<std::string> names(arguments + 2, arguments + count);
    if (names.empty()) names = assets.Addresses<Sound>();
    for (const std::string& name : names)
    {
        const auto sound = assets.LoadNow<Sound>(name);
        if (!sound) throw std::runtime_error(sound.error);

        if (!sound->OneOf().empty()) continue;
        const auto start = std::chrono::steady_clock::now();
        const std::vector<float>& samples = sound->Samples();
        const std::chrono::duration<double> taken = std::chrono::steady_clock::now() - start;
        WriteWav(folder / (name + ".wav"), samples);
        std::printf("%-24s %7.2f s   made in %.3f s\n", name.c_str(), static_cast<double>(samples.size()) / Sound::Rate,
                    taken.count());
    }
    engine->Close();
    return 0;
}
catch (const std::exception& error)
{
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
}
