#include "engine/audio/Sound.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <optional>
#include <stdexcept>
#include <tuple>

namespace engine
{
REFLECT_ENUM(Wave, Sine, Triangle, Square, Saw, String, Bell, Noise)
REFLECT(Voice, void, Field(notes), Field(wave), Field(volume), Field(start), Field(attack), Field(fade), Field(release),
        Field(slide), Field(vibrato), Field(chorus), Field(tone), Field(width), Field(echo))
REFLECT(SoundDescription, void, Field(phrases), Field(voices), Field(oneOf), Field(volume), Field(beat), Field(hush),
        Field(isInTune), Field(isSong), Field(crossFade))

const bool registered = Assets::Register<Sound>(
    "sound", [](const AssetSource& source) { return std::make_shared<Sound>(source.As<SoundDescription>()); });

constexpr float turn = 2 * std::numbers::pi_v<float>;

// Returns the frequency of a note such as "F#4", in hertz.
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

Sound::Part Sound::ReadNotes(std::istringstream words, const Phrases& phrases)
{
    Part part;
    for (std::string word; words >> word;)
    {
        if (word == "|") continue;
        const auto colon = word.find(':');
        const double length = colon == word.npos ? 1 : std::strtod(word.c_str() + colon + 1, nullptr);
        if (!(length > 0 && length <= 1000)) throw std::runtime_error("\"" + word + "\" has no length");
        word.resize(std::min(colon, word.size()));
        if (const auto phrase = phrases.find(word); phrase != phrases.end())
        {
            for (int times = 0; times < length; times++)
            {
                for (Note note : phrase->second.notes)
                {
                    note.start += part.end;
                    part.notes.push_back(note);
                }
                part.end += phrase->second.end;
            }
            continue;
        }
        std::istringstream chord(word);
        for (std::string note; std::getline(chord, note, '+');)
        {
            if (note == ".") continue;
            const bool isSoft = !note.empty() && note.front() >= 'a' && note.front() <= 'g';
            if (isSoft) note.front() = static_cast<char>(note.front() - 'a' + 'A');
            part.notes.push_back({part.end, length, FrequencyOf(note), isSoft ? 0.5f : 1.0f});
        }
        part.end += length;
    }
    return part;
}

Sound::Sound(SoundDescription description) : _description(std::move(description))
{
    Phrases phrases;
    for (const std::string& phrase : _description.phrases)
    {
        std::istringstream words(phrase);
        std::string name, is;
        if (!(words >> name >> is) || is != "=") throw std::runtime_error("\"" + phrase + "\" is no phrase");
        phrases[name] = ReadNotes(std::move(words), phrases);
    }
    for (const Voice& voice : _description.voices)
    {
        if (!(voice.release >= 0 && voice.release <= 60)) throw std::runtime_error("release takes up to 60 seconds");
        _parts.push_back(ReadNotes(std::istringstream(voice.notes), phrases));
        _length = std::max(_length, voice.start + _parts.back().end);
    }
    if (!_description.oneOf.empty()) return;
    if (const double seconds = _length * _description.beat; !(seconds > 0.001 && seconds <= 600))
        throw std::runtime_error("it must last up to 600 seconds");
}

const std::vector<float>& Sound::Samples() const
{
    std::call_once(_areMade, [this] {
        const double beat = _description.beat * Rate; // in samples
        std::vector<float> samples(static_cast<std::size_t>(_length * beat)), echoed;
        for (std::size_t i = 0; i < _parts.size(); i++)
        {
            const Part& part = _parts[i];
            const Voice& voice = _description.voices[i];
            const float volume = voice.volume * _description.volume;
            std::map<std::tuple<float, double, unsigned>, std::vector<float>> known; // a cache, since most notes repeat
            double start = voice.start;
            do {
                for (const Note& note : part.notes)
                {
                    const auto first = static_cast<std::size_t>((start + note.start) * beat);
                    const auto take = static_cast<unsigned>(first % 4);
                    std::vector<float>& played = known[{note.frequency, note.length, take}];
                    if (played.empty()) played = Play(voice, note, take);
                    Add(played, first, volume * note.loudness, samples);
                    if (voice.echo > 0) Add(played, first, volume * note.loudness * voice.echo, echoed);
                }
                start += part.end;
            } while (IsSong() && part.end > 0 && start < _length);
        }
        if (!echoed.empty()) AddRoom(echoed, samples);
        for (float& sample : samples) sample = Soften(sample);
        _samples = std::move(samples);
        _isComputed = true;
    });
    return _samples;
}

float Sound::Soften(float sample)
{
    constexpr float straight = 0.7f;
    const float above = std::abs(sample) - straight;
    return above <= 0 ? sample : std::copysign(straight + (1 - straight) * std::tanh(above / (1 - straight)), sample);
}

// Smooths a wave's jump at 0, against aliasing. `step` is the share of the wave that one sample covers.
static float SmoothJump(float part, float step)
{
    if (part < step) return -(1 - part / step) * (1 - part / step);
    if (part > 1 - step) return (1 - (1 - part) / step) * (1 - (1 - part) / step);
    return 0;
}

// Returns the wave's value. `part` is the share of its period that has passed, from 0 to 1.
static float ValueOf(Wave wave, float part, float step, float loudness)
{
    switch (wave)
    {
    case Wave::Triangle: return 4 * std::abs(part - 0.5f) - 1;
    case Wave::Saw: return 0.6f * (2 * part - 1 - SmoothJump(part, step)); // scaled to be as loud as the others
    case Wave::Square:
        return 0.6f * ((part < 0.5f ? 1.0f : -1.0f) + SmoothJump(part, step) -
                       SmoothJump(part < 0.5f ? part + 0.5f : part - 0.5f, step));
    case Wave::Bell: return std::sin(turn * part + 1.5f * loudness * std::sin(turn * 4 * part));
    default: return std::sin(turn * part);
    }
}

// A filter with a low-pass and a band-pass output.
struct Filter
{
    float first = 0, second = 0, g = 0, damping = 1.4f;

