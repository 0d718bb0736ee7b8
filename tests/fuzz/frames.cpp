// Fuzzes the frames that a match server, or another player, sends during a battle.
#include "SimUpdateDataTypes/Frames.h"
#include "KeltoRules/HeroUtility.h"
#include "KeltoSimulation/GameSim.h"
#include "tests/KeltoSimulation/TestBattle.h"
#include "tests/fuzz/Fuzz.h"
#include <stdexcept>

using namespace frames;

// The first byte of the input says which kind of frame follows.
template <class Frame>
static void ReadAndWrite(Bytes bytes)
{
    static Frame frame, again;
    static FrameWriter writer;
    if (!ReadFrame(bytes, frame)) return;
    std::vector<std::uint8_t> written;
    try
    {
        const Bytes fresh = writer.Write(frame);
        written.assign(fresh.begin(), fresh.end());
    }
    catch (const std::overflow_error&)
    {
        return;
    }
    Check(ReadFrame(written, again), "what was written can't be read");
    Check(std::ranges::equal(writer.Write(again), written), "it is another frame after it was written and read");
    if constexpr (std::is_same_v<Frame, SimUpdateFrameT>)
    {
        RemoveAllTransient(frame);
        writer.Write(frame);
    }
}

void Try(std::string_view input)
{
    if (input.empty()) return;
    const Bytes bytes(reinterpret_cast<const std::uint8_t*>(input.data()) + 1, input.size() - 1);
    if (input[0] == 'i') ReadAndWrite<SimInputFrameT>(bytes);
    if (input[0] == 'u') ReadAndWrite<SimUpdateFrameT>(bytes);
    if (input[0] != 'b') return;
    static SimUpdateFramesT batch;
    if (ReadFrame(bytes, batch))
        for (const auto& update : batch.Updates) ReadAndWrite<SimUpdateFrameT>(update.SerializedData);
}

namespace
{
struct Keeper : sim::ISimListener
{
    std::vector<std::string> examples;

    void ReceiveUpdate(std::uint32_t number, std::span<const std::uint8_t> bytes) override
    {
        if (number % 50 != 1) return;
        examples.push_back("b" + std::string(bytes.begin(), bytes.end()));
        SimUpdateFramesT batch;
        if (ReadFrame(bytes, batch))
            for (const auto& update : batch.Updates)
                examples.push_back("u" + std::string(update.SerializedData.begin(), update.SerializedData.end()));
    }
};
} // namespace

std::vector<std::string> Examples()
{
    sim::TestTime time;
    sim::NoAbTests abTests;
    const SampleGameData gameData;
    sim::GameSim battle(gameData, abTests, {.TimeSettings = time});
    const auto hero = sim::HeroUtility::CreateFake("hero_tide_guard", 1, 0, 1, 1);
    const auto start = battle.Init({.levelId = "level_1_1", .players = {{.playerId = "me", .heroes = {hero}}}});
    Keeper keeper;
    battle.SubscribeToViewUpdates(start.playerInitData.at(0).playerHandle, keeper);
    battle.Start({.battleId = "battle", .seed = 1}, [](const sim::BattleEndData&) {});

    SimInputFrameT commands{.FrameNumber = 1};
    commands.PlayerInputInfoItem.PlayerHandle = start.playerInitData.at(0).playerHandle;
    commands.PurchaseHeroInputItems.Add() = {1, hero.HeroUniqueId, 3, 5, FbFacing::SOUTH};
    FrameWriter writer;
    const Bytes input = writer.Write(commands);
    keeper.examples.push_back("i" + std::string(input.begin(), input.end()));
    battle.PushInputFrame(input);
    for (int tick = 0; tick < 1000; tick++) battle.Tick();
    return keeper.examples;
}
