#include "engine/assets/Template.h"
#include "engine/device/Device.h"
#include "engine/ui/Command.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Rectangles.h"
#include "engine/ui/RecyclingGrid.h"
#include "tests/engine/InterfaceTest.h"
#include <filesystem>
#include <fstream>
#include <unistd.h>

using namespace engine;

namespace
{
std::string story;

std::string Story()
{
    return std::exchange(story, {});
}

// Records what templates and code have called.
class Panel : public Component
{
    REFLECTED(Panel)
  public:
    std::shared_ptr<Command> levelUp = Command::To<&Panel::OnLevelUp, &Panel::CanLevelUp>(this);
    bool isFull = false;

    void OnOpen() { story += "open "; }
    Task<> OnClose()
    {
        story += "close ";
        co_return;
    }
    void OnTold(const std::string& text) { story += text + " "; }
    void OnToggled(bool on) { story += on ? "on " : "off "; }
    void OnToggle(Toggle* toggle) { story += toggle->Host()->Name() + " "; }
    void OnValue(float value) { story += std::to_string(static_cast<int>(value)) + " "; }
    void Throws() { throw std::runtime_error("boom"); }

    Task<> OnLevelUp(int levels)
    {
        story += "+" + std::to_string(levels) + " ";
        co_return;
    }
    bool CanLevelUp() const { return !isFull; }
};
REFLECT(Panel, Component, Method(OnOpen), Method(OnClose), Method(OnTold), Method(OnToggled), Method(OnToggle),
        Field(levelUp))

class WidgetTest : public InterfaceTest
{
  protected:
    ~WidgetTest() override { Story(); }
};
} // namespace

TEST_F(WidgetTest, EventsCallWhatTheTemplateNames)
{
    const auto folder = std::filesystem::temp_directory_path() / ("kelto-widget-test" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "panel.template.json") << R"({ "name": "Panel", "size": [1000, 1000],
        "components": [ { "type": "TouchArea" }, { "type": "Panel" } ], "children": [
        { "name": "Button", "components": [ { "type": "Button", "clicked": [
            { "target": "@", "method": "OnOpen" }, { "target": "@", "method": "OnTold", "value": "hello" },
            { "target": "@", "method": "levelUp", "value": 3 }, { "target": "@", "method": "OnGone" },
            { "method": "OnClose" } ] } ] },
        { "name": "Toggle", "components": [ { "type": "Toggle", "on": true, "changed": [
            { "target": "@", "method": "OnToggled" }, { "target": "@", "method": "OnToggle", "object": "@./" },
            { "target": "@", "method": "OnClose" } ] } ] } ] })";
    auto& assets = engine->Part<Assets>();
    assets.AddFolder(folder);
    const auto panel = assets.LoadNow<Template>("panel");
    std::filesystem::remove_all(folder);
    ASSERT_TRUE(panel) << panel.error;
    EXPECT_EQ(TestLog::Complaints(), "");

    SceneObject* copy = Copy(*Copy(*panel->Root(), canvas), canvas); // copies a live object
    auto* button = copy->FindChild("Button")->Get<Button>();
    button->clicked.Add<&Panel::OnOpen>(copy->Get<Panel>());
    button->clicked.RemoveAll();
    button->clicked.Fire();
    EXPECT_EQ(Story(), "open hello +3 ");
    EXPECT_EQ(TestLog::Lines("An event's handler can't be called").size(), 1u);
    copy->FindChild("Toggle")->Get<Toggle>()->SetOn(false);
    EXPECT_EQ(Story(), "off Toggle close ");
}

TEST_F(WidgetTest, ListenersHaveIdentityAndAnOwner)
{
    auto* panel = canvas->Add<Panel>();
    SceneObject* other = Box(canvas, "other", {});
    other->Add<Panel>();
    Signal<> signal;
    signal.Add<&Panel::Throws>(panel);
    signal.Add<&Panel::OnOpen>(panel);
    signal.Add<&Panel::OnOpen>(panel);
    signal.Add<&Panel::OnOpen>(other->Get<Panel>());
    signal.Fire();
    EXPECT_EQ(Story(), "open open ");
    EXPECT_EQ(TestLog::Lines("Exception in a listener").size(), 1u);
    DestroyNow(other);
    signal.Fire();
    EXPECT_EQ(Story(), "open ");
    signal.Remove<&Panel::OnOpen>(panel);
    signal.Fire();
    EXPECT_EQ(Story(), "");

    const auto command = panel->levelUp;
    EXPECT_TRUE(command->CanExecute());
    panel->isFull = true;
    EXPECT_FALSE(command->CanExecute());
    command->ExecuteAsync(2).Forget(); // doesn't check CanExecute
    EXPECT_EQ(Story(), "+2 ");
}

