#include "engine/ui/Label.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/spare/ZorvikScrollView.h"
#include "toolkit/ui/ListBinding.h"
#include "toolkit/ui/lists/PagingScrollList.h"
#include "toolkit/ui/lists/ScrollViewContentController.h"

using namespace engine;

namespace
{
// The items are the heights of their cells, mostly 100.
class Messages : public Component, public IScrollViewContentControllerDataSource
{
    REFLECTED(Messages)
  public:
    std::vector<int> items;
    std::string story;

    int NumberOfCellsInTable() const override { return static_cast<int>(items.size()); }

    void ConfigureCellForIndex(ScrollViewContentCell& cell, int index) override
    {
        story += std::to_string(index) + " ";
        auto* wish = cell.Host()->Get<LayoutElement>();
        wish->SetPreferredSize({0, static_cast<float>(items[static_cast<std::size_t>(index)])});
    }

    void CellSelected(ScrollViewContentCell&, int index) override
    {
        story += "selected " + std::to_string(index) + " ";
    }
    std::string Story() { return std::exchange(story, {}); }
};
REFLECT(Messages, Component)

class TableTest : public ToolkitTest
{
  protected:
    // Opens a view of 400 x 450 units, with cells that report their own height.
    void OpenList(const std::string& members = "")
    {
        AddTemplate("test-message", R"({ "name": "Message", "anchors": "fill-top", "size": [0, 100], "components": [
            { "type": "TouchArea" }, { "type": "ZorvikButton" }, { "type": "LayoutElement" }, { "type": "ContentSizeFitter", "fitsHeight": true },
            { "type": "ScrollViewContentCell" } ] })");
        list = Open(R"({ "name": "List", "size": [400, 450], "components": [ { "type": "Messages" },
            { "type": "ScrollView", "content": "@Content", "scrollsHorizontally": false },
            { "type": "RecyclingGrid", "cell": "test-message" },
            { "type": "ScrollViewContentController", "DataSource": "@", "EmptyIndicator": "@Empty",
              "LoadingDisplayParent": "@Loading")" +
                    members + R"( } ], "children": [ { "name": "Content" }, { "name": "Empty", "active": false },
                { "name": "Loading" } ] })");
        content = list->Child(0);
        messages = list->Get<Messages>();
        table = list->Get<ScrollViewContentController>();
    }

    void Show(std::vector<int> items)
    {
        messages->items = std::move(items);
        table->RecreateAllCells();
    }

    // Returns an item's distance from the upper end of the view.
    float TopOf(int index) const
    {
        const SceneObject* cell = table->GetCell(index)->Host();
        return -cell->GetAnchoring().anchoredPosition.y - content->GetAnchoring().anchoredPosition.y;
    }

    SceneObject *list = nullptr, *content = nullptr;
    Messages* messages = nullptr;
    ScrollViewContentController* table = nullptr;
};
} // namespace

TEST_F(TableTest, CellsExistAfterTheCallAndAreReused)
{
    OpenList();
    Frames(1);
    EXPECT_TRUE(list->FindChild("Empty")->ActiveSelf()); // the list is built, but empty
    EXPECT_FALSE(list->FindChild("Loading")->ActiveSelf());

    Show(std::vector<int>(10000, 100));
    EXPECT_EQ(messages->Story(), "0 1 2 3 4 ");
    Frames(1);
    EXPECT_FALSE(list->FindChild("Empty")->ActiveSelf());
    for (int i = 0; i < 50; i++)
    {
        content->SetAnchoredPosition({0, static_cast<float>(i) * 33});
        Frames(1);
    }
    EXPECT_LE(content->ChildCount(), 7u);
    messages->Story();

    table->SelectCell(9999);
    EXPECT_EQ(messages->Story(), "9995 9996 9997 9998 9999 selected 9999 ");
    EXPECT_EQ(TopOf(9999), 350);
    table->ScrollToIndex(10000);
    EXPECT_EQ(TopOf(9999), 350);
    messages->Story();

    Show({100, 100}); // fewer than before, and scrolled far away
    EXPECT_EQ(messages->Story(), "0 1 ");
    EXPECT_EQ(TopOf(0), 0);
    Tap({500, 600}); // in the upper half of the second
    Frames(2);
    EXPECT_EQ(messages->Story(), "selected 1 ");
}

