#include "engine/ui/InputField.h"
#include "tests/support/SampleScreensTest.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/ConfirmationDialog.h"
#include "widgets/InputDialog.h"
#include "widgets/QuitGameDialog.h"

using namespace engine;
using Answer = ConfirmationDialog::RequestState;

namespace
{
class Dialogs : public SampleScreens
{
  protected:
    SceneObject* Panel(const char* path) { return On(director->GetCurrentDialog(), path); }
    std::string TextOf(const char* path) { return Panel(path)->Get<ZorvikText>()->Text(); }
    void TapBeside() { Tap({5, 5}); }
};

// Refuses the first answers.
struct Refusing : Object
{
    std::vector<Answer> heard;
    Completion<> decided;

    Task<> OnAnswer(Answer answer, Ref<ScreenDialogController> dialog)
    {
        heard.push_back(answer);
        if (answer != Answer::Confirm) co_return;
        co_await decided.Get();
        if (dialog) co_await dialog->PopDialog(true);
    }
};
} // namespace

TEST_F(Dialogs, MessagesStackAndReportWhenTheyHaveClosed)
{
    std::string gone;
    GenericDialog::Show("title_coming_soon", "no key but a text", true, false, true, [&] { gone += "lower "; });
    GenericDialog::Show("title_coming_soon", "desc_coming_soon", true, true, true, [&] { gone += "upper "; });
    Settle("message");
    EXPECT_EQ(TextOf("Panel/Header/Title"), "Coming soon");
    TapBeside();
    Settle("one_left");
    EXPECT_EQ(gone, "upper ");
    EXPECT_EQ(TextOf("Panel/Content/Body"), "no key but a text");
    TapBeside(); // this dialog stays
    Settle("stays");
    ASSERT_TRUE(director->GetCurrentDialog());
    TapOn(Panel("Panel/Buttons/Confirm"));
    Settle("none_left");
    EXPECT_EQ(gone, "upper lower ");
    EXPECT_FALSE(director->GetCurrentDialog());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Dialogs, TheCallerGetsAnAnswerHoweverTheDialogCloses)
{
    const auto ask = [] {
        return ConfirmationDialog::Ask({.titleText = "title_quit_game", .bodyText = "body_quit_level"});
    };
    const auto confirmed = ask();
    Settle("question");
    TapOn(Panel("Panel/Buttons/Confirm"));
    Settle("confirmed");
    EXPECT_EQ(confirmed.Get(), Answer::Confirm);

    const auto left = ask();
    Settle("question");
    TapBeside();
    Settle("left");
    EXPECT_EQ(left.Get(), Answer::Close);

    const auto closed = ask();
    Settle("question");
    director->PopAllDialogs(false).Forget();
    Settle("closed");
    EXPECT_EQ(closed.Get(), Answer::Close);
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Dialogs, AQuestionStaysUntilItsCallerClosesItAndTakesOneAnswerAtATime)
{
    const auto refusing = Make<Refusing>();
    ConfirmationDialog::Show({.callback = ConfirmationDialog::Callback::To<&Refusing::OnAnswer>(refusing.get()),
                              .titleText = "Buy it?",
                              .bodyText = "btn_cancel",
                              .confirmButtonText = "btn_cancel",
                              .localize = false});
    Settle("offer");
    EXPECT_EQ(TextOf("Panel/Content/Body"), "btn_cancel");
    TapOn(Panel("Panel/Buttons/Cancel"));
    Settle("refused");
    TapOn(Panel("Panel/Buttons/Confirm"));
    Frames(30);
    TapOn(Panel("Panel/Buttons/Cancel"));
    TapBeside();
    Settle("buying");
    EXPECT_EQ(refusing->heard, (std::vector{Answer::Cancel, Answer::Confirm}));
    ASSERT_TRUE(director->GetCurrentDialog());
    refusing->decided.Set();
    Settle("bought");
    EXPECT_FALSE(director->GetCurrentDialog());
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Dialogs, TypedTextIsValidatedAtOnce)
{
    const auto named = LiveFeedbackInputModal::Ask(
        {.titleText = "title_edit_username", .bodyText = "A \"\"short\"\" one", .prompt = "Ada"},
        [](const std::string& text) {
            return text.size() < 6 ? LiveFeedbackInputModal::Verdict{true, ""}
                                   : LiveFeedbackInputModal::Verdict{false, "option_music"};
        });
    Settle("name");
    EXPECT_EQ(TextOf("Panel/Content/Body"), "A \"short\" one");
    input.Type("Adabe\n"); // replaces the old name
    Frames(2);
    input.Type("lla"); // the return key has changed nothing
    Frames(2);
    EXPECT_EQ(TextOf("Panel/Content/Feedback"), "Music");
    EXPECT_FALSE(Panel("Panel/Buttons/Confirm")->Get<ZorvikButton>()->Interactable());
    Settle("too_long");
    TapOn(Panel("Panel/Buttons/Confirm"));
    Settle("still_there");
    ASSERT_TRUE(director->GetCurrentDialog());
    TapOn(Panel("Panel/Content/Input"));
    input.Type("\b\b\b");
    Frames(2);
    EXPECT_EQ(TextOf("Panel/Content/Feedback"), "");
    TapOn(Panel("Panel/Buttons/Confirm"));
    Settle("named");
    EXPECT_EQ(named.Get().state, InputDialog::RequestState::Confirm);
    EXPECT_EQ(named.Get().text, "Adabe");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Dialogs, LeavingABattleNeedsConfirmation)
{
    const auto left = QuitGameDialog::Ask("body_quit_pvp");
    Settle("quit");
    TapOn(Panel("Panel/Buttons/Quit"));
    Settle("quit_done");
    EXPECT_EQ(left.Get(), QuitGameDialog::RequestState::Quit);
    const auto stayed = QuitGameDialog::Ask("body_quit_pvp");
    Settle("quit");
    TapBeside();
    Settle("stayed");
    EXPECT_EQ(stayed.Get(), QuitGameDialog::RequestState::Cancel);
    EXPECT_EQ(TestLog::Complaints(), "");
}