TEST_F(WidgetTest, ReportEveryRealChangeUnlessSetSilently)
{
    auto* panel = canvas->Add<Panel>();
    auto* toggle = Box(canvas, "toggle", {0, 0, 100, 100})->Add<Toggle>();
    toggle->changed.Add<&Panel::OnToggled>(panel);
    toggle->SetOn(true);
    toggle->SetOn(true);
    toggle->SetOnSilently(false);
    Tap({50, 50});
    toggle->SetInteractable(false);
    Tap({50, 50});
    EXPECT_EQ(Story(), "on on ");

    SceneObject* track = Box(canvas, "slider", {200, 0, 400, 50});
    SceneObject* fill = Box(track, "fill", {0, 0, 0, 50});
    auto* slider = track->Add<Slider>();
    EXPECT_TRUE(WriteMember(slider->Reflect(), "fill", Any(fill)));
    slider->changed.Add<&Panel::OnValue>(panel);
    slider->SetMaximum(100);
    slider->SetValue(150);
    slider->SetValueSilently(20);
    EXPECT_EQ(fill->LocalRect().width, 80);
    slider->SetMinimum(30);
    Touch(TouchPhase::Began, {400, 25});
    Touch(TouchPhase::Moved, {401, 25}); // without a threshold
    Touch(TouchPhase::Ended, {700, 25});
    EXPECT_EQ(Story(), "100 30 65 65 100 ");
}

TEST_F(WidgetTest, ButtonsHaveAStateForEachMoment)
{
    auto* button = Box(canvas, "button", {0, 0, 100, 100})->Add<Button>();
    std::vector<Control::State> states;
    const auto note = [&] { states.push_back(button->GetState()); };
    input.MoveMouse({50, 50});
    Frame(), note();
    input.SetButton(0, true);
    Frame(), note();
    input.MoveMouse({150, 50});
    Frame(), note();
    input.SetButton(0, false);
    Frame(), note();
    pointers.Select(nullptr), note();
    button->SetInteractable(false), note();
    using enum Control::State;
    EXPECT_EQ(states, (std::vector{Highlighted, Pressed, Selected, Selected, Normal, Disabled}));
}

TEST_F(WidgetTest, AnInputFieldTakesTheKeysWhileItIsSelected)
{
    auto* panel = canvas->Add<Panel>();
    SceneObject* box = Box(canvas, "field", {0, 0, 300, 50});
    SceneObject* hint = Box(box, "hint", {0, 0, 300, 50});
    auto* label = Box(box, "text", {0, 0, 100, 50})->Add<Label>();
    label->SetWraps(false);
    auto* field = box->Add<InputField>();
    EXPECT_TRUE(WriteMember(field->Reflect(), "label", Any(label)));
    EXPECT_TRUE(WriteMember(field->Reflect(), "placeholder", Any(hint)));
    field->SetCharacterLimit(6);
    field->changed.Add<&Panel::OnTold>(panel);
    field->selected.Add<&Panel::OnOpen>(panel);
    field->submitted.Add<&Panel::OnTold>(panel);
    field->ended.Add([](const std::string&) { story += "ended "; });

    input.Type("lost");
    Frame();
    Tap({100, 25});
    input.Type("Zoë\b\b");
    Frame();
    EXPECT_EQ(Story(), "open Z ");
    EXPECT_FALSE(hint->ActiveSelf());
    input.Type("<b>x\xF0\x9F\x98\x80"); // the emoji needs two UTF-16 units
    Frame();
    EXPECT_EQ(Story(), "Z<b>x ");
    EXPECT_EQ(label->Layout().Letters().size(), 5u); // shown as written
    field->SetMasked(true);
    EXPECT_EQ(label->Text(), "*****");
    input.Type("!\n?");
    Frame();
    EXPECT_EQ(Story(), "Z<b>x! Z<b>x! ended ");
    EXPECT_FALSE(field->IsFocused());

    field->Focus();
    field->SetMasked(false);
    field->SetTextSilently("WWWWWW"); // its end stays in view
    EXPECT_FLOAT_EQ(label->Layout().Letters().back().right, 100);
    field->SetTextSilently("שששששש"); // written to the left
    EXPECT_FLOAT_EQ(label->Layout().Letters().back().left, 0);
    field->SetTextSilently("");
    Tap({500, 500});
    EXPECT_EQ(Story(), "open ended ");
    EXPECT_TRUE(hint->ActiveSelf());
}

