#include "engine/assets/Template.h"
#include "engine/draw/Font.h"
#include "engine/draw/Sprite.h"
#include "engine/motion/AnimatorController.h"
#include "engine/motion/Timeline.h"
#include "services/above/IBattle.h"
#include "tests/support/Allocations.h"
#include "tests/support/SampleGameTest.h"
#include "toolkit/ui/Tagger.h"
#include "toolkit/ui/ZorvikButton.h"

using namespace engine;

namespace
{

template <class Base>
class WithTemplates : public Base
{
  protected:
    SceneObject* OpenSample(const std::string& address)
    {
        const auto loaded = this->assets.template LoadNow<Template>(address);
        EXPECT_TRUE(loaded) << loaded.error;
        return loaded ? Copy(*loaded->Root(), this->canvas) : nullptr;
    }
};

using SampleTest = WithTemplates<SampleGame>;
using QuietTest = WithTemplates<ToolkitTest>; // nothing but what is opened
} // namespace

TEST_F(SampleTest, EveryTemplateOpensWithoutAComplaint)
{
    const auto addresses = assets.Addresses<Template>();
    EXPECT_FALSE(addresses.empty());
    EXPECT_EQ(Finish(The<IBattle>().LoadLevel("level_1_2", "", "battle")), ""); // many templates need a battle
    for (const auto& address : addresses)
    {
        SCOPED_TRACE(address);
        const Ref<SceneObject> object = OpenSample(address); // some objects end by themselves
        Frames(6);                                           // until themes are loaded
        DestroyNow(object.Get());
        for (const auto& line : TestLog::Get().lines)
            if (line.type != LogType::Info) ADD_FAILURE() << line.message << " " << testing::PrintToString(line.fields);
        TestLog::Get().lines.clear();
    }
}

TEST_F(SampleTest, EveryButtonIsAnswered)
{
    for (const auto& address : assets.Addresses<Template>())
    {
        const auto loaded = assets.LoadNow<Template>(address);
        const bool isWidget = address.starts_with("widget-"), isScreen = address.starts_with("ui-screen-");
        for (const ZorvikButton* button : loaded->Root()->GetInChildren<ZorvikButton>(Inactive::Include))
        {
            const std::string& action = button->Action();
            const bool isAnsweredAbove = isWidget || (!isScreen && action == "DialogDidCancel");
            if (!action.empty() && !isAnsweredAbove) EXPECT_TRUE(button->ActionCallback()) << address << ": " << action;
            for (const auto& part : button->Host()->Components())
                if (const auto* tagger = dynamic_cast<const Tagger*>(part.get()))
                    EXPECT_TRUE(tagger->HasButton()) << address << ": no tutorial can await " << button->Host()->Name();
        }
    }
}

TEST_F(SampleTest, EveryPictureIsDescribedWithoutAComplaint)
{
    for (const auto& address : assets.Addresses<Sprite>())
    {
        const auto sprite = assets.LoadNow<Sprite>(address);
        EXPECT_TRUE(sprite) << sprite.error;
    }
    for (const auto& address : assets.Addresses<Atlas>()) EXPECT_FALSE(assets.LoadNow<Atlas>(address)->All().empty());
    for (const auto& address : assets.Addresses<InlineSprites>()) EXPECT_TRUE(assets.LoadNow<InlineSprites>(address));
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(SampleTest, EveryThemeFindsWhatItNames)
{
    for (const auto& address : assets.Addresses<ThemeData>())
        RunFlow(themes->PreloadThemeAssets(address.substr(std::string("ui-theme-").size())));
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(SampleTest, EveryMovementIsReadWithoutAComplaint)
{
    for (const auto& address : assets.Addresses<Clip>())
    {
        const auto clip = assets.LoadNow<Clip>(address);
        EXPECT_GT(clip->Length(), 0) << address;
        for (const Clip::Track& track : clip->Tracks())
            for (float time = 0; track.property == "scale" && time < clip->Length(); time += 0.02f)
                ASSERT_GE(track.curve.At(time), -0.05f) << address << ": " << track.object << " stands on its head";
    }
    for (const auto& address : assets.Addresses<AnimatorController>())
        EXPECT_TRUE(assets.LoadNow<AnimatorController>(address)) << address;
    for (const auto& address : assets.Addresses<Timeline>()) EXPECT_TRUE(assets.LoadNow<Timeline>(address)) << address;
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(QuietTest, AFrameInWhichNothingChangesAllocatesNothing)
{
    auto& screen = engine->Part<Screen>();
    OpenSample("example-widgets");
    OpenSample("example-home");
    Copy(*assets.LoadNow<Template>("example-battle")->Root());
    Frames(12);
    screen.MakeList();
    COUNT_ALLOCATIONS();
    Frame();
    screen.MakeList();
    EXPECT_EQ(allocations, 0u);
}