TEST_F(TableTest, CellsMayDifferInHeight)
{
    OpenList();
    std::vector<int> heights(100, 100);
    for (std::size_t i = 0; i < heights.size(); i += 2) heights[i] = 160;
    Show(heights);
    EXPECT_EQ(TopOf(3), 160 + 100 + 160);
    table->ScrollToIndex(99);
    EXPECT_EQ(TopOf(99), 350);
    EXPECT_EQ(TopOf(98), 190);

    // The rows follow the finger, even if rows above turn out to be higher than estimated.
    Touch(TouchPhase::Began, {500, 710});
    Touch(TouchPhase::Moved, {500, 690});
    for (int i = 98; i > 95; i--)
    {
        const float before = TopOf(i);
        Touch(TouchPhase::Moved, {500, 690 - static_cast<float>(99 - i) * 110});
        EXPECT_NEAR(TopOf(i) - before, 110, 0.01f) << i;
    }
    Touch(TouchPhase::Ended, {500, 360});

    // A row grows while it is seen.
    table->ScrollToIndex(0);
    messages->items[0] = 300;
    table->RefreshCell(0);
    Frames(2);
    EXPECT_EQ(TopOf(1), 300);
}

TEST_F(TableTest, StaysWhereItIsWhenItemsComeAndGo)
{
    OpenList();
    Show(std::vector<int>(50, 100));
    content->SetAnchoredPosition({0, 1030});
    Frames(1);
    messages->items.insert(messages->items.begin() + 12, 200);
    table->RecreateAllCells();
    EXPECT_EQ(TopOf(10), -30);
    EXPECT_EQ(TopOf(13), 370);
    messages->items.erase(messages->items.begin() + 12);
    table->RecreateAllCells();
    EXPECT_EQ(TopOf(13), 270);
    messages->items.resize(12); // the end comes into view
    table->RecreateAllCells();
    EXPECT_EQ(TopOf(11), 350);
}

TEST_F(TableTest, FollowsItsEndUntilItIsDraggedAway)
{
    OpenList(R"(, "SnapToBottom": true)");
    Show(std::vector<int>(20, 100));
    Frames(2);
    EXPECT_EQ(TopOf(19), 350);
    messages->items.push_back(120);
    table->RecreateAllCells();
    Frames(2);
    EXPECT_EQ(TopOf(20), 330);

    Touch(TouchPhase::Began, {500, 600});
    Touch(TouchPhase::Moved, {500, 580});
    Touch(TouchPhase::Moved, {500, 400});
    Touch(TouchPhase::Ended, {500, 400});
    Frames(600); // until it rests
    EXPECT_EQ(table->GetCell(20), nullptr);
    table->BringToBottom();
    Frames(1);
    EXPECT_EQ(TopOf(20), 330);

    Touch(TouchPhase::Began, {500, 600});
    Touch(TouchPhase::Moved, {500, 580});
    Touch(TouchPhase::Moved, {500, 570});
    EXPECT_TRUE(list->Get<ScrollView>()->IsDragging());
    AppLoopEvents::OnApplicationFocusGained::Fire(); // the finger may be anywhere by now
    EXPECT_FALSE(list->Get<ScrollView>()->IsDragging());
}

TEST_F(TableTest, SlidesToAnItemAndKeepsOneInView)
{
    OpenList();
    Show(std::vector<int>(100, 100));
    table->SetStickCell(2);
    table->SlideToIndex(99, 0.5f).Forget();
    Frames(20);
    EXPECT_GT(content->GetAnchoring().anchoredPosition.y, 1000);
    EXPECT_EQ(table->GetCell(99), nullptr);
    Frames(40);
    EXPECT_EQ(TopOf(99), 350);
    const SceneObject* sticky = list->Child(list->ChildCount() - 1);
    EXPECT_TRUE(sticky->Active());
    EXPECT_EQ(sticky->GetAnchoring().anchoredPosition, (Vec2{0, 350})); // at the upper edge
    table->ScrollToIndex(0);
    Frames(1);
    EXPECT_FALSE(sticky->Active());
}