TEST_F(WidgetTest, ATextIsMendedWhereTheMistakeIs)
{
    SceneObject* box = Box(canvas, "field", {0, 0, 300, 50});
    auto* label = Box(box, "text", {0, 0, 300, 50})->Add<Label>();
    auto* field = box->Add<InputField>();
    EXPECT_TRUE(WriteMember(field->Reflect(), "label", Any(label)));
    const auto type = [&](std::string_view keys) {
        input.Type(keys);
        Frame();
        return field->Text();
    };
    const std::string left(1, TextKey::Left), home(1, TextKey::Home), remove(1, TextKey::Delete);
    field->Focus();
    Frame();
    EXPECT_EQ(type("a qestion" + std::string(6, TextKey::Left) + "u"), "a question");
    EXPECT_EQ(type(home + remove + "the"), "the question");
    const auto press = [&](std::size_t letter) { Tap({label->Layout().Letters()[letter].left + 1, 25}); };
    press(5);
    EXPECT_EQ(type("\b"), "the uestion");
    press(5);
    press(5); // selects the word
    press(5); // a third one keeps it
    EXPECT_EQ(type("end"), "the end");
    input.SetKey(Key::Shift, true);
    type(left + left);
    input.SetKey(Key::Shift, false);
    EXPECT_EQ(type("gg"), "the egg");

    field->SetCharacterLimit(8);
    EXPECT_EQ(type(home + "in "), "ithe egg"); // nothing is lost at the other end
    field->SetText("");
    EXPECT_EQ(type("é👍🏽🇫🇷🇩🇪"), "é👍🏽"); // no half flag
    EXPECT_EQ(type("\b"), "é");
}

TEST_F(WidgetTest, KeysOfOneFrameWorkInTheOrderInWhichTheyWerePressed)
{
    SceneObject* group = Box(canvas, "group", {});
    InputField* fields[3];
    for (InputField*& field : fields) field = Box(group, "field", {0, 0, 300, 50})->Add<InputField>();
    fields[0]->Focus();
    Frame();
    input.Type("good");
    Frame();
    input.SetKey(Key::Shift, true);
    Frame();
    input.Type(std::string(2, TextKey::Left)); // the key repeats
    input.SetKey(Key::Shift, false);
    Frame();
    Frame();
    input.Type("at");
    input.SetKey(Key::Tab, true);
    input.Type("b");
    Frame();
    Frame();
    EXPECT_EQ(fields[0]->Text(), "goat");
    EXPECT_EQ(fields[1]->Text(), "b");
    input.SetKey(Key::Tab, false);
    Frame();
    input.SetKey(Key::Tab, true);
    input.SetKey(Key::Shift, true); // for a capital letter, not to go back
    Frame();
    EXPECT_TRUE(fields[2]->IsFocused());
}

TEST_F(WidgetTest, TextIsPastedIntoInputFieldsAndPasswordsStayThere)
{
    auto& device = engine->Part<Device>();
    auto* field = Box(canvas, "field", {0, 0, 300, 50})->Add<InputField>();
    const auto press = [&](char letter) {
        input.SetKey(Key::Control, true);
        Frame();
        input.SetKey(Key(letter), true);
        input.SetKey(Key::Control, false); // right after the letter
        Frame();
        input.SetKey(Key(letter), false);
        Frame();
    };
    field->Focus();
    Frame();
    device.SetClipboard("two\r\nlines\r\n");
    press('v');
    EXPECT_EQ(field->Text(), "two lines");
    press('a');
    input.Type("5");
    Frame();
    EXPECT_EQ(field->Text(), "5");
    press('a');
    press('x');
    EXPECT_EQ(field->Text(), "");
    EXPECT_EQ(device.Clipboard(), "5");

    field->SetMasked(true);
    field->SetText("secret");
    press('a');
    press('c');
    press('x');
    EXPECT_EQ(device.Clipboard(), "5");
    EXPECT_EQ(field->Text(), "secret");
}

