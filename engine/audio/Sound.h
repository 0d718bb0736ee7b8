#pragma once
// Sounds and music, described in text and synthesised when first played.
//
//     { "coins": { "voices": [ { "notes": "B5 E6:3", "wave": "Bell", "fade": 0.3 } ] } } effects.sounds.json
//
// A voice plays its notes one after another: "C4" for one beat, "F#4:2.5" for more, "C4+E4+G4" together, "." for a
// rest, "c4" at half the volume; "|" is only for readability. In a song, voices that are shorter than the longest
// repeat until it ends. A recurring part can be a named phrase, which notes and later phrases play once or, with
// "verse:2", several times:
//
//     "phrases": ["verse = D5:2 G5 A5:2 B5 | A5:3 F#5:3", "rest = .:12"],
//     "voices": [ { "notes": "verse rest verse:2" } ]
#include "engine/assets/Assets.h"
#include <atomic>
#include <map>
#include <mutex>
#include <sstream>

namespace engine
{
enum class Wave
{
    Sine,
    Triangle,
    Square,
    Saw,
    String, // plucked
    Bell,
    Noise // filtered to a band around the note
};

struct Voice
{
    RECORD(Voice)
    std::string notes;
    Wave wave = Wave::Sine;
    float volume = 0.3f;
    float start = 0;       // in beats
    float attack = 0.004f; // seconds until a note is at its loudest
    float fade = 0.3f;     // seconds from there until it is a tenth as loud
    float release = 0.03f; // seconds in which the note ends
    float slide = 0;       // semitones that a note slides per beat
    float vibrato = 0;     // semitones by which the pitch of long notes sways
    float chorus = 0;      // semitones between the note and a detuned second one
    float tone = 0;        // overtones that pass at the note's loudest moment; all if 0
    float width = 1.5f;    // of Noise, in octaves
    float echo = 0;        // level of the reverb
};

struct SoundDescription
{
    RECORD(SoundDescription)
    std::vector<std::string> phrases;
    std::vector<Voice> voices;
    std::vector<std::string> oneOf; // instead of voices: sounds to choose from, never the same twice in a row
    float volume = 1;               // of all voices
    float beat = 0.08f;             // seconds
    float hush = 0;                 // seconds for which this sound turns songs down
    bool isInTune = false;          // tuned to the songs, so callers can't change its pitch
    bool isSong = false;            // a song loops
    float crossFade = 1;            // seconds over which a song replaces the previous one
};

class Sound : public Asset
{
  public:
    static constexpr int Rate = 44100; // samples per second

    explicit Sound(SoundDescription description); // throws if a note can't be read

    bool IsSong() const { return _description.isSong; }
    bool IsInTune() const { return _description.isInTune; }
    double CrossFade() const { return _description.crossFade; }
    double Hush() const { return _description.hush; }
    const std::vector<std::string>& OneOf() const { return _description.oneOf; }

    // Returns the finished samples, from -1 to 1. The first call, on any thread, computes them.
    const std::vector<float>& Samples() const;
    bool IsComputed() const { return _isComputed; }

    // Soft clipping: keeps loud samples between -1 and 1 without a crackle.
    static float Soften(float sample);

  private:
    struct Note
    {
        double start, length; // in beats
        float frequency, loudness;
    };

    struct Part
    {
        std::vector<Note> notes;
        double end = 0;
    };

    using Phrases = std::map<std::string, Part>;

    static Part ReadNotes(std::istringstream words, const Phrases& phrases);
    std::vector<float> Play(const Voice& voice, const Note& note, unsigned take) const; // noise differs in each take
    void Add(const std::vector<float>& played, std::size_t first, float volume, std::vector<float>& samples) const;
    void AddRoom(std::vector<float> heard, std::vector<float>& samples) const;

    SoundDescription _description;
    std::vector<Part> _parts; // one for each voice
    double _length = 0;       // in beats
    mutable std::once_flag _areMade;
    mutable std::atomic<bool> _isComputed = false;
    mutable std::vector<float> _samples;
};
} // namespace engine
