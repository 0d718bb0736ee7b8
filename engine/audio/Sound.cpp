#include "engine/audio/Sound.h"
#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>

namespace engine
{
REFLECT_ENUM(Wave, Sine, Triangle, Square, Saw, Noise)
REFLECT(Voice, void, Field(notes), Field(wave), Field(volume), Field(start), Field(attack), Field(fade), Field(slide))
REFLECT(SoundDescription, void, Field(voices), Field(beat), Field(isSong), Field(crossFade))

const bool registered = Assets::Register<Sound>(
    "sound", [](const AssetSource& source) { return std::make_shared<Sound>(source.As<SoundDescription>()); });

// "F#4" in hertz.
static float FrequencyOf(std::string_view note)
{
    static constexpr std::string_view letters = "C D EF G A B";
    const auto letter = note.empty() ? letters.npos : letters.find(note.front());
    const bool isSharp = note.size() == 3 && note[1] == '#';
    if (letter == letters.npos || note.front() == ' ' || note.size() != (isSharp ? 3u : 2u) || note.back() < '0' ||
        note.back() > '9')
        throw std::runtime_error("there is no note \"" + std::string(note) + "\"");
    const int fromA4 = static_cast<int>(letter) + isSharp - 9 + (note.back() - '4') * 12;
    return 440 * std::exp2(static_cast<float>(fromA4) / 12);
}

Sound::Part Sound::ReadNotes(const std::string& text)
{
    Part part;
    std::istringstream words(text);
    for (std::string word; words >> word;)
    {
        if (word == "|") continue;
        const auto colon = word.find(':');
        const double length = colon == word.npos ? 1 : std::strtod(word.c_str() + colon + 1, nullptr);
        if (!(length > 0 && length <= 1000)) throw std::runtime_error("\"" + word + "\" has no length");
        std::istringstream chord(word.substr(0, colon));
        for (std::string note; std::getline(chord, note, '+');)
            if (note != ".") part.notes.push_back({part.end, length, FrequencyOf(note)});
        part.end += length;
    }
    return part;
}

Sound::Sound(SoundDescription description) : _description(std::move(description))
{
    for (const Voice& voice : _description.voices)
    {
        _parts.push_back(ReadNotes(voice.notes));
        _length = std::max(_length, voice.start + _parts.back().end);
    }
    if (const double seconds = _length * _description.beat; !(seconds > 0.001 && seconds <= 600))
        throw std::runtime_error("it must last up to 600 seconds");
}

const std::vector<float>& Sound::Samples() const
{
    std::call_once(_areMade, [this] {
        std::vector<float> samples(static_cast<std::size_t>(_length * _description.beat * Rate));
        for (std::size_t i = 0; i < _parts.size(); i++)
        {
            const Part& part = _parts[i];
            const Voice& voice = _description.voices[i];
            double start = voice.start;
            do {
                for (const Note& note : part.notes) Add(voice, note, start + note.start, samples);
                start += part.end;
            } while (IsSong() && part.end > 0 && start < _length);
        }
        for (float& sample : samples) sample = std::tanh(sample);
        _samples = std::move(samples);
    });
    return _samples;
}

// A value of the wave; `turns` counts its periods.
static float ValueOf(Wave wave, double turns)
{
    const auto part = static_cast<float>(turns - std::floor(turns));
    switch (wave)
    {
    case Wave::Sine: return std::sin(part * 2 * std::numbers::pi_v<float>);
    case Wave::Triangle: return 4 * std::abs(part - 0.5f) - 1;
    case Wave::Square: return part < 0.5f ? 0.6f : -0.6f; // as loud as the others
    case Wave::Saw: return 1.2f * part - 0.6f;
    case Wave::Noise: break;
    }
    // Steps of chance, four in a period.
    auto step = static_cast<std::uint32_t>(turns * 4) * 0x9E3779B9u;
    step = (step ^ (step >> 15)) * 0x85EBCA6Bu;
    return static_cast<float>((step ^ (step >> 13)) & 0xFFFF) / 32768 - 1;
}

void Sound::Add(const Voice& voice, const Note& note, double start, std::vector<float>& samples) const
{
    constexpr double step = 1.0 / Rate, release = 0.03;
    const double beat = _description.beat, held = note.length * beat;
    const double bend = std::exp2(voice.slide / 12 / beat * step); // of the frequency, from sample to sample
    const double fading = voice.fade > 0 ? std::pow(0.1, step / voice.fade) : 1;
    const auto first = static_cast<std::size_t>(start * beat * Rate);
    const auto count = static_cast<std::size_t>((held + release) * Rate);
    double turns = 0, frequency = note.frequency, loudness = voice.volume;
    for (std::size_t i = 0; i < count; i++)
    {
        std::size_t at = first + i;
        if (at >= samples.size())
        {
            // A song's last notes end in its beginning.
            if (IsSong())
                at %= samples.size();
            else
                samples.resize(first + count);
        }
        const double time = static_cast<double>(i) * step;
        double share = voice.attack > 0 ? std::min(time / voice.attack, 1.0) : 1;
        if (time > held) share *= std::max(0.0, 1 - (time - held) / release);
        samples[at] += static_cast<float>(loudness * share) * ValueOf(voice.wave, turns);
        turns += frequency * step;
        frequency = std::min(frequency * bend, 20000.0);
        if (time >= voice.attack) loudness *= fading;
    }
}
} // namespace engine
