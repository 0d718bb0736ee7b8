#include "engine/effects/Trails.h"
#include <algorithm>
#include <cmath>

namespace engine
{
REFLECT(Trail, Effect, Field(_sprite), Field(_life), Field(_colors), Field(_width))
REFLECT(LineTrail, Trail)
REFLECT(WeaponTrail, Trail, Field(_start), Field(_end))

void Trail::OnEnabled()
{
    Effect::OnEnabled();
    Clear();
    if (!IsPaused()) Resume();
}

void Trail::SetColors(const Color& start, const Color& end)
{
    _colors = ColorCurve({{0, start}, {1, end}});
}

void Trail::Move(float seconds)
{
    for (Edge& edge : _edges) edge.age += seconds;
    std::erase_if(_edges, [this](const Edge& edge) { return edge.age >= _life; });
    const auto edge = NewEdge();
    if (!edge) return;

    // While its object rests, a trail gets no new pieces.
    if (!_edges.empty() && _edges.back().low == edge->low && _edges.back().high == edge->high)
        _edges.back().age = 0;
    else
        AddArcTo(*edge);
}

// Extends the ribbon. A blade may turn far within a frame: the ribbon follows its arc, not the straight line.
void Trail::AddArcTo(const Edge& next)
{
    const Edge last = _edges.empty() ? next : _edges.back();
    const Vec3 from = last.high - last.low, to = next.high - next.low;
    const float angle = std::atan2(Length(Cross(from, to)), Dot(from, to));
    const int pieces = 1 + static_cast<int>(angle / 0.2f);
    for (int i = 1; i < pieces; i++)
    {
        const float share = static_cast<float>(i) / static_cast<float>(pieces);
        const Vec3 low = Lerp(last.low, next.low, share);
        const Vec3 blade = Normalized(Lerp(from, to, share)) * Lerp(Length(from), Length(to), share);
        _edges.push_back({low, low + blade, last.age * (1 - share)});
    }
    _edges.push_back(next);
}

void Trail::Draw(EffectPen& pen) const
{
    const float width = _width * Host()->WorldScale().y / 2;
    const Vec3 towards = Cross(pen.Right(), pen.Up());
    EffectPen::Corner low, high;
    for (std::size_t i = 0; i < _edges.size(); i++)
    {
        const Edge& edge = _edges[i];
        const float share = _life > 0 ? std::min(edge.age / _life, 1.0f) : 1;
        const Vec3 along = _edges[std::min(i + 1, _edges.size() - 1)].low - _edges[i > 0 ? i - 1 : 0].low;
        const Vec3 side = Normalized(Cross(along, towards)) * width;
        Color color = _colors.At(share);
        color.a *= _opacity;
        const EffectPen::Corner nextLow{edge.low - side, color, {0, 1 - share}},
            nextHigh{edge.high + side, color, {1, 1 - share}};
        if (i > 0) pen.AddQuad(_sprite.get(), {low, high, nextHigh, nextLow});
        low = nextLow;
        high = nextHigh;
    }
}

std::optional<Trail::Edge> LineTrail::NewEdge() const
{
    return Edge{Host()->Position(), Host()->Position()};
}

void WeaponTrail::Activate()
{
    Clear();
    _isOn = true;
    _opacity = 1;
    _fadeSpeed = 0;
}

void WeaponTrail::Deactivate()
{
    Clear();
    _isOn = false;
}

void WeaponTrail::FadeOut(float seconds)
{
    _fadeSpeed = 1 / std::max(seconds, 0.001f);
}

void WeaponTrail::Move(float seconds)
{
    Trail::Move(seconds);
    _opacity -= _fadeSpeed * seconds;
    if (_opacity <= 0) Deactivate();
}

std::optional<Trail::Edge> WeaponTrail::NewEdge() const
{
    if (!_isOn || !_start || !_end) return {};
    return Edge{_start->Position(), _end->Position()};
}
} // namespace engine
