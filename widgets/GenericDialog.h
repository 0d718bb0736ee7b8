#pragma once
// A message: title, text, and up to two buttons that both close it.
//
//     GenericDialog::Show("title_coming_soon", "desc_coming_soon");
//     co_await GoOnAfter{GenericDialog::Ask({.title = title, .body = text, .showsConfirmButton = true})};
//
// All dialogs are used like this one. `Show` opens the dialog, and doesn't wait. `Ask` ends when the dialog has gone,
// whoever closed it, and also if it can't be loaded; never await it in the action of a button: the dialog's buttons
// would wait too. A dialog's template begins as "frame-dialog". Titles and texts are keys of translated texts, or plain
// ones.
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
        bool cancelOnDividerClick = false; // also a tap beside the dialog closes it
        Delegate<void()> onDone;           // after it has closed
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
