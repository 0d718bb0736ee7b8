#pragma once
// Password fields, and the buttons beside them that hide or show what the player types. Their look tells which.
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
