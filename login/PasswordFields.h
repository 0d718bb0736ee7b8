#pragma once
// Password fields hide their text until the player wants to see it. The buttons beside them show which.
#include "engine/ui/InputField.h"
#include "toolkit/ui/ZorvikButton.h"

namespace login
{
struct PasswordFields
{
    RECORD(PasswordFields)
    std::vector<Ref<engine::InputField>> fields;
    std::vector<Ref<ThemedZorvikButton>> buttons;

    void Mask(bool masked) const;
};
} // namespace login