TEST_F(WidgetTest, TheTabKeyLeadsThroughTheFieldsOfADialog)
{
    Box(canvas, "below", {0, 500, 100, 100})->Add<InputField>(); // on the screen below the dialog
    SceneObject* dialog = Box(canvas, "dialog", {0, 0, 400, 400});
    auto* name = Box(dialog, "name", {0, 0, 100, 100})->Add<InputField>();
    auto* hidden = Box(dialog, "hidden", {100, 0, 100, 100})->Add<InputField>();
    auto* password = Box(Box(dialog, "row", {200, 0, 100, 100}), "password", {0, 0, 100, 100})->Add<InputField>();
    hidden->Host()->SetActive(false);
    const auto pressTab = [&] {
        input.SetKey(Key::Tab, true);
        Frame();
        input.SetKey(Key::Tab, false);
        Frame();
    };
    name->Focus();
    Frame();
    pressTab();
    input.Type("secret");
    Frame();
    EXPECT_EQ(password->Text(), "secret");
    EXPECT_EQ(name->Text(), "");
    pressTab();
    EXPECT_TRUE(name->IsFocused());
}

TEST_F(WidgetTest, InputFieldsGetTheKeysWheneverTheyArePressed)
{
    auto* name = Box(canvas, "name", {0, 0, 100, 100})->Add<InputField>();
    auto* password = Box(canvas, "password", {200, 0, 100, 100})->Add<InputField>();
    name->submitted.Add([password](const std::string&) { password->Focus(); });
    name->Focus();
    input.Type("me\n");
    Frame();
    EXPECT_TRUE(password->IsFocused());
    EXPECT_EQ(password->Text(), "");

    password->Host()->SetActive(false);
    password->Host()->SetActive(true);
    Tap({250, 50});
    EXPECT_TRUE(password->IsFocused());

    name->SetInteractable(false); // as while a login runs
    Tap({50, 50});
    name->SetInteractable(true);
    EXPECT_FALSE(name->IsFocused() || password->IsFocused());
    Tap({50, 50});
    EXPECT_TRUE(name->IsFocused());
}

TEST_F(WidgetTest, ADropDownShowsItsOptionsAboveAllElse)
{
    SceneObject* box = Box(canvas, "drop-down", {100, 500, 300, 50});
    auto* caption = box->Add<Label>();
    SceneObject* list = Box(box, "list", {0, -300, 300, 300});
    SceneObject* item = Box(list, "item", {0, 250, 300, 50});
    auto* itemLabel = item->Add<Label>();
    EXPECT_TRUE(WriteMember(item->Add<DropDownItem>()->Reflect(), "label", Any(itemLabel)));
    list->SetActive(false);
    auto* dropDown = box->Add<DropDown>();
    EXPECT_TRUE(WriteMember(dropDown->Reflect(), "caption", Any(caption)));
    EXPECT_TRUE(WriteMember(dropDown->Reflect(), "list", Any(list)));
    dropDown->changed.Add([](int value) { story += std::to_string(value) + " "; });
    dropDown->AddOptions({{"Level", {}}, {"Name", {}}, {"Cost", {}}});
    EXPECT_EQ(caption->Text(), "Level");

    dropDown->SetValue(7);
    EXPECT_EQ(Story(), "2 ");
    EXPECT_EQ(caption->Text(), "Cost");
    Box(canvas, "cover", {0, 0, 1000, 450}); // the list is above it
    Tap({150, 525});
    EXPECT_EQ(canvas->GetInChildren<DropDownItem>().size(), 3u);
    Tap({150, 475}); // all items stand in one place; the last is on top
    EXPECT_EQ(Story(), "");
    Tap({150, 525});
    dropDown->SetValueSilently(0);
    Tap({150, 475});
    EXPECT_EQ(Story(), "2 ");
    Tap({150, 525});
    Tap({900, 900}); // beside the list
    EXPECT_EQ(Story(), "");
    EXPECT_EQ(canvas->GetInChildren<DropDownItem>().size(), 0u);
}

namespace
{
class ScrollTest : public WidgetTest
{
  protected:
    SceneObject* view = Box(canvas, "view", {0, 0, 200, 400});
    SceneObject* content = Box(view, "content", {0, 0, 200, 1000});
    ScrollView* scroll = view->Add<ScrollView>();

    ScrollTest()
    {
        view->Add<RectMask>();
        scroll->SetContent(content);
        scroll->SetScrollsHorizontally(false);
        scroll->SetNormalizedPosition({0, 1});
        Frame();
    }

