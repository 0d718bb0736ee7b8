#include "engine/draw/Material.h"

namespace engine
{
REFLECT_ENUM(Blend, Normal, Add, Multiply)
REFLECT(MaterialDescription, void, Field(blend), Field(isGrey), Field(color), Field(sprite), Field(values))

const bool registered = Assets::Register<Material>(
    "material", [](const AssetSource& source) { return std::make_shared<Material>(source.As<MaterialDescription>()); });

Material::Material(const MaterialDescription& description) : _description(description)
{
    for (const auto& [name, color] : description.values) _values.Set(ValueId(name), color);
}
} // namespace engine
