#include "ZorvikCore/Format.h"
#include "engine/ui/Command.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/ui/ObservableDictionary.h"
#include "toolkit/ui/UIView.h"
#include "toolkit/ui/ZorvikText.h"
#include "toolkit/ui/lists/GridBinding.h"

using namespace engine;

namespace
{
struct Reward
{
    std::string name;
    bool isRare = false;
};

using RewardPtr = std::shared_ptr<Reward>;

class RewardViewModel : public ViewModel
{
    REFLECTED(RewardViewModel)
  public:
    PROPERTY(std::string, Name)
    PROPERTY(bool, IsRare)

    LIST_PROPERTY(RewardPtr, Parts)

    void SetModel(const Any& model) override
    {
        ViewModel::SetModel(model);
        const auto* reward = model.Get<RewardPtr>();
        if (!reward) return;
        if ((*reward)->name == "broken") throw std::runtime_error("no such reward");
        if ((*reward)->isRare) Parts()->Assign({std::make_shared<Reward>("part")});
        SetName((*reward)->name);
        SetIsRare((*reward)->isRare);
    }
};
REFLECT(RewardViewModel, ViewModel, Prop(Name), Prop(IsRare), Read(Parts))

// A row with a button, as most rows have one.
class RewardButtonViewModel : public RewardViewModel
{
    REFLECTED(RewardButtonViewModel)
  public:
    void OnCreated() override { _command = Command::To<&RewardButtonViewModel::OnTapped>(this); }

    void SetModel(const Any& model) override
    {
        ASSERT_TRUE(_command);
        RewardViewModel::SetModel(model);
    }

  private:
    Task<> OnTapped() { return DoneTask(); }

    std::shared_ptr<Command> _command;
};
REFLECT(RewardButtonViewModel, RewardViewModel)

// A row that leaves its list, and comes back.
class RestlessViewModel : public RewardViewModel
{
    REFLECTED(RestlessViewModel)
  public:
    void SetModel(const Any& model) override
    {
        SceneObject* list = Host()->Parent();
        list->SetActive(false);
        list->SetActive(true);
        RewardViewModel::SetModel(model);
    }
};
REFLECT(RestlessViewModel, RewardViewModel)

class RewardsViewModel : public ViewModel
{
    REFLECTED(RewardsViewModel)
  public:
    LIST_PROPERTY(RewardPtr, Rewards)
};
REFLECT(RewardsViewModel, ViewModel, Read(Rewards))

class RewardsView : public UIView<RewardsViewModel>
{
    REFLECTED(RewardsView)
  public:
    Ref<SceneObject> common, rare;

    void OnInitialize() override
    {
        BindList("Rewards", Host()->FindChild("List"), ListBinding::TemplateChooser::To<&RewardsView::Choose>(this));
        BindList("Rewards", Host()->FindChild("Plain"), common.Get());
    }

    const SceneObject* Choose(const Any& item)
    {
        const auto* reward = item.Get<RewardPtr>();
        return reward && (*reward)->isRare ? rare.Get() : common.Get();
    }
};
REFLECT(RewardsView, UIViewBase, Field(common), Field(rare))

class Lists : public ToolkitTest
{
  protected:
    struct Listener : Object
    {
        std::string told;
        void OnUpdated(const std::string& name) { told += name + " "; }
    };

    Owned<Listener> listener = Make<Listener>();
    RewardPtr a = std::make_shared<Reward>("a"), b = std::make_shared<Reward>("b"), c = std::make_shared<Reward>("c");
    SceneObject* list = nullptr;

    // Returns the names in the visible rows, from the first to the last.
    std::string Shown() const
    {
        std::string names;
        for (std::size_t i = 0; i < list->ChildCount(); i++)
            if (list->Child(i)->ActiveSelf()) names += list->Child(i)->Get<RewardViewModel>()->Name();
        return names;
    }

    SceneObject* RowOf(const std::string& name) const
    {
        for (std::size_t i = 0; i < list->ChildCount(); i++)
            if (list->Child(i)->Get<RewardViewModel>()->Name() == name) return list->Child(i);
        return nullptr;
    }
};
} // namespace

