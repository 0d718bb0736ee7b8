#include "engine/draw/DrawList.h"
#include <algorithm>

namespace engine
{
void DrawList::Clear()
{
    _vertices.clear();
    _indices.clear();
    _batches.clear();
    _clips.clear();
    _coarseBatches = 0;
}

DrawList::Batch& DrawList::BatchFor(TextureId texture, Blend blend)
{
    const std::optional<Rect> clip = _clips.empty() ? std::nullopt : _clips.back();
    Batch* last = _batches.size() == _coarseBatches ? nullptr : &_batches.back();
    const bool isShared = last && (last->texture == texture || last->texture == 0 || texture == 0);
    if (!isShared || last->blend != blend || last->clip != clip)
        return _batches.emplace_back(Batch{texture, blend, clip, static_cast<std::uint32_t>(_indices.size()), 0});
    last->texture = std::max(last->texture, texture);
    return *last;
}

// Sets texture coordinates to (0, 0), which is white on every sheet: a shape without a picture can use any of them.
void DrawList::Whiten(std::size_t firstVertex)
{
    for (std::size_t i = firstVertex; i < _vertices.size(); i++) _vertices[i].uv = {};
}

void DrawList::Add(TextureId texture, Blend blend, const std::vector<Vertex>& vertices,
                   const std::vector<std::uint32_t>& indices)
{
    const auto first = static_cast<std::uint32_t>(_vertices.size());
    BatchFor(texture, blend).indexCount += static_cast<std::uint32_t>(indices.size());
    _vertices.insert(_vertices.end(), vertices.begin(), vertices.end());
    if (texture == 0) Whiten(first);
    for (const auto index : indices) _indices.push_back(first + index);
}

void DrawList::AddQuad(TextureId texture, Blend blend, const Vertex (&corners)[4])
{
    const auto first = static_cast<std::uint32_t>(_vertices.size());
    BatchFor(texture, blend).indexCount += 6;
    _vertices.insert(_vertices.end(), std::begin(corners), std::end(corners));
    if (texture == 0) Whiten(first);
    _indices.insert(_indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void DrawList::PushClip(const Rect& pixels)
{
    Rect clip = pixels;
    if (!_clips.empty())
    {
        const Rect& above = *_clips.back();
        const float left = std::max(clip.x, above.x), bottom = std::max(clip.y, above.y);
        clip = {left, bottom, std::max(0.0f, std::min(clip.Right(), above.Right()) - left),
                std::max(0.0f, std::min(clip.Top(), above.Top()) - bottom)};
    }
    _clips.push_back(clip);
}

void DrawList::PopClip()
{
    _clips.pop_back();
}
} // namespace engine
