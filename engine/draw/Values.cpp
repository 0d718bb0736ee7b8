#include "engine/draw/Values.h"

namespace engine
{
void Values::Set(ValueId id, const Vec4& value)
{
    for (Entry& entry : _entries)
        if (entry.id == id)
        {
            entry.value = value;
            return;
        }
    _entries.push_back({id, value});
}

void Values::Set(ValueId id, const Matrix& value)
{
    const Vec3 columns[] = {value.x, value.y, value.z, value.origin};
    for (std::uint32_t i = 0; i < 4; i++) Set(id.Part(i), Vec4{columns[i].x, columns[i].y, columns[i].z, 0});
}

const Vec4* Values::Find(ValueId id) const
{
    for (const Entry& entry : _entries)
        if (entry.id == id) return &entry.value;
    return nullptr;
}

Vec4 Values::Vector(ValueId id) const
{
    const Vec4* value = Find(id);
    return value ? *value : Vec4{};
}

float Values::Number(ValueId id, float otherwise) const
{
    const Vec4* value = Find(id);
    return value ? value->x : otherwise;
}

Color Values::ColorOf(ValueId id, const Color& otherwise) const
{
    const Vec4* value = Find(id);
    return value ? Color{value->x, value->y, value->z, value->w} : otherwise;
}

Matrix Values::MatrixOf(ValueId id) const
{
    const auto column = [&](std::uint32_t number) {
        const Vec4 value = Vector(id.Part(number));
        return Vec3{value.x, value.y, value.z};
    };
    return Find(id) ? Matrix{column(0), column(1), column(2), column(3)} : Matrix{};
}
} // namespace engine
