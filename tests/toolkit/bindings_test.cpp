#include "engine/ui/Command.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/ui/Bindings.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include <cmath>

using namespace engine;

namespace
{
struct Hero
{
    std::string name;
};

class HeroViewModel : public ViewModel
{
    REFLECTED(HeroViewModel)
  public:
    PROPERTY(std::string, HeroName)
    PROPERTY(std::string, Portrait)
    PROPERTY(int, Level, 1)
    PROPERTY(float, Power)
    PROPERTY(Color, Rarity)
    PROPERTY(bool, IsNew)
    PROPERTY(std::shared_ptr<Hero>, Chosen)
    PROPERTY(std::shared_ptr<Command>, RankUpCommand)

    int ranks = 0;
    bool canRank = false;
    Task<> OnRankUp()
    {
        ranks++;
        co_return;
    }
    bool CanRankUp() const { return canRank; }

    void OnCreated() override
    {
        SetRankUpCommand(Command::To<&HeroViewModel::OnRankUp, &HeroViewModel::CanRankUp>(this));
        AddPropertyListener(Handler::To<&HeroViewModel::KeepLevelInRange>(this));
    }

    void KeepLevelInRange(const PropertyChange&)
    {
        if (Level() > 60) SetLevel(60);
    }
};
REFLECT(HeroViewModel, ViewModel, Prop(HeroName), Prop(Portrait), Prop(Level), Prop(Power), Prop(Rarity), Prop(IsNew),
        Prop(Chosen), Prop(RankUpCommand))

class Bindings : public ToolkitTest
{
  protected:
    std::string told;
    Owned<Object> listener = Make<Object>();

    void Listen(ViewModel& model)
    {
        model.AddPropertyListener({listener.get(), [this](const PropertyChange& change) {
                                       told += std::string(change.PropertyName) + " " + change.PreviousValue.ToText() +
                                               ">" + change.NewValue.ToText() + "; ";
                                   }});
    }
};
} // namespace

TEST_F(Bindings, PropertiesReportOnlyRealChanges)
{
    auto* model = canvas->Add<HeroViewModel>();
    Listen(*model);
    EXPECT_TRUE(model->SetLevel(2));
    EXPECT_FALSE(model->SetLevel(2));
    model->SetPower(std::nanf(""));
    model->SetPower(std::nanf(""));
    model->SetRarity({1, 1, 1, 1});
    EXPECT_TRUE(model->SetValue(model->ranks, 0, "Ranks", Notify::Always));
    EXPECT_EQ(told, "Level 1>2; Power 0>NaN; Ranks 0>0; ");

    listener.reset();
    model->AddPropertyListener([](const PropertyChange&) { throw std::runtime_error("refused"); });
    EXPECT_THROW(model->SetLevel(3), std::runtime_error);
    EXPECT_EQ(model->Level(), 3);
}

TEST_F(Bindings, WidgetsFollowTheNearestViewModelThatHasTheProperty)
{
    SceneObject* root = Open(R"({ "name": "Screen", "components": [ { "type": "HeroViewModel", "HeroName": "Ember" } ],
        "children": [ { "name": "Card", "components": [ { "type": "ViewModel" },
                { "type": "OneWayBinding", "Property": "Chosen", "Target": "@Card", "TargetProperty": "Model" } ],
            "children": [
                { "name": "Name", "components": [ { "type": "ZorvikText", "ThemeName": "text-body" },
                                                  { "type": "TextBinding", "Property": "HeroName" } ] },
                { "name": "Level", "components": [ { "type": "ZorvikText", "ThemeName": "text-body" },
                                                   { "type": "TextBinding", "Property": "Level" } ] },
                { "name": "New", "components": [ { "type": "EnableBinding", "Property": "IsNew" } ] },
                { "name": "Power", "components": [ { "type": "Slider", "maximum": 10 },
                                                   { "type": "SliderValueBinding", "Property": "Power" } ] },
                { "name": "Picture", "components": [ { "type": "Image" }, { "type": "ColorBinding", "Property": "Rarity" },
                    { "type": "ImageBinding", "Property": "Portrait", "DefaultSprite": "icon-gem" } ] } ] } ] })");
    auto* model = root->Get<HeroViewModel>();
    SceneObject* card = root->Child(0);
    Frames(5);
    EXPECT_EQ(card->FindChild("Name")->Get<ZorvikText>()->Text(), "Ember");
    EXPECT_EQ(card->FindChild("Level")->Get<ZorvikText>()->Text(), "1");
    EXPECT_FALSE(card->FindChild("New")->Active());

    const auto hero = std::make_shared<Hero>();
    model->SetChosen(hero);
    EXPECT_EQ(card->Get<ViewModel>()->Model(), Any(hero));
    model->SetChosen(nullptr);
    EXPECT_EQ(card->Get<ViewModel>()->Model(), Any(std::shared_ptr<Hero>()));
    model->SetLevel(7);
    EXPECT_EQ(card->FindChild("Level")->Get<ZorvikText>()->Text(), "7");
    model->SetLevel(70);
    EXPECT_EQ(card->FindChild("Level")->Get<ZorvikText>()->Text(), "60"); // an earlier listener has corrected it
    model->SetIsNew(true);
    EXPECT_TRUE(card->FindChild("New")->Active());
    model->SetPower(4);
    EXPECT_EQ(card->FindChild("Power")->Get<Slider>()->Value(), 4);
    auto* picture = card->FindChild("Picture")->Get<Image>();
    model->SetRarity({1, 0, 0, 1});
    EXPECT_EQ(picture->GetColor(), (Color{1, 0, 0, 1}));

    const auto shown = [picture] {
        return !picture->Enabled() ? "none" : picture->GetSprite() ? picture->GetSprite()->Address() : "a white box";
    };
    model->SetPortrait("default");
    Frames(3);
    EXPECT_EQ(shown(), "none"); // nothing was shown yet
    model->SetPortrait("icon-gold");
    model->SetPortrait("icon-energy");
    Frames(3);
    EXPECT_EQ(shown(), "icon-energy");
    model->SetPortrait("");
    Frames(3);
    EXPECT_EQ(shown(), "icon-gem");
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(Bindings, ButtonsRunCommandsWhenTheyCan)
{
    SceneObject* root = Open(R"({ "name": "Screen", "components": [ { "type": "HeroViewModel" } ], "children": [
        { "name": "RankUp", "size": [100, 100], "components": [ { "type": "Image" }, { "type": "ZorvikButton" },
                                              { "type": "CommandBinding", "Property": "RankUpCommand" } ] } ] })");
    auto* model = root->Get<HeroViewModel>();
    auto* button = root->Child(0)->Get<ZorvikButton>();
    EXPECT_FALSE(button->Interactable());
    Tap({500, 500});
    EXPECT_EQ(model->ranks, 0);
    model->canRank = true;
    model->RankUpCommand()->NotifyCanExecuteChanged();
    EXPECT_TRUE(button->Interactable());
    Tap({500, 500});
    EXPECT_EQ(model->ranks, 1);
}