TEST_F(Lists, RowsStayWithTheirItems)
{
    AddTemplate("test-row", R"({ "name": "Row", "components": [
        { "type": "RewardViewModel" }, { "type": "ObservableListElementBinding" },
        { "type": "ZorvikText", "ThemeName": "text-body" }, { "type": "TextBinding", "Property": "Index" } ] })");
    SceneObject* root = Open(R"({ "name": "Screen", "components": [ { "type": "RewardsViewModel" } ], "children": [
        { "name": "List", "components": [
            { "type": "ListBinding", "Property": "Rewards", "Template": "test-row", "ItemLimit": 4 } ] } ] })");
    list = root->Child(0);
    auto* rewards = root->Get<RewardsViewModel>()->Rewards();
    RunFlow(themes->PreloadThemeAssets("text-body"));
    ObservableListUpdated::RegisterListener<&Listener::OnUpdated>(listener.get());

    rewards->Clear();
    rewards->AddRange({a, nullptr, b, c});
    Frames(1);
    EXPECT_EQ(Shown(), "abc");
    EXPECT_EQ(listener->told, "RewardsViewModel.Rewards ");
    SceneObject* rowOfC = RowOf("c");
    EXPECT_EQ(rowOfC->Get<ZorvikText>()->Text(), "2");

    rewards->Remove(a);
    Frames(1);
    EXPECT_EQ(Shown(), "bc");
    EXPECT_EQ(RowOf("c"), rowOfC);
    EXPECT_EQ(rowOfC->Get<ZorvikText>()->Text(), "1");

    rewards->Move(2, 0);
    rewards->Insert(1, a);
    rewards->AddRange({a, b});
    Frames(1);
    EXPECT_EQ(Shown(), "caba");
    EXPECT_EQ(RowOf("c"), rowOfC);
    EXPECT_EQ(list->ChildCount(), 4u); // the removed row was reused

    c->name = "C";
    rewards->Replace(0, c);                             // the same item, with a new name
    rewards->Replace(3, std::make_shared<Reward>("d")); // the third visible row
    SceneObject* third = list->Child(2);
    Frames(1);
    EXPECT_EQ(Shown(), "Cada");
    EXPECT_EQ(list->Child(2), third);

    SceneObject* copy = Copy(*list, root); // with the rows that it has
    Frames(1);
    EXPECT_EQ(copy->ChildCount(), 4u);
    DestroyNow(copy);

    listener->told.clear();
    rewards->Clear();
    Frames(1);
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(listener->told, "RewardsViewModel.Rewards ");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Lists, RowsMayHideThemselves)
{
    AddTemplate("test-row", R"({ "name": "Row", "components": [ { "type": "RewardViewModel" },
        { "type": "EnableBinding", "Property": "IsRare", "Opposite": true } ] })");
    SceneObject* root = Open(R"({ "name": "Screen", "components": [ { "type": "RewardsViewModel" } ], "children": [
        { "name": "List", "components": [ { "type": "ListBinding", "Property": "Rewards", "Template": "test-row" } ] } ] })");
    list = root->Child(0);
    b->isRare = true;
    auto* rewards = root->Get<RewardsViewModel>()->Rewards();
    rewards->Assign({a, b, c});
    Frames(1);
    EXPECT_EQ(Shown(), "ac");
    rewards->Clear();
    Frames(1);
    a->isRare = true;
    rewards->Assign({b, a, c}); // in reused rows
    Frames(1);
    EXPECT_EQ(Shown(), "c");
}

TEST_F(Lists, ViewsChooseATemplateForEachItem)
{
    SceneObject* root = Open(R"({ "name": "Screen", "components": [
            { "type": "RewardsViewModel" }, { "type": "RewardsView", "common": "@Common", "rare": "@Rare" } ],
        "children": [ { "name": "List" }, { "name": "Plain" },
                      { "name": "Common", "active": false, "components": [ { "type": "RewardViewModel" } ] },
                      { "name": "Rare", "active": false, "components": [ { "type": "RewardViewModel" } ] } ] })");
    list = root->Child(0);
    b->isRare = true;
    auto* rewards = root->Get<RewardsViewModel>()->Rewards();
    rewards->Assign({a, b});
    Frames(1);
    EXPECT_EQ(Shown(), "ab");
    EXPECT_EQ(RowOf("b")->Name(), "Rare(Clone)");
    rewards->Assign({b, c});
    Frames(1);
    EXPECT_EQ(Shown(), "bc");
    EXPECT_EQ(RowOf("c")->Name(), "Common(Clone)");
    EXPECT_EQ(list->ChildCount(), 2u);
    rewards->Add(nullptr); // an empty item gets a template, too
    Frames(1);
    EXPECT_EQ(list->ChildCount(), 3u);
    EXPECT_EQ(root->FindChild("Plain")->ChildCount(), 2u);
}

TEST_F(Lists, OneBadRowLeavesNothingBehind)
{
    AddTemplate("row-reward", R"({ "name": "Row", "components": [ { "type": "RewardViewModel" } ] })");
    SceneObject* list = Open(R"({ "name": "List", "components": [
        { "type": "RewardsViewModel" }, { "type": "ListBinding", "Property": "Rewards", "Template": "row-reward" } ] })");
    auto* rewards = list->Get<RewardsViewModel>()->Rewards();
    const auto shown = [&] {
        std::string names;
        for (std::size_t i = 0; i < list->ChildCount(); i++)
            if (list->Child(i)->ActiveSelf()) names += list->Child(i)->Get<RewardViewModel>()->Name() + " ";
        return names;
    };
    rewards->Assign({a, std::make_shared<Reward>("broken"), b});
    Frames(2);
    EXPECT_EQ(shown(), "a  b ");
    rewards->Clear();
    Frames(2);
    EXPECT_EQ(shown(), "");
}