    void Set(float frequency) { g = std::tan(turn / 2 * std::min(frequency, 16000.0f) / Sound::Rate); }

    void Step(float sample)
    {
        around = (first + g * (sample - second)) / (1 + g * (g + damping));
        below = second + g * around;
        first = 2 * around - first;
        second = 2 * below - second;
    }

    float around = 0, below = 0;
};

struct Randomness
{
    std::uint32_t state;

    float Next() // from -1 to 1
    {
        state ^= state << 13;
        state ^= state >> 17;
        state ^= state << 5;
        return static_cast<float>(state) / 2147483648.0f - 1;
    }
};

// A plucked string: its wave runs back and forth, and gets weaker and duller each time.
struct PluckedString
{
    std::vector<float> wave;
    float keeps, tuning, last = 0, tunedFrom = 0, tuned = 0;

    PluckedString(float frequency, float fade, Randomness& randomness)
    {
        const float length = Sound::Rate / frequency - 0.5f, whole = std::floor(length - 0.1f);
        keeps = fade > 0 ? std::pow(0.1f, 1 / (frequency * fade)) : 1;
        tuning = (1 - (length - whole)) / (1 + (length - whole));
        wave.resize(static_cast<std::size_t>(whole));
        for (std::size_t i = 0; i < wave.size(); i++) // plucked at a fifth of its length
            wave[i] = (i * 5 < wave.size() ? 1.2f : -0.3f) + 0.15f * randomness.Next();
    }

