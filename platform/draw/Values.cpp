#include "platform/draw/Values.h"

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
} // namespace engine
