#pragma once
// The triangles of a frame in drawing order, with their textures and colours. Everything visible adds its own;
// neighbours that share texture, blend mode and clip are batched.
#include "ZorvikCore/Vectors.h"
#include "engine/draw/Color.h"
#include "engine/scene/Place.h"
#include <cstdint>
#include <optional>
#include <vector>

namespace engine
{
// Identifies a sheet of pictures and glyphs (Textures.h); 0 is plain white.
using TextureId = std::uint32_t;

enum class Blend : std::uint8_t
{
    Normal,
    Add, // light: fire, sparks, glow
    Multiply
};

struct Vertex
{
    Vec2 position; // in pixels of the screen, from the lower left
    Color color;
    Vec2 uv; // share of the sheet, from its lower left; (0, 0) is white on every sheet
};

class DrawList
{
  public:
    struct Batch
    {
        TextureId texture = 0;
        Blend blend = Blend::Normal;
        std::optional<Rect> clip; // in pixels
        std::uint32_t firstIndex = 0, indexCount = 0;
    };

    void Clear();

    // Adds triangles, whose indices refer to the given vertices.
    void Add(TextureId texture, Blend blend, const std::vector<Vertex>& vertices,
             const std::vector<std::uint32_t>& indices);
    void AddQuad(TextureId texture, Blend blend, const Vertex (&corners)[4]); // in the order around the quad

    // Marks everything added so far to be drawn with a quarter of the pixels.
    void DrawCoarsely() { _coarseBatches = _batches.size(); }
    std::size_t CoarseBatches() const { return _coarseBatches; } // their number; they come first

    // Clips what is added until PopClip, in addition to the current clip.
    void PushClip(const Rect& pixels);
    void PopClip();
    const Rect* Clip() const { return _clips.empty() ? nullptr : &*_clips.back(); }

    const std::vector<Vertex>& Vertices() const { return _vertices; }
    const std::vector<std::uint32_t>& Indices() const { return _indices; }
    const std::vector<Batch>& Batches() const { return _batches; }

  private:
    Batch& BatchFor(TextureId texture, Blend blend);
    void Whiten(std::size_t firstVertex);

    std::vector<Vertex> _vertices;
    std::vector<std::uint32_t> _indices;
    std::vector<Batch> _batches;
    std::vector<std::optional<Rect>> _clips;
    std::size_t _coarseBatches = 0;
};
} // namespace engine