namespace
{
using Offer = std::shared_ptr<int>;

class OffersViewModel : public ViewModel
{
    REFLECTED(OffersViewModel)
  public:
    LIST_PROPERTY(Offer, Offers)
};
REFLECT(OffersViewModel, ViewModel, Read(Offers))

// A view of 400 x 200 units around the middle of the screen.
class PagingTest : public ToolkitTest
{
  protected:
    void OpenPages(const std::string& members, int offers)
    {
        AddTemplate("test-offer", R"({ "name": "Offer", "components": [ { "type": "TouchArea" } ] })");
        AddTemplate("test-marker", R"({ "name": "Marker", "components": [ { "type": "Toggle" } ] })");
        SceneObject* view =
            Open(R"({ "name": "Pages", "size": [400, 200], "components": [ { "type": "OffersViewModel" },
            { "type": "ScrollView", "content": "@Content", "scrollsVertically": false } ], "children": [
                { "name": "Content", "components": [
                    { "type": "ListBinding", "Property": "Offers", "Template": "test-offer" },
                    { "type": "PagingScrollList", "PageMarkers": "@Markers", "ScrollDuration": 0.1)" +
                 members + R"( } ] },
                { "name": "Markers", "components": [ { "type": "PageMarkersWidget", "Marker": "test-marker" } ] } ] })");
        content = view->Child(0);
        markers = view->Child(1);
        pages = content->Get<PagingScrollList>();
        list = view->Get<OffersViewModel>()->Offers();
        for (int i = 0; i < offers; i++) list->Add(std::make_shared<int>(i));
        Frames(2);
    }

    void Drag(float by)
    {
        Touch(TouchPhase::Began, {500, 500});
        Touch(TouchPhase::Moved, {500 + std::copysign(11.0f, by), 500});
        Touch(TouchPhase::Moved, {500 + by, 500});
        Touch(TouchPhase::Ended, {500 + by, 500});
        Frames(30);
    }

    // Returns an offer's distance from the left end of the view.
    float LeftOf(std::size_t offer) const
    {
        const Anchoring& place = content->Child(offer)->GetAnchoring();
        return content->GetAnchoring().anchoredPosition.x + place.anchoredPosition.x - place.sizeDelta.x / 2;
    }

    std::string Markers() const
    {
        std::string shown;
        for (std::size_t i = 0; i < markers->ChildCount(); i++)
            if (markers->Child(i)->ActiveSelf()) shown += markers->Child(i)->Get<Toggle>()->On() ? "O" : ".";
        return shown;
    }

    SceneObject *content = nullptr, *markers = nullptr;
    PagingScrollList* pages = nullptr;
    ObservableList<Offer>* list = nullptr;
};
} // namespace

