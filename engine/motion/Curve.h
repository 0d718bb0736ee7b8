#pragma once
// Numbers and colours as functions of time, written as text in templates, clips and records.
//
//     Curve alert;                                                 "alert": "0 0, 0.1 1, 0.8 0"
//     fader->SetOpacity(alert.At(secondsSinceTheHit));
//
// Keys are "time value". A curve passes through them smoothly, is flat at its highs, lows and ends, and never
// overshoots. A leading "linear" draws straight lines, "step" jumps at the keys. A third number sets the slope at a
// key, a fourth the slope after it: "0 0 5, 0.3 1" starts fast. Colours are interpolated linearly: "0 #fff, 1 #f800".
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

    // Returns the value at a time: constant before the first key and after the last, and 0 without keys.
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
    static bool FromText(const std::string& text, ColorCurve& curve); // a single colour is constant
    friend bool operator==(const ColorCurve&, const ColorCurve&) = default;

  private:
    std::vector<Key> _keys;
};
} // namespace engine
