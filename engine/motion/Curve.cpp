#include "engine/motion/Curve.h"
#include "ZorvikCore/Format.h"
#include "ZorvikCore/StandardParser.h"
#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace engine
{
namespace
{
constexpr float jump = std::numeric_limits<float>::infinity();

// Splits a text into keys, and each key into its words.
std::vector<std::vector<std::string>> SplitKeys(const std::string& text)
{
    std::vector<std::vector<std::string>> keys(1);
    std::string word;
    for (const char letter : text + ' ')
    {
        if (letter != ' ' && letter != ',')
        {
            word += letter;
            continue;
        }
        if (!word.empty()) keys.back().push_back(std::exchange(word, {}));
        if (letter == ',') keys.emplace_back();
    }
    return keys;
}

// Returns a smooth slope at key b, with which the curve doesn't overshoot its keys.
float SmoothSlope(const Curve::Key& a, const Curve::Key& b, const Curve::Key& c)
{
    const float before = (b.value - a.value) / (b.time - a.time), behind = (c.value - b.value) / (c.time - b.time);
    return before * behind <= 0 ? 0 : 2 * before * behind / (before + behind);
}
} // namespace

float Curve::At(float time) const
{
    if (_keys.empty()) return 0;
    std::size_t next = 0;
    while (next < _keys.size() && _keys[next].time <= time) next++;
    if (next == 0) return _keys.front().value;
    if (next == _keys.size()) return _keys.back().value;

    const Key &a = _keys[next - 1], &b = _keys[next];
    if (a.slopeBehind == jump) return a.value;
    const float length = b.time - a.time, s = (time - a.time) / length, rest = 1 - s;
    return rest * rest * ((1 + 2 * s) * a.value + s * length * a.slopeBehind) +
           s * s * ((3 - 2 * s) * b.value - rest * length * b.slopeBefore);
}

std::string Curve::ToText() const
{
    if (!_keys.empty() && _keys.front().slopeBehind == jump)
    {
        std::string text = "step";
        for (const Key& key : _keys) text += Format(&key == &_keys[0] ? " {0} {1}" : ", {0} {1}", key.time, key.value);
        return text;
    }
    std::string text;
    for (const Key& key : _keys)
        text += Format(text.empty() ? "{0} {1} {2} {3}" : ", {0} {1} {2} {3}", key.time, key.value, key.slopeBefore,
                       key.slopeBehind);
    return text;
}

bool Curve::FromText(const std::string& text, Curve& curve)
{
    curve._keys.clear();
    auto keys = SplitKeys(text);
    const std::string shape = keys[0].empty() ? std::string() : keys[0][0];
    const bool isLinear = shape == "linear", isStepped = shape == "step";
    if (isLinear || isStepped) keys[0].erase(keys[0].begin());
    if (keys.size() == 1 && keys[0].empty()) return true;

    std::vector<Key> read;
    for (const auto& words : keys)
    {
        Key key;
        float* const numbers[] = {&key.time, &key.value, &key.slopeBefore, &key.slopeBehind};
        if (words.size() < 2 || words.size() > 4) return false;
        for (std::size_t i = 0; i < words.size(); i++)
            if (!StandardParser::ParseFloat(words[i], *numbers[i])) return false;
        if (!read.empty() && key.time <= read.back().time) return false;
        if (words.size() == 3) key.slopeBehind = key.slopeBefore;
        read.push_back(key);
    }

    // Fills in the slopes that the text leaves open.
    for (std::size_t i = 0; i < read.size(); i++)
    {
        Key& key = read[i];
        if (isStepped) key.slopeBefore = key.slopeBehind = jump;
        if (keys[i].size() > 2 || isStepped) continue;
        const auto straight = [&](std::size_t a) {
            return (read[a + 1].value - read[a].value) / (read[a + 1].time - read[a].time);
        };
        if (isLinear)
        {
            if (i > 0) key.slopeBefore = straight(i - 1);
            if (i + 1 < read.size()) key.slopeBehind = straight(i);
        }
        else if (i > 0 && i + 1 < read.size())
            key.slopeBefore = key.slopeBehind = SmoothSlope(read[i - 1], key, read[i + 1]);
    }
    curve._keys = std::move(read);
    return true;
}

Color ColorCurve::At(float time) const
{
    if (_keys.empty()) return {};
    std::size_t next = 0;
    while (next < _keys.size() && _keys[next].time <= time) next++;
    if (next == 0) return _keys.front().color;
    if (next == _keys.size()) return _keys.back().color;
    const Key &a = _keys[next - 1], &b = _keys[next];
    return Lerp(a.color, b.color, (time - a.time) / (b.time - a.time));
}

std::string ColorCurve::ToText() const
{
    std::string text;
    for (const Key& key : _keys) text += Format(text.empty() ? "{0} {1}" : ", {0} {1}", key.time, key.color.ToText());
    return text;
}

bool ColorCurve::FromText(const std::string& text, ColorCurve& curve)
{
    curve._keys.clear();
    std::vector<Key> read;
    const auto keys = SplitKeys(text);
    for (const auto& words : keys)
    {
        Key key;
        const bool hasTime = keys.size() > 1 || words.size() > 1;
        if (words.size() != (hasTime ? 2 : 1) || !Color::FromText(words.back(), key.color)) return false;
        if (hasTime && !StandardParser::ParseFloat(words[0], key.time)) return false;
        if (!read.empty() && key.time <= read.back().time) return false;
        read.push_back(key);
    }
    curve._keys = std::move(read);
    return true;
}
} // namespace engine
