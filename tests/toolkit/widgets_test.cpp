#include "engine/draw/Textures.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/spare/AnimatableUIMaterialProperties.h"
#include "toolkit/spare/FlexibleLayoutGroup.h"
#include "toolkit/spare/MirrorImage.h"
#include "toolkit/ui/Dimmer.h"
#include "toolkit/ui/Easing.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikDialog.h"
#include "toolkit/ui/ZorvikText.h"

using namespace engine;

namespace
{
// The actions that buttons run.
struct Actions : Object
{
    Completion<> answer;
    std::string done;

    Task<> Wait()
    {
        done += "wait ";
        co_await answer.Get();
        done += "answered ";
    }
    Task<> Fail()
    {
        co_await NextFrame();
        throw std::runtime_error("boom");
    }
    void Note() { done += "note "; }
};

class Widgets : public ToolkitTest
{
  protected:
    Owned<Actions> actions = Make<Actions>();

    ZorvikButton* AddButton(SceneObject* parent = nullptr)
    {
        return (parent ? parent : canvas)->AddChild(Make<SceneObject>())->Add<ZorvikButton>();
    }
};
} // namespace

TEST_F(Widgets, TextsWaitForTheirFontAndForTheLanguage)
{
    SceneObject* root = Open(R"({ "name": "Texts", "children": [
        { "name": "Set", "components": [ { "type": "ZorvikText", "ThemeName": "text-body", "Text": "1,250",
                                           "AlignmentOverride": "Center", "TextSizeOverride": 40 } ] },
        { "name": "Key", "components": [ { "type": "ZorvikText", "ThemeName": "text-title",
                                           "LocalizationKey": "btn_play" } ] } ] })");
    auto* set = root->Child(0)->Get<ZorvikText>();
    auto* key = root->Child(1)->Get<ZorvikText>();
    EXPECT_EQ(set->Text(), "");
    Frames(6);
    EXPECT_EQ(set->Text(), "1,250");
    EXPECT_EQ(set->GetLabel()->Alignment(), TextAlignment::Center);
    EXPECT_EQ(set->GetLabel()->Size(), 40);
    EXPECT_EQ(set->GetLabel()->Font()->Address(), "font-text");
    EXPECT_EQ(key->Text(), "");
    themes->GetLocalizedStringFunc = [](const std::string& text) { return text == "btn_play" ? "Play" : text; };
    Frames(1);
    EXPECT_EQ(key->Text(), "Play");

    // A text is seen at once when its theme is loaded already.
    auto* late = canvas->AddChild(Make<SceneObject>())->Add<ZorvikText>();
    late->SetText("now");
    late->SetTheme("text-title");
    EXPECT_EQ(late->Text(), "now");
    set->SetTheme("no-such-theme");
    key->SetTheme("no-such-theme");
    set->SetTheme("text-title");
    Frames(3);
    EXPECT_EQ(set->GetLabel()->Font()->Address(), "font-title");
    EXPECT_FALSE(set->GetLabel()->AutoSize()); // the theme has a size of its own
    EXPECT_EQ(TestLog::Lines("Failed to get theme").size(), 1u);
}

TEST_F(Widgets, OneActionRunsAtATime)
{
    ZorvikButton *first = AddButton(), *second = AddButton();
    first->SetAction<&Actions::Wait>(actions.get());
    second->SetAction<&Actions::Note>(actions.get());
    first->DoAction().Forget();
    first->DoAction().Forget();
    second->DoAction().Forget();
    EXPECT_EQ(actions->done, "wait ");
    EXPECT_TRUE(ZorvikButton::IsPerformingAction());

    SceneObject* overlay = canvas->AddChild(Make<SceneObject>("Overlay"));
    overlay->Add<OverlayRoot>();
    ZorvikButton* reconnect = AddButton(overlay);
    reconnect->SetAction<&Actions::Note>(actions.get());
    reconnect->DoAction().Forget();
    second->DoAction().Forget(); // the first action still runs
    EXPECT_EQ(actions->done, "wait note ");

    actions->answer.Set();
    actions->done.clear();
    second->SetAction<&Actions::Fail>(actions.get());
    second->DoAction().Forget();
    Frames(1);
    EXPECT_EQ(TestLog::Lines("Exception while performing button action").size(), 1u);
    first->SetAction<&Actions::Note>(actions.get());
    first->AddActionCallback(first->ActionCallback());
    first->DoAction().Forget();
    EXPECT_EQ(actions->done, "note note ");
}

