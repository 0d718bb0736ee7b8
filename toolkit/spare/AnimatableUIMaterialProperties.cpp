#include "toolkit/spare/AnimatableUIMaterialProperties.h"
#include "engine/ui/Image.h"

REFLECT(AnimatableUIMaterialProperties, engine::Component, Field(_propertyName), Field(_propertyValue),
        Field(_material))

void AnimatableUIMaterialProperties::OnStarted()
{
    auto* image = Host()->Get<engine::Image>();
    const auto& original = _material || !image ? _material : image->GetMaterial();
    if (!image || !original) return;
    _modifiedMaterial = std::make_shared<engine::Material>(*original);
    image->SetMaterial(_modifiedMaterial);
}

void AnimatableUIMaterialProperties::OnLateFrame()
{
    if (_modifiedMaterial) _modifiedMaterial->Set(engine::ValueId(_propertyName), _propertyValue);
}
