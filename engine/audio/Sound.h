#pragma once
// Sounds and music, described in text and made when they are first heard.
//
//     { "coins": { "voices": [ { "notes": "B5 E6:3", "wave": "Square", "fade": 0.3 } ] } } effects.sounds.json
//
// A voice plays its notes one after another: "C4" for one beat, "F#4:2.5" for more, "C4+E4+G4" together, "." for a
// rest; "|" only helps the eye. In a song, voices that are shorter than the longest start over until that is over.
#include "engine/assets/Assets.h"
#include <mutex>

namespace engine
{
enum class Wave
{
    Sine,
    Triangle,
    Square,
    Saw,
    Noise // the higher the note, the brighter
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
    float slide = 0;       // semitones that a note moves in each of its beats
};

struct SoundDescription
{
    RECORD(SoundDescription)
    std::vector<Voice> voices;
    float beat = 0.08f;  // seconds
    bool isSong = false; // it begins again at its end
    float crossFade = 1; // seconds in which it takes the place of the song before
};

class Sound : public Asset
{
  public:
    static constexpr int Rate = 44100; // samples in a second

    explicit Sound(SoundDescription description); // throws if a note can't be read

    bool IsSong() const { return _description.isSong; }
    double CrossFade() const { return _description.crossFade; }

    // From -1 to 1. Made by the first call, from any thread.
    const std::vector<float>& Samples() const;

  private:
    struct Note
    {
        double start, length; // in beats
        float frequency;
    };

    struct Part
    {
        std::vector<Note> notes;
        double end = 0;
    };

    static Part ReadNotes(const std::string& text);
    void Add(const Voice& voice, const Note& note, double start, std::vector<float>& samples) const;

    SoundDescription _description;
    std::vector<Part> _parts; // one for each voice
    double _length = 0;       // in beats
    mutable std::once_flag _areMade;
    mutable std::vector<float> _samples;
};
} // namespace engine
