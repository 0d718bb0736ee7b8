#include "login/PasswordFields.h"

namespace login
{
REFLECT(PasswordFields, void, Field(fields), Field(buttons))

void PasswordFields::Mask(bool masked) const
{
    for (const auto& field : fields)
        if (field) field.Get()->SetMasked(masked);
    for (const auto& button : buttons)
        if (button) button.Get()->SetTheme(masked ? "button-show-pw" : "button-hide-pw");
}
} // namespace login
