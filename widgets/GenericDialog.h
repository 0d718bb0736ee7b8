#pragma once
// A dialog that shows a message: title, text, and up to two buttons that both close it.
//
//     GenericDialog::Show("title_coming_soon", "desc_coming_soon");
//     co_await GoOnAfter{GenericDialog::Ask({.title = title, .body = text, .showsConfirmButton = true})};
//
// All dialogs are used like this one. `Show` opens the dialog, and doesn't wait. `Ask` ends when the dialog has gone,
// however it was closed, or can't be loaded; never await it in a button's action, which would block the dialog's own
// buttons. A dialog's template is based on "frame-dialog". Titles and texts are localization keys, or plain text.
#include "toolkit/screens/ScreenController.h"

class ZorvikText;

// What a tap on a link within the text does.
enum class DialogLinks
{
    None,
    Hyperlinkable, // opens the link
    Clipboardable  // copies the link
};

class GenericDialog : public ScreenDialogController
{
    REFLECTED(GenericDialog)
  public:
    struct InitData
    {
        std::string title, body;
        bool showsCloseButton = false, showsConfirmButton = false;
        bool cancelOnDividerClick = false; // a tap outside the dialog closes it too
        Delegate<void()> onDone;           // called after the dialog has closed
        bool prelocalized = false;         // title and body are final, even if they look like keys
        DialogLinks componentOptions = DialogLinks::None;
    };

    static void Show(InitData data);
    static void Show(std::string title, std::string body, bool showsCloseButton = true,
                     bool cancelOnDividerClick = true, bool showConfirmButton = true, Delegate<void()> onDone = {});
    static void ShowScrollable(InitData data); // for long texts
    static Task<> Ask(InitData data);

    Task<> OnBeginScreen(Any userData) override;
    Task<> DialogDidCancel() override;
    virtual Task<> ClosePressed();

  private:
    Ref<ZorvikText> _title, _body;
    Ref<ZorvikButton> _confirmButton, _closeButton;
    Ref<engine::Component> _clipboardableComponent, _hyperlinkComponent;
    Delegate<void()> _onDone;
};
