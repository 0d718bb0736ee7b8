#include "engine/device/Device.h"
#include "engine/ui/Layout.h"
#include "engine/ui/PlaceByShape.h"
#include "tests/engine/InterfaceTest.h"

using namespace engine;

namespace
{
// A text whose letters are 10 x 20 units, wrapped at the current width.
class Letters : public Graphic
{
  public:
    int count = 0;
    static inline int asked = 0;

    void SetCount(int letters)
    {
        count = letters;
        LayoutChanged(Host());
    }

    Vec2 PreferredSize() const override
    {
        asked++;
        const int inLine = std::max(1, static_cast<int>(Host()->LocalRect().width / 10));
        return {static_cast<float>(count) * 10, static_cast<float>((count + inLine - 1) / inLine) * 20};
    }

    void Draw(const DrawContext&) const override {}
};

class LayoutTest : public InterfaceTest
{
  protected:
    static SceneObject* Child(SceneObject* parent, const char* name, Vec2 size = {100, 100})
    {
        auto child = Make<SceneObject>(name);
        child->SetAnchoring({.sizeDelta = size});
        return parent->AddChild(std::move(child));
    }

    // Adds a component, with members as they would come from a template.
    template <class T>
    static T* Add(SceneObject* object, const std::vector<std::pair<const char*, Any>>& members)
    {
        T* added = object->Add<T>();
        for (const auto& [name, value] : members) EXPECT_TRUE(WriteMember(added->Reflect(), name, value)) << name;
        return added;
    }

    // Returns an object's place, which counts from the upper left of its parent.
    static Rect Place(const SceneObject* object)
    {
        const Rect rect = object->LocalRect(), above = object->Parent()->LocalRect();
        const Vec3 at = object->LocalPosition();
        return {at.x + rect.x - above.x, above.Top() - at.y - rect.Top(), rect.width, rect.height};
    }
};
} // namespace

TEST_F(LayoutTest, NestedGroupsFollowTextWhoseHeightDependsOnItsWidth)
{
    // A message as wide as the list, as high as it needs: a picture, and beside it name and text.
    SceneObject* list = Child(canvas, "list", {300, 0});
    Add<ContentSizeFitter>(list, {{"fitsHeight", true}});
    Add<VerticalLayoutGroup>(list, {{"spacing", 5}, {"childWidth", "Fill"}, {"childHeight", "Preferred"}});
    SceneObject* message = Child(list, "message");
    Add<HorizontalLayoutGroup>(
        message,
        {{"spacing", 10}, {"childWidth", "Preferred"}, {"childHeight", "Preferred"}, {"padding", "10, 0, 10, 6"}});
    SceneObject* picture = Box(message, "picture", {0, 0, 50, 50}); // without a preferred size it stays as it is
    SceneObject* column = Child(message, "column");
    Add<VerticalLayoutGroup>(column, {{"childWidth", "Fill"}, {"childHeight", "Preferred"}});
    SceneObject* name = Child(column, "name", {1, 20});
    SceneObject* text = Child(column, "text");
    text->Add<Letters>()->SetCount(30); // 220 wide: two lines
    SceneObject* next = Child(list, "next", {1, 40});
    Frame();
    EXPECT_EQ(Place(picture), (Rect{10, 0, 50, 50}));
    EXPECT_EQ(Place(column), (Rect{70, 0, 220, 60}));
    EXPECT_EQ(Place(name), (Rect{0, 0, 220, 20}));
    EXPECT_EQ(Place(text), (Rect{0, 20, 220, 40}));
    EXPECT_EQ(Place(message), (Rect{0, 0, 300, 66}));
    EXPECT_EQ(Place(next), (Rect{0, 71, 300, 40}));
    EXPECT_EQ(list->LocalRect().height, 111);

    // Nothing is measured while nothing changes.
    Letters::asked = 0;
    Frame();
    EXPECT_EQ(Letters::asked, 0);

    text->Get<Letters>()->SetCount(60);
    Frame();
    EXPECT_EQ(Place(next).y, 91);
    list->SetSize({190, 0}); // 110 wide: six lines
    Frame();
    EXPECT_EQ(Place(text), (Rect{0, 20, 110, 120}));
    EXPECT_EQ(list->LocalRect().height, 191);
    message->SetActive(false);
    RebuildLayout(*canvas); // without waiting for the next frame
    EXPECT_EQ(list->LocalRect().height, 40);
}

TEST_F(LayoutTest, AGroupSharesItsRoom)
{
    SceneObject* row = Child(canvas, "row", {300, 50});
    auto* group = Add<HorizontalLayoutGroup>(
        row, {{"childWidth", "Preferred"}, {"childHeight", "Fill"}, {"childAlignment", "MiddleRight"}});
    SceneObject* a = Child(row, "a");
    SceneObject* b = Child(row, "b");
    const auto wish = [](SceneObject* object, const char* minimum, const char* preferred, const char* flexible) {
        Add<LayoutElement>(object, {{"minimum", minimum}, {"preferred", preferred}, {"flexible", flexible}});
    };
    wish(a, "50, 0", "100, 0", "0, 0");
    wish(b, "50, 0", "150, 0", "0, 0");
    const auto places = [&] {
        Frame();
        return std::array{Place(a).x, Place(a).width, Place(b).x, Place(b).width};
    };
    EXPECT_EQ(places(), (std::array{50.0f, 100.0f, 150.0f, 150.0f}));
    row->SetSize({175, 50}); // half between minimum and preferred
    EXPECT_EQ(places(), (std::array{0.0f, 75.0f, 75.0f, 100.0f}));
    row->SetSize({400, 50});
    b->Get<LayoutElement>()->SetFlexibleSize({1, 0});
    EXPECT_EQ(places(), (std::array{0.0f, 100.0f, 100.0f, 300.0f}));
    group->SetReversed(true);
    EXPECT_EQ(places(), (std::array{300.0f, 100.0f, 0.0f, 300.0f}));
    b->Get<LayoutElement>()->SetIgnoresLayout(true);
    EXPECT_EQ(places()[0], 300);
    group->SetEnabled(false); // leaves all as it is
    row->SetSize({900, 50});
    EXPECT_EQ(places(), (std::array{300.0f, 100.0f, 0.0f, 300.0f}));
}