TEST_F(Widgets, AnAwaitedPressCanKeepTheActionForLater)
{
    ZorvikButton* button = AddButton();
    auto press = Make<AwaitedPress>();
    press->actsToo = false;
    button->Await(*press);
    button->SetAction<&Actions::Note>(actions.get()); // screens may do so while a press is awaited
    button->DoAction().Forget();
    EXPECT_FALSE(press->pressed.Get().IsRunning());
    EXPECT_EQ(actions->done, "");
    button->SetInteractable(false);
    button->SimulatePress().Forget();
    EXPECT_EQ(actions->done, "");
    Frames(2);
    EXPECT_EQ(actions->done, "note ");

    button->SetInteractable(true);
    button->Await(*(press = Make<AwaitedPress>()));
    button->DoAction().Forget();
    EXPECT_FALSE(press->pressed.Get().IsRunning());
    button->Await(*(press = Make<AwaitedPress>()));
    press = nullptr; // nobody awaits the press any more
    button->DoAction().Forget();
    EXPECT_EQ(actions->done, "note note note ");
}

TEST_F(Widgets, ADestroyedButtonReleasesItsClaim)
{
    ZorvikButton *first = AddButton(), *second = AddButton();
    first->SetAction<&Actions::Wait>(actions.get());
    second->SetAction<&Actions::Note>(actions.get());
    first->DoAction().Forget();
    DestroyNow(first->Host());
    second->DoAction().Forget();
    EXPECT_EQ(actions->done, "wait note ");
}

TEST_F(Widgets, ThemedButtonsMoveBeforeTheyAct)
{
    SceneObject* root = Open(R"({ "name": "Play", "size": [300, 120], "components": [
        { "type": "ThemedZorvikTextButton", "ThemeName": "button-green", "Text": "Play" } ] })");
    auto* button = root->Get<ThemedZorvikTextButton>();
    Frames(8);
    EXPECT_EQ(button->Caption()->Text(), "Play");
    EXPECT_EQ(button->Picture()->GetSprite()->Address(), "button-green");
    button->SetTheme("button-red");
    button->SetTheme("button-gold");
    Frames(8);
    EXPECT_EQ(button->Picture()->GetSprite()->Address(), "button-gold");
    EXPECT_EQ(button->Caption()->GetThemeName(), "button-gold");
    button->SetTheme("text-title"); // this theme isn't for buttons
    Frames(8);
    EXPECT_EQ(button->Picture()->GetSprite()->Address(), "button-gold");
    button->SetTheme("button-gold");
    Frames(8);

    button->SetAction<&Actions::Note>(actions.get());
    Tap({500, 500});
    EXPECT_EQ(actions->done, "");
    Frames(20);
    EXPECT_EQ(actions->done, "note ");
    button->SetInteractable(false);
    Tap({500, 500});
    Frames(20);
    EXPECT_EQ(actions->done, "note ");
}

TEST_F(Widgets, AButtonThatSleepsRemembersItsLatestCaption)
{
    themes->GetLocalizedStringFunc = [](const std::string& text) { return text == "btn_play" ? "Play" : text; };
    SceneObject* root = Open(R"({ "name": "Play", "active": false, "components": [
        { "type": "ThemedZorvikTextButton", "ThemeName": "button-green", "Text": "Wait" } ] })");
    auto* button = root->Get<ThemedZorvikTextButton>();
    button->SetLocalizedString("btn_play");
    root->SetActive(true);
    Frames(8);
    EXPECT_EQ(button->Caption()->Text(), "Play");
}

TEST_F(Widgets, DialogsOpenWithAnAnimation)
{
    SceneObject* root = Open(R"({ "name": "Dialog", "size": [500, 500], "components": [ { "type": "Image" },
                                                    { "type": "ZorvikDialog", "ThemeName": "dialog" } ] })");
    auto* dialog = root->Get<ZorvikDialog>();
    Frames(5);
    EXPECT_TRUE(dialog->IsFullyLoaded());
    EXPECT_FLOAT_EQ(dialog->GetOpenAnimationDelay(), 0.27f);
    const Task<> opening = dialog->OnOpen();
    Frames(20);
    EXPECT_TRUE(opening.IsRunning());
    Frames(10);
    EXPECT_TRUE(opening.IsDone());

    dialog->SetTheme("button-green", true);
    dialog->OnClose().Forget();
    Frames(20);
    EXPECT_FALSE(dialog->IsFullyLoaded()); // loading was cancelled
}

TEST_F(Widgets, TheDimmerFadesAndTheSpinnerWaits)
{
    SceneObject* dark = canvas->AddChild(Make<SceneObject>());
    auto* image = dark->Add<Image>();
    image->SetOpacity(0.8f);
    const auto dimmer = Make<Dimmer>(image);
    dimmer->StartTransition(false, 0);
    EXPECT_FALSE(dark->ActiveSelf());
    Frame();
    dimmer->StartTransition(true, 0.4f);
    Frame(0.2);
    EXPECT_NEAR(image->GetColor().a, 0.4f, 0.01f);
    Frame(0.2);
    EXPECT_FLOAT_EQ(image->GetColor().a, 0.8f);
    dimmer->StartTransition(false, 0.2f);
    Frame(0.2);
    EXPECT_FALSE(dark->ActiveSelf());

    SceneObject* spinner = Open(R"({ "name": "Spinner", "children": [ { "name": "Circle", "active": false } ],
        "components": [ { "type": "LoadingSpinnerDelay", "SpinnerRoot": "@Circle", "ShowDelay": 0.3 } ] })");
    Frame(0.2);
    spinner->SetActive(false);
    Frame(0.2);
    spinner->SetActive(true);
    Frame(0.2);
    EXPECT_FALSE(spinner->Child(0)->ActiveSelf());
    Frame(0.2);
    EXPECT_TRUE(spinner->Child(0)->ActiveSelf());
}

