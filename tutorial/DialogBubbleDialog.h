#pragma once
// The dialog "ui-screen-tutorial_image_dialog": a text with one picture, two with an arrow between them, or a spinner.
// It can lack a close button; then the code that opened it closes it.
#include "toolkit/screens/ScreenController.h"
#include "tutorial/parts/Presentation.h"

namespace tutorial
{
class DialogBubbleDialog : public ScreenDialogController
{
    REFLECTED(DialogBubbleDialog)
  public:
    static constexpr const char* address = "ui-screen-tutorial_image_dialog";
    static Task<> Show(DialogBubble part); // ends when the dialog has gone
    static void Close();

    Task<> OnBeginScreen(Any userData) override;

  private:
    Task<> ShowPictures(std::vector<SpritePair> sprites, std::size_t count);
    void ShowCaptions(const std::vector<std::string>& captions, std::size_t count);

    Ref<ZorvikText> _text;
    std::vector<Ref<engine::Image>> _images; // one, or two
    Ref<engine::SceneObject> _multiArrowImage, _captionHolder, _spinnerContainer, _nonSpinnerContainer;
    std::vector<Ref<ZorvikText>> _multiCaptions;
    Ref<ZorvikButton> _closeButton;
};
} // namespace tutorial
