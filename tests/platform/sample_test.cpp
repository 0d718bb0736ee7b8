#include "platform/assets/Template.h"
#include "platform/draw/Font.h"
#include "platform/draw/Sprite.h"
#include "platform/motion/AnimatorController.h"
#include "platform/motion/Timeline.h"
#include "tests/platform/InterfaceTest.h"
#include <filesystem>
#include <sanitizer/allocator_interface.h>

using namespace engine;

namespace
{
int allocations = 0;

class SampleTest : public InterfaceTest
{
  protected:
    Assets& assets = engine->Part<Assets>();

    SampleTest()
    {
        const auto program = std::filesystem::read_symlink("/proc/self/exe"); // in build/test
        assets.AddFolder(program.parent_path() / "../../sample/assets");
    }

    SceneObject* Open(const std::string& address)
    {
        const auto loaded = assets.LoadNow<Template>(address);
        EXPECT_TRUE(loaded) << loaded.error;
        return loaded ? Copy(*loaded->Root(), canvas) : nullptr;
    }
};
} // namespace

TEST_F(SampleTest, EveryTemplateOpensWithoutAComplaint)
{
    const auto addresses = assets.Addresses<Template>();
    EXPECT_FALSE(addresses.empty());
    for (const auto& address : addresses)
    {
        SCOPED_TRACE(address);
        SceneObject* object = Open(address);
        Frame();
        DestroyNow(object);
        ASSERT_EQ(TestLog::Complaints(), "");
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

TEST_F(SampleTest, EveryMovementIsReadWithoutAComplaint)
{
    for (const auto& address : assets.Addresses<Clip>())
        EXPECT_GT(assets.LoadNow<Clip>(address)->Length(), 0) << address;
    for (const auto& address : assets.Addresses<AnimatorController>())
        EXPECT_TRUE(assets.LoadNow<AnimatorController>(address)) << address;
    for (const auto& address : assets.Addresses<Timeline>()) EXPECT_TRUE(assets.LoadNow<Timeline>(address)) << address;
    EXPECT_EQ(TestLog::Complaints(), "");
}

TEST_F(SampleTest, AFrameInWhichNothingChangesAllocatesNothing)
{
    auto& screen = engine->Part<Screen>();
    Open("example-widgets");
    Copy(*assets.LoadNow<Template>("example-battle")->Root());
    for (int i = 0; i < 3; i++) Frame();
    screen.MakeList();
    __sanitizer_install_malloc_and_free_hooks([](const volatile void*, std::size_t) { allocations++; },
                                              [](const volatile void*) {});
    allocations = 0;
    Frame();
    screen.MakeList();
    EXPECT_EQ(allocations, 0);
}
