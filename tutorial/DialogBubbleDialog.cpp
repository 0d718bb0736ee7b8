#include "tutorial/DialogBubbleDialog.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Image.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/Shown.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ShowDialog.h"
#include <algorithm>

using namespace engine;

namespace tutorial
{
REFLECT(DialogBubbleDialog, ScreenDialogController, Field(_text), Field(_images), Field(_multiArrowImage),
        Field(_captionHolder), Field(_spinnerContainer), Field(_nonSpinnerContainer), Field(_multiCaptions),
        Field(_closeButton))

Task<> DialogBubbleDialog::Show(DialogBubble part)
{
    return ShowDialogUntilGone(address, std::move(part));
}

void DialogBubbleDialog::Close()
{
    auto* director = ServicesManager::Get<ScreenDirector>(); // null while the game ends
    if (director && (director->IsScreenOrDialogInStack(address) || director->CurrentlyLoadingDialogAddress == address))
        director->PopDialog(std::string(address)).Forget();
}

Task<> DialogBubbleDialog::OnBeginScreen(Any userData)
{
    const auto* part = userData.Get<DialogBubble>();
    if (!part) return DoneTask();
    using enum DialogBubbleDisplay;
    const std::size_t wanted = part->displayType == MultiImage ? 2 : part->displayType == Image ? 1 : 0;
    const std::size_t pictures = std::min({wanted, part->spritePacks.size(), _images.size()});
    _text->SetText(CleanLine(part->text));
    SetShown(_spinnerContainer, part->displayType == Spinner);
    SetShown(_nonSpinnerContainer, pictures > 0);
    SetShown(_multiArrowImage, pictures > 1 && part->useArrow);
    SetShown(_closeButton, !part->uncloseable);
    SetCancelOnDialogDividerClick(!part->uncloseable);
    ShowCaptions(part->captions, wanted);
    return ShowPictures(part->spritePacks, pictures);
}

// Shows the pictures. The dialog itself is only shown once they are loaded.
Task<> DialogBubbleDialog::ShowPictures(std::vector<SpritePair> sprites, std::size_t count)
{
    for (std::size_t i = 0; i < _images.size(); i++)
    {
        const std::string address = i < count ? sprites[i].spriteAddressable : "";
        const auto sprite =
            address.empty() || address == "atlas-[]" ? nullptr : co_await LoadToGroup<Sprite>(address, "tutorial");
        SetShown(_images[i], sprite != nullptr);
        if (sprite && _images[i]) _images[i]->SetSprite(sprite);
    }
}

void DialogBubbleDialog::ShowCaptions(const std::vector<std::string>& captions, std::size_t count)
{
    const std::size_t shown = std::min(count, captions.size());
    SetShown(_captionHolder, shown > 0);
    for (std::size_t i = 0; i < _multiCaptions.size(); i++)
    {
        SetShown(_multiCaptions[i], i < shown);
        if (i < shown && _multiCaptions[i]) _multiCaptions[i]->SetText(CleanLine(captions[i]));
    }
}
} // namespace tutorial