TEST_F(Lists, ThoseWithinNewRowsAndHiddenOnesAreUpToDate)
{
    AddTemplate("row-part", R"({ "name": "Part", "components": [ { "type": "RewardViewModel" } ] })");
    AddTemplate("row-card", R"({ "name": "Card", "components": [
        { "type": "RewardViewModel" }, { "type": "ListBinding", "Property": "Parts", "Template": "row-part" } ] })");
    SceneObject* root = Open(R"({ "name": "Screen", "components": [ { "type": "RewardsViewModel" } ], "children": [
        { "name": "Tab", "children": [ { "name": "List", "components": [
            { "type": "ListBinding", "Property": "Rewards", "Template": "row-card" } ] } ] } ] })");
    Frames(2);
    ObservableListUpdated::RegisterListener<&Listener::OnUpdated>(listener.get());
    SceneObject* tab = root->Child(0);
    root->Get<RewardsViewModel>()->Rewards()->Assign({std::make_shared<Reward>("sword", true)});
    Frames(1);
    EXPECT_EQ(tab->Child(0)->Child(0)->ChildCount(), 1u); // the inner row is there in the first frame

    tab->SetActive(false); // screens wait in their steps until their lists are there
    root->Get<RewardsViewModel>()->Rewards()->Assign({a, b});
    listener->told.clear();
    Frames(3);
    EXPECT_EQ(tab->Child(0)->ChildCount(), 2u);
    EXPECT_NE(listener->told.find("RewardsViewModel.Rewards"), std::string::npos);
}

TEST_F(Lists, RowsThatComeWhileNobodyLooksAreFilledWhenTheyWake)
{
    AddTemplate("row-button", R"({ "name": "Row", "components": [ { "type": "RewardButtonViewModel" } ] })");
    SceneObject* root = Open(R"({ "name": "Screen", "components": [ { "type": "RewardsViewModel" } ], "children": [
        { "name": "List", "components": [
            { "type": "ListBinding", "Property": "Rewards", "Template": "row-button" } ] } ] })");
    list = root->Child(0);
    auto* rewards = root->Get<RewardsViewModel>()->Rewards();
    rewards->Assign({a});
    Frames(1);
    root->SetActive(false); // below another screen
    rewards->Assign({b, c, a});
    Frames(2);
    rewards->Assign({b, c}); // the last one leaves before it was ever seen
    Frames(2);
    root->SetActive(true);
    Frames(1);
    EXPECT_EQ(Shown(), "bc");
    rewards->Add(a);
    Frames(1);
    EXPECT_EQ(Shown(), "bca");
}

TEST_F(Lists, ARowThatSwitchesItsListOffAndOnIsThereOnce)
{
    AddTemplate("row-restless", R"({ "name": "Row", "components": [ { "type": "RestlessViewModel" } ] })");
    SceneObject* root = Open(R"({ "name": "Screen", "components": [ { "type": "RewardsViewModel" } ], "children": [
        { "name": "List", "components": [
            { "type": "ListBinding", "Property": "Rewards", "Template": "row-restless" } ] } ] })");
    list = root->Child(0);
    root->Get<RewardsViewModel>()->Rewards()->Assign({a, b});
    Frames(2);
    EXPECT_EQ(Shown(), "ab");
    EXPECT_EQ(list->ChildCount(), 2u);
}

TEST_F(Lists, InvalidIndexesAreRefused)
{
    ObservableList<int> numbers({1, 2, 3});
    EXPECT_THROW(numbers.RemoveAt(3), std::out_of_range);
    EXPECT_THROW(numbers.Insert(4, 4), std::out_of_range);
    EXPECT_THROW(numbers.Move(0, 3), std::out_of_range);
    EXPECT_EQ(numbers.Items(), (std::vector{1, 2, 3}));
    numbers.Insert(3, 4);
    numbers.Move(0, 2);
    numbers.Move(3, 0);
    EXPECT_EQ(numbers.Items(), (std::vector{4, 2, 3, 1}));
}

