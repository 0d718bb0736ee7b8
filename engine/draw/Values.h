#pragma once
// Named values that control a look at run time, such as "_FadeIn" or "_BaseColor". Materials have values, each renderer
// in the world has its own block, and some values apply to the whole world.
//
//     constexpr ValueId fadeIn("_FadeIn");
//     _block.Set(fadeIn, 0.5f);
//     renderer->SetBlock(_block);
//
// All can be set and read; WorldRenderer.h lists those that have an effect in the world. A keyword is a number, 0 or 1.
#include "engine/draw/Color.h"
#include "engine/scene/NameHash.h"
#include "engine/scene/Place.h"
#include <vector>

namespace engine
{
using ValueId = NameHash;

struct Vec4
{
    float x = 0, y = 0, z = 0, w = 0;
    friend constexpr bool operator==(const Vec4&, const Vec4&) = default;
};

class Values
{
  public:
    void Set(ValueId id, const Vec4& value);
    void Set(ValueId id, float value) { Set(id, Vec4{value, 0, 0, 0}); }
    void Set(ValueId id, const Color& value) { Set(id, Vec4{value.r, value.g, value.b, value.a}); }
    void Set(ValueId id, const Matrix& value);

    // Null if the value was never set.
    const Vec4* Find(ValueId id) const;

    Vec4 Vector(ValueId id) const;
    float Number(ValueId id, float otherwise = 0) const;
    Color ColorOf(ValueId id, const Color& otherwise = {}) const;
    Matrix MatrixOf(ValueId id) const;

    bool IsEmpty() const { return _entries.empty(); }

  private:
    struct Entry
    {
        ValueId id;
        Vec4 value;
    };

    std::vector<Entry> _entries; // a list, since there are few
};
} // namespace engine
