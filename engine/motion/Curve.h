#pragma once
// Numbers and colours that change along a time, written as texts in templates, clips and records.
//
//     Curve alert;                                                 "alert": "0 0, 0.1 1, 0.8 0"
//     fader->SetOpacity(alert.At(secondsSinceTheHit));
//
// Keys are "time value". A curve passes through them smoothly, rests at its highs, lows and ends, and never goes beyond
// them. "linear" in front draws straight lines, "step" jumps at the keys. A third number gives a key a slope of its
// own, a fourth another slope behind it: "0 0 5, 0.3 1" starts fast. Colours go straight from key to key: "0 #fff, 1
// #f800".
#include "engine/draw/Color.h"
#include <string>
#include <vector>

namespace engine
{
class Curve
{
  public:
    struct Key
    {
        float time = 0, value = 0;
        float slopeBefore = 0, slopeBehind = 0; // infinite: jumps at the next key

        friend constexpr bool operator==(const Key&, const Key&) = default;
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys) : _keys(std::move(keys)) {}

    // Before the first key the first value, behind the last key the last; 0 without keys.
    float At(float time) const;

    const std::vector<Key>& Keys() const { return _keys; } // in order of time
    bool IsEmpty() const { return _keys.empty(); }
    float EndTime() const { return _keys.empty() ? 0 : _keys.back().time; }

    std::string ToText() const;
    static bool FromText(const std::string& text, Curve& curve);
    friend bool operator==(const Curve&, const Curve&) = default;

  private:
    std::vector<Key> _keys;
};

class ColorCurve
{
  public:
    struct Key
    {
        float time = 0;
        Color color;

        friend constexpr bool operator==(const Key&, const Key&) = default;
    };

    ColorCurve() = default;
    explicit ColorCurve(std::vector<Key> keys) : _keys(std::move(keys)) {}

    Color At(float time) const; // white without keys
    const std::vector<Key>& Keys() const { return _keys; }

    std::string ToText() const;
    static bool FromText(const std::string& text, ColorCurve& curve); // one colour alone never changes
    friend bool operator==(const ColorCurve&, const ColorCurve&) = default;

  private:
    std::vector<Key> _keys;
};
} // namespace engine