TEST_F(Bindings, ViewModelsFollowThoseAboveThem)
{
    SceneObject* root = Open(R"({ "name": "Screen", "components": [ { "type": "HeroViewModel", "Level": 5 } ],
        "children": [ { "name": "Card", "components": [ { "type": "ViewModel" } ] } ] })");
    auto* above = root->Get<HeroViewModel>();
    auto* below = root->Child(0)->Get<ViewModel>();
    below->BindOneWay("Level", "Model");
    EXPECT_EQ(below->Model(), Any(5));
    above->SetLevel(6);
    EXPECT_EQ(below->Model(), Any(6));
    EXPECT_EQ(below->FindCommandInParent("RankUpCommand"), above->RankUpCommand());
    EXPECT_EQ(below->FindViewModelWithProperty("Nowhere"), nullptr);
}

TEST_F(Bindings, SurviveAMoveAndNameWhatIsMissing)
{
    SceneObject* screen =
        Open(R"({ "name": "Screen", "components": [ { "type": "HeroViewModel", "HeroName": "Ada" } ], "children": [
        { "name": "Place", "children": [ { "name": "Name", "components": [
            { "type": "ZorvikText", "ThemeName": "text-body" }, { "type": "TextBinding", "Property": "HeroName" } ] } ] } ] })");
    RunFlow(themes->PreloadThemeAssets("text-body"));
    Frames(2);
    SceneObject* elsewhere = canvas->AddChild(Make<SceneObject>("Elsewhere"));
    SceneObject* name = screen->FindChild("Place/Name");
    elsewhere->SetActive(false);
    name->SetParent(elsewhere);
    elsewhere->SetActive(true);
    screen->Get<HeroViewModel>()->SetHeroName("Bo");
    EXPECT_EQ(name->Get<ZorvikText>()->Text(), "Bo");
    EXPECT_EQ(TestLog::Complaints(), "");

    name->Add<TextBinding>()->BindTo(screen->Get<HeroViewModel>(), "HeroNmae");
    EXPECT_NE(TestLog::Complaints().find("by the name of HeroNmae"), std::string::npos);
}

TEST_F(Bindings, ButtonsCanBePressedWhileTheirPictureIsMissing)
{
    SceneObject* screen =
        Open(R"({ "name": "Screen", "anchors": "fill", "components": [ { "type": "HeroViewModel" } ], "children": [
        { "name": "Banner", "anchors": "fill", "components": [
            { "type": "Image" }, { "type": "ZorvikButton" }, { "type": "ImageBinding", "Property": "Portrait" } ] } ] })");
    struct Finger : Object
    {
        int taps = 0;
        void Tapped() { taps++; }
    };
    const auto finger = Make<Finger>();
    screen->Child(0)->Get<ZorvikButton>()->SetAction<&Finger::Tapped>(finger.get());
    Frames(2);
    Tap({500, 500});
    screen->Get<HeroViewModel>()->SetPortrait("a-picture-that-nobody-has");
    Frames(3);
    Tap({500, 500});
    EXPECT_EQ(finger->taps, 2);
}