TEST_F(LayoutTest, AGroupNoticesWhatItsChildrenBecome)
{
    SceneObject* column = Child(canvas, "column", {100, 300});
    Add<VerticalLayoutGroup>(column, {{"spacing", 10}, {"childAlignment", "LowerCenter"}});
    SceneObject* a = Child(column, "a", {50, 50});
    SceneObject* b = Child(column, "b", {100, 20});
    Frame();
    EXPECT_EQ(Place(a), (Rect{25, 220, 50, 50}));
    EXPECT_EQ(Place(b), (Rect{0, 280, 100, 20}));
    a->SetSize({50, 70});
    Frame();
    EXPECT_EQ(Place(a).y, 200);
    b->SetSiblingIndex(0);
    Frame();
    EXPECT_EQ(Place(b).y, 200);
    Destroy(a);
    Frame();
    EXPECT_EQ(Place(b).y, 280);
}

TEST_F(LayoutTest, AnEmptyGroupLeavesNoGap)
{
    SceneObject* column = Child(canvas, "column", {100, 0});
    Add<VerticalLayoutGroup>(column, {{"spacing", 10}, {"childHeight", "Preferred"}});
    Add<ContentSizeFitter>(column, {{"fitsHeight", true}});
    const auto child = [&](const char* name, float height) {
        SceneObject* row = Child(Child(column, name), "row", {100, height});
        Add<VerticalLayoutGroup>(row->Parent(), {});
        return row;
    };
    const SceneObject* first = child("first", 50);
    SceneObject* buttons = child("buttons", 30);
    const SceneObject* last = child("last", 20);
    Frame();
    EXPECT_EQ(column->LocalRect().height, 120);
    buttons->SetActive(false);
    Frame();
    EXPECT_EQ(column->LocalRect().height, 80);
    EXPECT_EQ(Place(first->Parent()).y, 0);
    EXPECT_EQ(Place(last->Parent()).y, 60);
    buttons->SetActive(true);
    Frame();
    EXPECT_EQ(Place(last->Parent()).y, 100);
}

TEST_F(LayoutTest, AGroupOverridesThePlaceForAnotherScreenShape)
{
    SceneObject* column = Child(canvas, "column");
    column->Add<VerticalLayoutGroup>();
    SceneObject* card = Child(column, "card", {50, 20});
    const Anchoring wide{.anchoredPosition = {300, 0}, .sizeDelta = {50, 20}};
    card->Add<PlaceByShape>()->SetPlace(ScreenShape::Wide, {wide});
    Frame();
    const Rect place = Place(card);
    engine->Part<Screen>().SetSize({1600, 1000});
    Frame();
    EXPECT_EQ(Place(card), place);
}

TEST_F(LayoutTest, AGridBreaksIntoRows)
{
    SceneObject* grid = Child(canvas, "grid", {350, 0});
    Add<GridLayoutGroup>(grid, {{"cellSize", "100, 50"}, {"spacing", "10, 5"}, {"padding", "5"}});
    Add<ContentSizeFitter>(grid, {{"fitsHeight", true}});
    for (int i = 0; i < 7; i++) Child(grid, "cell");
    Frame();
    EXPECT_EQ(grid->LocalRect().height, 170);
    EXPECT_EQ(Place(grid->Child(2)), (Rect{225, 5, 100, 50}));
    EXPECT_EQ(Place(grid->Child(6)), (Rect{5, 115, 100, 50}));
}

TEST_F(LayoutTest, TabletsHaveFewerUnitsUprightAndMoreInLandscape)
{
    auto* fitted = canvas->Get<Canvas>();
    fitted->SetReferenceSize({1080, 1920});
    fitted->SetTabletSize({1260, 1680});
    const auto units = [&](Vec2 screen) {
        fitted->FitTo(screen);
        return canvas->LocalRect().Size();
    };
    EXPECT_EQ(units({540, 960}), (Vec2{1080, 1920}));
    EXPECT_EQ(units({600, 960}), (Vec2{1200, 1920})); // nearly a phone
    EXPECT_EQ(units({630, 840}), (Vec2{1260, 1680}));
    EXPECT_EQ(units({960, 720}), (Vec2{3072, 2304}));
    EXPECT_EQ(units({1920, 960}), (Vec2{3840, 1920}));
    engine->Part<Device>().facts.insetLeft = 60; // a curved side
    EXPECT_EQ(units({600, 1200}), (Vec2{1200, 2400}));
}
