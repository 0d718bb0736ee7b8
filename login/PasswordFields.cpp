#include "login/PasswordFields.h"

namespace login
{
REFLECT(PasswordFields, void, Field(fields), Field(buttons))

void PasswordFields::Mask(bool masked) const
{
    for (const auto& field : fields)
        if (field) field->SetMasked(masked);
    for (const auto& button : buttons)
        if (button) button->SetTheme(masked ? "button-show-pw" : "button-hide-pw");
}
} // namespace login
