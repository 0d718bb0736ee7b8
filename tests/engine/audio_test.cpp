#include "engine/audio/Audio.h"
#include "engine/audio/Loudspeaker.h"
#include "engine/device/Files.h"
#include "engine/scene/Engine.h"
#include "tests/support/Support.h"
#include <cstdlib>
#include <fstream>
#include <unistd.h>

using namespace engine;

namespace
{
const auto folder = std::filesystem::temp_directory_path() / ("kelto-audio-test-" + std::to_string(getpid()));

class AudioTest : public testing::Test
{
  protected:
    ManualClock clock;
    Owned<Engine> engine = Make<Engine>();
    Audio* audio = nullptr;
    SilentSpeaker* speaker = nullptr;

    AudioTest()
    {
        std::filesystem::create_directories(folder);
        std::ofstream(folder / "test.sounds.json") << R"({
            "hit": { "beat": 0.1, "voices": [ { "notes": "A4", "fade": 0 } ] },
            "coins": { "oneOf": ["coin", "hit", "fanfare"] },
            "coin": { "voices": [ { "notes": "E6" } ] },
            "fanfare": { "hush": 2, "voices": [ { "notes": "A4" } ] },
            "calm": { "isSong": true, "voices": [ { "notes": "C4:8" } ] },
            "wild": { "isSong": true, "crossFade": 2, "voices": [ { "notes": "C4:8" } ] },
            "false": { "voices": [ { "notes": "H4" } ] } })";
        Open();
        engine->Frame(); // the clocks begin
    }

    ~AudioTest() override
    {
        engine->Close();
        std::filesystem::remove_all(folder);
    }

    void Open()
    {
        engine->Part<Folders>().writable = folder;
        engine->Part<Assets>().AddFolder(folder);
        audio = &engine->Part<Audio>();
        auto silent = Make<SilentSpeaker>();
        speaker = silent.get();
        audio->SetSpeaker(std::move(silent));
    }

    void Restart()
    {
        engine->Close();
        engine = Make<Engine>();
        Open();
    }

    void Frame(double seconds)
    {
        clock.Advance(seconds);
        engine->Frame();
    }

    // Returns the sounds that weren't stopped, with their volumes: "calm 1, wild 0.5".
    std::string Heard() const
    {
        std::string text;
        for (const auto& played : speaker->Latest())
            if (!played.isStopped) text += (text.empty() ? "" : ", ") + played.sound + " " + Rounded(played.volume);
        return text;
    }

    static std::string Rounded(float number)
    {
        std::ostringstream text;
        text << std::round(number * 100) / 100;
        return text.str();
    }
};
} // namespace

TEST_F(AudioTest, EffectsFollowTheMasterVolume)
{
    audio->Play("hit", 0, 0); // 0 stands for values left out in game data
    EXPECT_EQ(speaker->Latest().back().pitch, 1);
    audio->SetMasterVolume(0.5f);
    audio->Play("hit", 0.5f, 2, 1);
    EXPECT_EQ(Heard(), "hit 1");
    Frame(1.1);
    EXPECT_EQ(Heard(), "hit 1, hit 0.25");
    EXPECT_EQ(speaker->Latest().back().pitch, 2);

    for (const char* unknown : {"nothing", "nothing", "false"}) audio->Play(unknown);
    EXPECT_EQ(TestLog::Lines("A sound is missing").size(), 2u);
    EXPECT_EQ(Heard(), "hit 1, hit 0.25");
}

TEST_F(AudioTest, OneSongTakesThePlaceOfTheOther)
{
    EXPECT_FALSE(audio->StoredSongVolume());
    audio->PlaySong("calm");
    Frame(0.1);
    EXPECT_EQ(Heard(), "calm 1");
    audio->PlaySong("wild");
    EXPECT_TRUE(audio->IsPlaying("wild"));
    EXPECT_FALSE(audio->IsPlaying("calm"));
    Frame(0.5);
    EXPECT_EQ(Heard(), "calm 0.75, wild 0.25");
    Frame(1.5);
    EXPECT_EQ(Heard(), "wild 1");

    audio->PlaySong("calm"); // goes on where it stopped
    EXPECT_NEAR(speaker->Latest().back().from, 0.1, 0.01);
    audio->PlaySong("wild", Audio::From::Beginning);
    EXPECT_EQ(speaker->Latest().back().from, 0);
    Frame(2);

    audio->FadeSongs(0.5f, 1);
    Frame(0.5);
    EXPECT_EQ(Heard(), "wild 0.75");
    audio->SetMasterVolume(0); // applies to effects only, not to songs
    audio->StoreSongVolume(0.2f);
    EXPECT_EQ(Heard(), "wild 0.15");

    Restart();
    EXPECT_EQ(audio->StoredSongVolume(), 0.2f);
    audio->PlaySong("calm");
    Frame(0.1);
    EXPECT_EQ(Heard(), "calm 0.2");
}