    float Top() const { return content->LocalPosition().y + content->LocalRect().Top() - 400; } // above the view's top
};
} // namespace

TEST_F(ScrollTest, FollowsTheFingerAndComesBack)
{
    EXPECT_EQ(Top(), 0);
    Touch(TouchPhase::Began, {100, 100});
    Touch(TouchPhase::Moved, {100, 120});
    Touch(TouchPhase::Moved, {150, 320});
    EXPECT_FLOAT_EQ(Top(), 200);
    EXPECT_EQ(content->LocalPosition().x, 0);
    EXPECT_NEAR(scroll->NormalizedPosition().y, 1 - 200.0 / 600, 1e-5);
    Touch(TouchPhase::Ended, {150, 320});
    Frame();
    EXPECT_GT(Top(), 205); // by its momentum
    Touch(TouchPhase::Began, {100, 390});
    const float held = Top();
    Frame();
    EXPECT_EQ(Top(), held);

    for (const float y : {370, 150, -500}) Touch(TouchPhase::Moved, {100, y});
    EXPECT_LT(Top(), -50);
    EXPECT_GT(Top(), -400);
    Touch(TouchPhase::Ended, {100, -500});
    for (int i = 0; i < 30; i++) Frame(0.05);
    EXPECT_NEAR(Top(), 0, 0.001);
    EXPECT_EQ(scroll->Velocity(), Vec2{});
}

TEST_F(ScrollTest, FollowsAFingerThatBeginsOnAProgressBar)
{
    auto* bar = Box(content, "bar", {0, 0, 200, 1000})->Add<Slider>();
    bar->SetInteractable(false);
    Touch(TouchPhase::Began, {100, 100});
    Touch(TouchPhase::Moved, {100, 120});
    Touch(TouchPhase::Moved, {100, 320});
    EXPECT_FLOAT_EQ(Top(), 200);
    EXPECT_EQ(bar->Value(), 0);
}

TEST_F(ScrollTest, FollowsOneFingerOnly)
{
    Touch(TouchPhase::Began, {100, 100});
    Touch(TouchPhase::Moved, {100, 120});
    Touch(TouchPhase::Moved, {100, 170});
    EXPECT_FLOAT_EQ(Top(), 50);
    for (const float y : {350, 370, 380})
    {
        input.Touch(2, y == 350 ? TouchPhase::Began : TouchPhase::Moved, {50, y});
        Frame();
    }
    input.Touch(2, TouchPhase::Ended, {50, 380});
    Touch(TouchPhase::Moved, {100, 180});
    EXPECT_FLOAT_EQ(Top(), 60);
}

TEST_F(ScrollTest, FollowsTheWheelUpToItsEnd)
{
    SceneObject* shelf = Box(content, "shelf", {0, 0, 200, 1000}); // fills it, and scrolls sideways
    auto* inner = shelf->Add<ScrollView>();
    inner->SetContent(Box(shelf, "goods", {0, 0, 900, 1000}));
    inner->SetScrollsVertically(false);
    input.MoveMouse({100, 100});
    const auto turn = [&](Vec2 notches) {
        input.TurnWheel(notches);
        for (int i = 0; i < 15; i++) Frame();
    };
    turn({0, -1});
    const float notch = Top();
    EXPECT_GT(notch, 50);
    EXPECT_LT(notch, 300);
    EXPECT_FALSE(scroll->IsDragging());
    turn({0, -20});
    EXPECT_FLOAT_EQ(Top(), 600);
    turn({0, 1});
    EXPECT_NEAR(Top(), 600 - notch, 1);
    EXPECT_EQ(inner->Content()->LocalPosition().x, 0);
    turn({1, 0});
    EXPECT_LT(inner->Content()->LocalPosition().x, -50);
}

TEST_F(ScrollTest, KnowsItsPlaceInADialogThatIsAboutToGrow)
{
    view->SetLocalScale({0, 0, 0});
    scroll->SetNormalizedPosition({0, 0.5f});
    Frame();
    view->SetLocalScale({1, 1, 1});
    EXPECT_FLOAT_EQ(Top(), 300);
}