TEST_F(Lists, DictionariesTellWhatChanged)
{
    ObservableDictionary<std::string, int> stock;
    std::string told;
    stock.CollectionChanged.Add([&told](const DictionaryChange<std::string, int>& change) {
        constexpr const char* kinds[] = {"Add", "Remove", "Replace", "Move", "Reset"};
        told += Format("{0} {1} {2}>{3}; ", kinds[static_cast<int>(change.kind)], change.key, Any(change.before),
                       Any(change.now));
    });
    EXPECT_TRUE(stock.Add("gold", 5));
    EXPECT_FALSE(stock.Add("gold", 6));
    stock.Set("gold", 7);
    stock.Set("gems", 1);
    EXPECT_FALSE(stock.Remove("wood"));
    EXPECT_TRUE(stock.Remove("gold"));
    EXPECT_EQ(stock.At("gems"), 1);
    stock.Clear();
    EXPECT_EQ(told, "Add gold >5; Replace gold 5>7; Add gems >1; Remove gold 7>; Reset  >; ");
}

TEST_F(ToolkitTest, ALongListHasCellsForWhatIsInView)
{
    AddTemplate("test-reward", R"({ "name": "Reward", "anchors": "fill-top", "size": [0, 100], "components": [
        { "type": "RewardButtonViewModel" } ] })");
    SceneObject* list = Open(R"({ "name": "List", "size": [400, 450], "components": [ { "type": "RewardsViewModel" },
        { "type": "ScrollView", "content": "@Content", "scrollsHorizontally": false },
        { "type": "RecyclingGrid", "cell": "test-reward" },
        { "type": "GridBinding", "Property": "Rewards" } ], "children": [ { "name": "Content" } ] })");
    const SceneObject* content = list->Child(0);
    const auto shown = [content] {
        std::string names;
        for (const auto* cell : content->GetInChildren<RewardViewModel>()) names += cell->Name() + " ";
        return names;
    };
    auto* model = list->Get<RewardsViewModel>();
    std::vector<RewardPtr> rewards;
    for (int i = 0; i < 500; i++) rewards.push_back(std::make_shared<Reward>(std::to_string(i)));
    model->Rewards()->Assign(rewards);
    Frames(1);
    EXPECT_EQ(shown(), "0 1 2 3 4 ");

    model->Rewards()->Assign({rewards[7], rewards[8]});
    Frames(1);
    EXPECT_EQ(shown(), "7 8 ");
    EXPECT_EQ(content->ChildCount(), 5u);
}

TEST_F(ToolkitTest, ALongListMayHaveSeveralKindsOfCells)
{
    AddTemplate("test-reward", R"({ "name": "Reward", "anchors": "fill-top", "size": [0, 100], "components": [
        { "type": "RewardViewModel" } ] })");
    AddTemplate("test-rare",
                R"({ "name": "Rare", "size": [400, 250], "components": [ { "type": "RewardViewModel" } ] })");
    SceneObject* list = Open(R"({ "name": "List", "size": [400, 450], "components": [ { "type": "RewardsViewModel" },
        { "type": "ScrollView", "content": "@Content", "scrollsHorizontally": false },
        { "type": "RecyclingGrid", "cell": "test-reward" },
        { "type": "GridBinding", "Property": "Rewards" } ], "children": [ { "name": "Content" } ] })");
    const auto rare = assets.LoadNow<Template>("test-rare").result;
    list->Get<GridBinding>()->SetTemplateChooser(
        {list, [&rare](const Any& item) { return item.GetOr(RewardPtr())->isRare ? rare->Root() : nullptr; }});
    std::vector<RewardPtr> rewards;
    for (int i = 0; i < 100; i++) rewards.push_back(std::make_shared<Reward>(std::to_string(i), i % 10 == 1));
    list->Get<RewardsViewModel>()->Rewards()->Assign(rewards);
    Frames(1);

    const auto* grid = list->Get<RecyclingGrid>();
    const auto shown = [grid] {
        std::map<int, std::string> cells;
        grid->EachCell([&](const SceneObject& cell, int index) {
            cells[index] =
                Format("{0}: {1}", cell.Get<RewardViewModel>()->Name(), static_cast<int>(cell.LocalRect().height));
        });
        return cells;
    };
    EXPECT_EQ(shown(), (std::map<int, std::string>{{0, "0: 100"}, {1, "1: 250"}, {2, "2: 100"}}));
    EXPECT_EQ(list->Child(0)->LocalRect().height, 90 * 100 + 10 * 250);

    list->Get<RecyclingGrid>()->ScrollTo(99);
    EXPECT_EQ(shown().rbegin()->second, "99: 100");
    list->Get<RecyclingGrid>()->ScrollTo(0);
    EXPECT_EQ(shown().at(1), "1: 250");
    EXPECT_LE(list->Child(0)->ChildCount(), 6u); // rows that left the view were reused

    list->Get<RewardsViewModel>()->Rewards()->Assign({rewards[2], rewards[3], rewards[1]});
    Frames(1);
    EXPECT_EQ(shown(), (std::map<int, std::string>{{0, "2: 100"}, {1, "3: 100"}, {2, "1: 250"}}));
}
