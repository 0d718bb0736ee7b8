#pragma once
// Named ways to draw something: "greyscale" takes the colour out of a picture, "light" adds it to what is below.
//
//     { "greyscale": { "isGrey": true }, "light": { "blend": "Add" } }        looks.materials.json
//
// Loaded materials are shared and stay as they are. To change values, take a copy:
//
//     auto own = std::make_shared<Material>(*material);
//     image->SetMaterial(own);
//     own->Set(ValueId("_MaskWipeControl"), 0.5f);            // half of the image is seen
#include "engine/assets/Assets.h"
#include "engine/draw/DrawList.h"
#include "engine/draw/Values.h"

namespace engine
{
class Sprite;

struct MaterialDescription
{
    RECORD(MaterialDescription)
    Blend blend = Blend::Normal;
    bool isGrey = false;
    Color color;                          // multiplied by the graphic's own
    std::shared_ptr<const Sprite> sprite; // replaces that of a WorldRenderer; an Image ignores it
    std::map<std::string, Color> values;  // colours by name, for looks that need more than one
};

class Material : public Asset
{
  public:
    explicit Material(const MaterialDescription& description);

    Blend GetBlend() const { return _description.blend; }
    bool IsGrey() const { return _description.isGrey; }
    const Color& GetColor() const { return _description.color; }
    const std::shared_ptr<const Sprite>& GetSprite() const { return _description.sprite; }

    const Values& GetValues() const { return _values; }
    template <class T>
    void Set(ValueId id, const T& value)
    {
        _values.Set(id, value);
    }

  private:
    MaterialDescription _description;
    Values _values;
};
} // namespace engine