TEST_F(ScrollTest, ReportsMovesByCode)
{
    int moves = 0;
    scroll->changed.Add([&moves](Vec2) { moves++; });
    Frame();
    EXPECT_EQ(moves, 0);
    scroll->SetNormalizedPosition({0, 0.5f});
    Frame();
    content->SetAnchoredPosition({0, -10});
    Frame();
    Frame();
    EXPECT_EQ(moves, 2);

    scroll->SetMovementType(ScrollView::Movement::Clamped);
    scroll->SetVelocity({0, 5000});
    for (int i = 0; i < 5; i++) Frame();
    EXPECT_EQ(content->LocalPosition().y, 0);

    content->SetSize({200, 400}); // nothing to scroll
    scroll->SetNormalizedPosition({1, 1});
    EXPECT_EQ(scroll->NormalizedPosition(), Vec2{});
    EXPECT_EQ(content->LocalPosition().y, 0);
}

namespace
{
class Numbers : public Component, public IGridDataSource
{
    REFLECTED(Numbers)
  public:
    int count = 0;

    int GetItemCount() const override { return count; }
    void SetCell(SceneObject& cell, int index) override
    {
        story += std::to_string(index) + " ";
        cell.SetName(std::to_string(index));
    }
};
REFLECT(Numbers, Component)

class Item : public Component, public IPointerClick
{
    REFLECTED(Item)
  public:
    void OnPointerClick(PointerEvent&) override { story += "click on " + Host()->Name(); }
};
REFLECT(Item, Component)
} // namespace

TEST_F(ScrollTest, AGridHasCellsForWhatIsInView)
{
    auto cell = Make<SceneObject>("cell");
    cell->SetAnchoring({.sizeDelta = {90, 150}});
    auto* grid = view->Add<RecyclingGrid>();
    auto* numbers = view->Add<Numbers>();
    grid->SetCellTemplate(std::make_shared<Template>(std::move(cell)));
    grid->SetDataSource(numbers);
    const std::size_t others = content->ChildCount();

    numbers->count = 1000;
    grid->Reload();
    EXPECT_EQ(Story(), "0 1 2 3 4 5 ");
    EXPECT_EQ(content->LocalRect().height, 75000);
    EXPECT_EQ(grid->CellOf(3)->LocalPosition(), (Vec3{0, -150, 0}));

    content->SetAnchoredPosition({0, 200});
    Frame();
    EXPECT_EQ(Story(), "6 7 ");
    scroll->SetNormalizedPosition({0, 0});
    Frame();
    EXPECT_EQ(Story(), "994 995 996 997 998 999 ");
    EXPECT_LE(content->ChildCount() - others, 8u);
    EXPECT_EQ(grid->CellOf(3), nullptr);

    numbers->count = 3; // fewer than before, and scrolled far away
    grid->Reload();
    EXPECT_EQ(Story(), "0 1 2 ");
    EXPECT_EQ(Top(), 0);
    grid->RefreshVisibleCells();
    EXPECT_EQ(Story(), "0 1 2 ");
    view->SetSize({100, 400}); // one column
    Frame();
    EXPECT_EQ(grid->CellOf(1)->LocalPosition(), (Vec3{-45, -150, 0}));
    EXPECT_EQ(Story(), "");

    // A copied grid fills the cells that were copied with it.
    SceneObject* copy = Copy(*view, canvas);
    copy->Get<RecyclingGrid>()->SetDataSource(numbers);
    copy->Get<RecyclingGrid>()->Reload();
    EXPECT_EQ(Story(), "0 1 2 ");
    EXPECT_EQ(copy->Get<ScrollView>()->Content()->ChildCount(), content->ChildCount());
}

TEST_F(ScrollTest, AnItemStaysUnderTheFingerWhenItsListIsRefilled)
{
    auto cell = Make<SceneObject>("cell");
    cell->SetAnchoring({.sizeDelta = {200, 50}});
    cell->Add<TouchArea>();
    cell->Add<Item>();
    auto* grid = view->Add<RecyclingGrid>();
    auto* numbers = view->Add<Numbers>();
    numbers->count = 100;
    grid->SetCellTemplate(std::make_shared<Template>(std::move(cell)));
    grid->SetDataSource(numbers);
    grid->Reload();
    content->SetAnchoredPosition({0, 330});
    Frame();

    const SceneObject& item = *grid->CellOf(8);
    const Vec2 finger = LocalToScreen(item, item.LocalRect().Center()).value();
    Touch(TouchPhase::Began, finger);
    grid->Reload();
    Story();
    Touch(TouchPhase::Ended, finger);
    EXPECT_EQ(Story(), "click on 8");
}
