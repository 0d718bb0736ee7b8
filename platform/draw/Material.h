#pragma once
// How something is drawn, by name: "greyscale" takes the colour out of a picture, "light" adds it to what is below.
//
//     { "greyscale": { "isGrey": true }, "light": { "blend": "Add" } }        looks.materials.json
#include "platform/assets/Assets.h"
#include "platform/draw/DrawList.h"

namespace engine
{
struct MaterialDescription
{
    RECORD(MaterialDescription)
    Blend blend = Blend::Normal;
    bool isGrey = false;
    Color color; // multiplies with that of the graphic
};

class Material : public Asset
{
  public:
    explicit Material(const MaterialDescription& description) : _description(description) {}

    Blend GetBlend() const { return _description.blend; }
    bool IsGrey() const { return _description.isGrey; }
    const Color& GetColor() const { return _description.color; }

  private:
    MaterialDescription _description;
};
} // namespace engine