TEST_F(Widgets, FlexibleGroupsShareTheRoom)
{
    SceneObject* row = Open(R"({ "name": "Row", "size": [220, 100], "components": [
            { "type": "FlexibleHorizontalLayoutGroup", "Padding": "10, 0, 10, 0", "Alignment": "Middle" } ], "children": [
        { "name": "A", "size": [1, 1], "components": [ { "type": "LayoutElement", "flexible": "0.25, 0.4" } ] },
        { "name": "B", "size": [1, 1], "components": [ { "type": "LayoutElement", "flexible": "0.75, 1" } ] },
        { "name": "Other", "size": [7, 7] } ] })");
    Frames(1);
    const auto place = [row](std::size_t i) {
        const SceneObject& child = *row->Child(i);
        const Vec2 size = child.LocalRect().Size(), at = child.GetAnchoring().anchoredPosition;
        return std::vector<float>{at.x, -at.y, size.x, size.y};
    };
    EXPECT_EQ(place(2), (std::vector<float>{0, 0, 7, 7}));
    DestroyNow(row->Child(2));
    Frames(1);
    EXPECT_EQ(place(0), (std::vector<float>{10, 30, 45, 40}));
    EXPECT_EQ(place(1), (std::vector<float>{55, 0, 155, 100}));
}

TEST_F(Widgets, MirroredImagesStayInPlace)
{
    struct Wing : MirrorImage
    {
        using MirrorImage::FillMesh;
    };
    SceneObject* object = canvas->AddChild(Make<SceneObject>());
    object->SetAnchoring({.pivot = {0, 0}, .sizeDelta = {400, 100}});
    auto* wing = object->Add<Wing>();
    wing->SetSprite(assets.LoadNow<Sprite>("icon-gem").result);
    wing->SetPreserveAspect(true);
    wing->SetMirrorOnAxis(ImageMirrorAxis::Horizontal);
    Mesh mesh;
    wing->FillMesh(mesh); // requests the picture
    Engine::Current()->Part<Textures>().AddMissing();
    mesh = {};
    wing->FillMesh(mesh);
    ASSERT_EQ(mesh.vertices.size(), 4);
    for (const Vertex& vertex : mesh.vertices) EXPECT_LT(vertex.position.x, 150);
    const auto [left, right] = std::ranges::minmax(mesh.vertices, {}, [](const Vertex& v) { return v.position.x; });
    EXPECT_GT(left.uv.x, right.uv.x);
}

TEST(Easings, FollowTheirCurves)
{
    using Easing::Types;
    EXPECT_EQ(Easing::Ease(Types::Linear, 0, 10, 1.5f), 10);
    EXPECT_EQ(Easing::Ease(Types::Custom, 3, 7, 0.5f), 3);
    EXPECT_NEAR(Easing::Ease(Types::EaseOutBack, 0, 1, 0.5f), 1.0876975f, 1e-5f);
    for (int type = 2; type <= 11; type++)
    {
        EXPECT_NEAR(Easing::Ease(static_cast<Types>(type), 2, 5, 0), 2, 1e-5f) << type;
        EXPECT_NEAR(Easing::Ease(static_cast<Types>(type), 2, 5, 1), 5, 1e-5f) << type;
    }
    for (const Types both : {Types::EaseInOutBack, Types::EaseInOutCubic, Types::EaseInOutElastic})
        EXPECT_NEAR(Easing::Ease(both, 0, 1, 0.5f), 0.5f, 1e-5f);
}

TEST_F(ToolkitTest, AClipWipesOnePictureAndNoOtherOfItsLook)
{
    auto* picture = Open(R"({ "name": "Picture", "components": [ { "type": "Image", "material": "greyscale" },
        { "type": "AnimatableUIMaterialProperties", "propertyValue": 0.25 } ] })");
    const auto shared = assets.LoadNow<engine::Material>("greyscale").result;
    Frames(2);
    const auto& own = picture->Get<engine::Image>()->GetMaterial();
    ASSERT_TRUE(own && shared);
    EXPECT_NE(own, shared);
    EXPECT_TRUE(own->IsGrey());
    EXPECT_EQ(own->GetValues().Number("_MaskWipeControl", 1), 0.25f);
}
