#include "platform/draw/Material.h"

namespace engine
{
REFLECT_ENUM(Blend, Normal, Add, Multiply)
REFLECT(MaterialDescription, void, Field(blend), Field(isGrey), Field(color))

const bool registered = Assets::Register<Material>(
    "material", [](const AssetSource& source) { return std::make_shared<Material>(source.As<MaterialDescription>()); });
} // namespace engine