    float Step(std::size_t i)
    {
        float& here = wave[i % wave.size()];
        const float heard = here, rounded = keeps * (heard + last) / 2;
        last = heard;
        tuned = tuning * (rounded - tuned) + tunedFrom;
        tunedFrom = rounded;
        here = tuned;
        return heard;
    }
};

std::vector<float> Sound::Play(const Voice& voice, const Note& note, unsigned take) const
{
    constexpr float second = Rate;
    const float held = static_cast<float>(note.length) * _description.beat * second, release = voice.release * second;
    const float attack = voice.attack * second;
    const float fading = voice.fade > 0 ? std::pow(0.1f, 1 / (voice.fade * second)) : 1;
    const bool isNoise = voice.wave == Wave::Noise, isString = voice.wave == Wave::String;
    Randomness randomness{(take + 1) * 0x9E3779B9u};
    std::optional<PluckedString> string;
    if (isString) string.emplace(note.frequency, voice.fade, randomness);
    Filter filter;
    float noiseVolume = 0;
    if (isNoise)
    {
        const float span = std::exp2(voice.width);
        filter.damping = (span - 1) / std::sqrt(span);
    }

    std::vector<float> samples(static_cast<std::size_t>(held + release));
    float loudness = 1, step = 0, part = 0, otherPart = 0.37f;
    const float other = std::exp2(voice.chorus / 12);
    for (std::size_t i = 0; i < samples.size(); i++)
    {
        const auto time = static_cast<float>(i);
        float share = loudness * (time < attack ? time / attack : 1);
        if (time > held) share *= 1 - (time - held) / release;
        if (i % 16 == 0)
        {
            const float sway = std::clamp(time / second * 4 - 1, 0.0f, 1.0f) * std::sin(turn * 5.5f * time / second);
            const float moved = voice.slide * time / second / _description.beat + voice.vibrato * sway;
            const float frequency = std::min(note.frequency * std::exp2(moved / 12), 18000.0f);
            step = frequency / second;
            if (isNoise || voice.tone > 0) filter.Set(isNoise ? frequency : frequency * (1 + voice.tone * share));
            // Noise is as loud as the other waves, however narrow its band is.
            if (isNoise) noiseVolume = 0.7f * std::sqrt(filter.damping / std::max(filter.g, 0.01f));
        }
        float value = 0;
        if (isNoise)
        {
            filter.Step(randomness.Next());
            value = filter.around * noiseVolume;
        }
        else
        {
            value = isString ? string->Step(i) : ValueOf(voice.wave, part, step, share);
            if (voice.chorus != 0 && !isString)
            {
                value = (value + ValueOf(voice.wave, otherPart, step, share)) * 0.7f;
                otherPart += step * other;
                otherPart -= std::floor(otherPart);
            }
            if (voice.tone > 0)
            {
                filter.Step(value);
                value = filter.below;
            }
            part += step;
            part -= std::floor(part);
        }
        samples[i] = value * share;
        if (time >= attack && !isString) loudness *= fading;
    }
    return samples;
}

// Adds a played note to the samples. In a song, what rings on after the end is heard at the beginning.
void Sound::Add(const std::vector<float>& played, std::size_t first, float volume, std::vector<float>& samples) const
{
    const auto length = static_cast<std::size_t>(_length * _description.beat * Rate);
    if (samples.size() < (IsSong() ? length : first + played.size()))
        samples.resize(IsSong() ? length : first + played.size());
    for (std::size_t i = 0; i < played.size(); i++) samples[(first + i) % samples.size()] += played[i] * volume;
}

// Adds the reverb of a small room: sounds come back again and again, duller each time.
void Sound::AddRoom(std::vector<float> heard, std::vector<float>& samples) const
{
    struct Delay
    {
        std::vector<float> line;
        std::size_t at = 0;
        float dull = 0;

        explicit Delay(std::size_t length) : line(length) {}
        float& Next() { return line[at = (at + 1) % line.size()]; }
    };

    std::array walls{Delay(1427), Delay(1559), Delay(1693), Delay(1801)};
    std::array corners{Delay(223), Delay(557)};
    if (!IsSong()) heard.resize(heard.size() + Rate * 3 / 4);
    samples.resize(std::max(samples.size(), heard.size()));
    for (int round = IsSong() ? 0 : 1; round < 2; round++) // a song's end still echoes at its beginning
        for (std::size_t i = 0; i < heard.size(); i++)
        {
            float sum = 0;
            for (Delay& wall : walls)
            {
                float& here = wall.Next();
                sum += here;
                wall.dull += (here - wall.dull) * 0.6f;
                here = heard[i] + wall.dull * 0.76f;
            }
            sum *= 0.35f;
            for (Delay& corner : corners)
            {
                float& here = corner.Next();
                const float before = here;
                here = sum + before * 0.5f;
                sum = before - sum * 0.5f;
            }
            if (round == 1) samples[i] += sum;
        }
}
} // namespace engine