TEST_F(AudioTest, ASongIsHeardUntilTheNextOneIsComputed)
{
    struct SlowSpeaker : SilentSpeaker
    {
        bool isComputing = false;
        bool HasBegun(int) const override { return !isComputing; }
    };
    auto slow = Make<SlowSpeaker>();
    SlowSpeaker& its = *slow;
    speaker = slow.get();
    audio->SetSpeaker(std::move(slow));
    audio->PlaySong("calm");
    Frame(0.1);
    its.isComputing = true;
    audio->PlaySong("wild");
    Frame(3);
    EXPECT_EQ(Heard(), "calm 1, wild 0");
    its.isComputing = false;
    Frame(1);
    EXPECT_EQ(Heard(), "calm 0.5, wild 0.5");

    audio->PlaySong("calm"); // doesn't begin a second time
    Frame(0.5);
    EXPECT_EQ(Heard(), "calm 0.75, wild 0.25");
}

TEST_F(AudioTest, SoundsNeverRepeatTheirLastTake)
{
    std::set<std::string> heard;
    for (int i = 0; i < 40; i++)
    {
        audio->Play("coins");
        const auto& latest = speaker->Latest();
        if (i > 0) EXPECT_NE(latest[latest.size() - 2].sound, latest.back().sound);
        heard.insert(latest.back().sound);
    }
    EXPECT_EQ(heard, (std::set<std::string>{"coin", "hit", "fanfare"}));
}

TEST_F(AudioTest, AFanfareHushesTheSong)
{
    audio->PlaySong("calm");
    audio->Play("fanfare");
    Frame(1);
    EXPECT_EQ(Heard(), "calm 0.1, fanfare 1");
    Frame(1);
    Frame(2);
    EXPECT_EQ(Heard(), "calm 1, fanfare 1");
}

TEST(SoundTest, AllWavesAreInTune)
{
    for (const Wave wave : {Wave::Sine, Wave::Triangle, Wave::Square, Wave::Saw, Wave::String, Wave::Bell})
    {
        const Sound sound({.voices = {{.notes = "A4", .wave = wave, .fade = 1, .tone = 1}}, .beat = 1});
        const auto& samples = sound.Samples();
        int waves = 0;
        for (std::size_t i = Sound::Rate / 2; i < Sound::Rate; i++) waves += samples[i - 1] <= 0 && samples[i] > 0;
        EXPECT_NEAR(waves, 220, 1) << static_cast<int>(wave);
    }
}

TEST(SoundTest, PhrasesAreWrittenOnceAndPlayedOften)
{
    const auto play = [](std::vector<std::string> phrases, std::string notes) {
        return Sound({.phrases = std::move(phrases), .voices = {{.notes = std::move(notes)}}}).Samples();
    };
    EXPECT_EQ(play({"up = C4 e4:2", "both = up . up"}, "both:2 G4"),
              play({}, "C4 e4:2 . C4 e4:2 | C4 e4:2 . C4 e4:2 | G4"));
    EXPECT_THROW(play({"up C4"}, "up"), std::runtime_error);
}

// SDL writes the sound to a file.
TEST_F(AudioTest, TheLoudspeakerPlaysThem)
{
    const auto file = folder / "heard.raw";
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", file.c_str(), 1);
    setenv("SDL_DISKAUDIODELAY", "10", 1);
    audio->SetSpeaker(Make<Loudspeaker>());
    audio->Play("hit", 1, 2);
    const auto heard = [&file] {
        // The beginning is enough: the file grows all the time.
        std::vector<float> samples(Sound::Rate * 4);
        std::ifstream stream(file, std::ios::binary);
        stream.read(reinterpret_cast<char*>(samples.data()), static_cast<long>(samples.size() * sizeof(float)));
        samples.resize(static_cast<std::size_t>(stream.gcount()) / sizeof(float));
        return samples;
    };
    const auto isLoud = [](float sample) { return std::abs(sample) > 0.01f; };
    ASSERT_TRUE(RunUntil([&] {
        const auto samples = heard();
        const auto first = std::find_if(samples.begin(), samples.end(), isLoud);
        return samples.end() - first > Sound::Rate / 4;
    }));
    audio->SetSpeaker(Make<SilentSpeaker>());

    // 440 Hz for 0.1 seconds, at twice the speed.
    int waves = 0;
    const auto samples = heard();
    for (std::size_t i = 1; i < samples.size(); i++) waves += samples[i - 1] <= 0 && samples[i] > 0;
    EXPECT_NEAR(waves, 44 + 0.03 * 440, 2); // and the fade-out
}