TEST_F(PagingTest, TheLastPageMayBePartlyFilled)
{
    OpenPages(R"(, "ItemsPerPage": 3, "Spacing": 20)", 7);
    EXPECT_EQ(Markers(), "O..");
    EXPECT_EQ(LeftOf(1), 140);
    pages->GoToPage(3, false); // there is no such page
    EXPECT_EQ(pages->CurrentPage(), 0);
    pages->GoToPage(2, false);
    EXPECT_EQ(LeftOf(6), 0);
    EXPECT_EQ(Markers(), "..O");

    list->RemoveAt(6);
    Frames(1);
    EXPECT_EQ(Markers(), ".O");
    EXPECT_EQ(LeftOf(3), 0);
    content->Parent()->SetSize({600, 300}); // the phone was turned
    Frames(30);
    EXPECT_NEAR(LeftOf(3), 0, 0.001f);
    list->Clear();
    Frames(1);
    EXPECT_EQ(Markers(), "");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(PagingTest, LongerDragsTurnMorePages)
{
    OpenPages("", 5);
    const std::vector<std::pair<float, int>> drags{{-60, 0}, {-100, 1}, {-100, 2}, {60, 2},
                                                   {100, 1}, {100, 0},  {100, 0}};
    for (const auto& [by, page] : drags)
    {
        Drag(by);
        EXPECT_EQ(pages->CurrentPage(), page) << by;
        EXPECT_EQ(LeftOf(static_cast<std::size_t>(page)), 0) << by;
    }
    pages->GoToPage(2, false);
    Drag(-520);
    EXPECT_EQ(pages->CurrentPage(), 4);
}

TEST_F(PagingTest, AnInfiniteLoopGoesOnInTheSameDirection)
{
    OpenPages(R"(, "InfiniteLoop": true, "Autoscroll": true, "AutoscrollDelay": 1)", 3);
    for (int page = 0; page < 7; page++)
    {
        EXPECT_EQ(pages->CurrentPage(), page % 3);
        const auto next = static_cast<std::size_t>((page + 1) % 3);
        for (int i = 0; i < 200 && pages->CurrentPage() != static_cast<int>(next); i++) Frames(1);
        ASSERT_EQ(pages->CurrentPage(), static_cast<int>(next));
        Frames(5);
        EXPECT_GT(LeftOf(next), 0) << page; // the page comes from the right
        EXPECT_LT(LeftOf(next), 400) << page;
        Frames(10);
        EXPECT_EQ(LeftOf(next), 0) << page;
    }
    Drag(100);
    EXPECT_EQ(pages->CurrentPage(), 0);
    Drag(100);
    EXPECT_EQ(pages->CurrentPage(), 2);
    EXPECT_EQ(LeftOf(2), 0);
}

namespace
{
class Quests : public Object, public IScrollViewDataSource
{
  public:
    std::vector<int> quests; // quests below 0 aren't shown
    int ItemCount() const override { return static_cast<int>(quests.size()); }
    Any GetItem(int index) const override { return quests[static_cast<std::size_t>(index)]; }
    bool SetUp(ZorvikScrollViewItem* item, const Any& model)
    {
        item->Host()->SetTag(std::to_string(*model.Get<int>()));
        return *model.Get<int>() >= 0;
    }
};
} // namespace

TEST_F(ToolkitTest, AShortListShowsWhatItsOwnerSetsUp)
{
    SceneObject* root = Open(R"({ "name": "Quests", "size": [400, 300], "components": [
        { "type": "ZorvikScrollView", "content": "@Content", "scrollsHorizontally": false, "ItemTemplate": "@Quest" } ],
        "children": [ { "name": "Quest", "active": false, "size": [400, 100], "components": [ { "type": "ZorvikScrollViewItem" } ] },
                      { "name": "Content", "anchors": "fill-top", "components": [
                          { "type": "VerticalLayoutGroup" }, { "type": "ContentSizeFitter", "fitsHeight": true } ] } ] })");
    const SceneObject* content = root->Child(1);
    const auto shown = [&] {
        std::string tags;
        for (std::size_t i = 0; i < content->ChildCount(); i++)
            if (content->Child(i)->ActiveSelf()) tags += content->Child(i)->Tag() + " ";
        return tags;
    };
    auto quests = Make<Quests>();
    auto* view = root->Get<ZorvikScrollView>();
    view->SetupChildItem = ZorvikScrollView::SetupChildItemDelegate::To<&Quests::SetUp>(quests.get());
    quests->quests = {-1, 1, 2, -1, 3, 4, 5, 6, 7, 8};
    view->Initialize(quests.get());
    EXPECT_EQ(shown(), "1 2 3 4 5 6 7 8 ");
    EXPECT_EQ(content->LocalRect().height, 800);

    for (const float height : {130.0f, 150.0f, 100.0f}) // the layout follows until the first scrolling
    {
        Frames(2);
        content->Child(0)->SetSizeDelta({400, height});
        Frames(2);
        EXPECT_EQ(content->LocalRect().height, 700 + height);
    }
    root->Child(1)->SetAnchoredPosition({0, 251});
    Frames(1);
    EXPECT_EQ(shown(), "3 4 5 6 7 ");
    root->Child(1)->SetAnchoredPosition({0, 249});
    Frames(1);
    EXPECT_EQ(shown(), "2 3 4 5 6 ");
    EXPECT_EQ(content->LocalRect().height, 800);

    quests->quests = {9, -1};
    view->Initialize(quests.get());
    EXPECT_EQ(shown(), "9 ");
    EXPECT_EQ(content->LocalRect().height, 100);
    EXPECT_EQ(content->ChildCount(), 8u);
}
