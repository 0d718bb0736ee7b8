#include "ZorvikCore/Reflect.h"
#include "tests/support/Support.h"

namespace reflecttest
{
enum class Side : short
{
    Left = -1,
    Middle,
    Right
};
REFLECT_ENUM(Side, Left, Middle, Right)

struct Padding
{
    virtual ~Padding() = default;
    long number = 1;
};

class View : public Object
{
    REFLECTED(View)
  protected:
    bool _visible = true;
};
REFLECT(View, void, Field(_visible))

class Panel : public Padding, public View
{
    REFLECTED(Panel)
  public:
    int changes = 0;
    int Level() const { return _level; }
    void SetLevel(int level)
    {
        _level = level;
        ++changes;
    }
    std::string Title() const { return "Level " + std::to_string(_level); }

  private:
    int _level = 1;
    Side _side = Side::Middle;
    float _size = 2;
    std::uint8_t _small = 0;
    std::vector<std::string> _tags{"a"};
};
REFLECT(Panel, View, Field(_side), Field(_size), Field(_small, "tiny"), Field(_tags), Prop(Level), Read(Title))
} // namespace reflecttest

using reflecttest::Panel;
using reflecttest::Side;
using reflecttest::View;

TEST(Reflection, ReadsAndWritesMembersByName)
{
    const ClassInfo* type = FindClass("reflecttest.Panel");
    ASSERT_TRUE(type);
    EXPECT_EQ(type, FindClass("Panel"));
    EXPECT_FALSE(FindClass("panel"));
    EXPECT_TRUE(IsA(*type, View::StaticClass()));

    const Owned<Panel> panel(static_cast<Panel*>(type->create()));
    View* view = panel.get(); // a base class at another address than the object
    const Reflected object = view->Reflect();

    struct Case
    {
        const char* member;
        Any value;
        bool written;
        Any now;
    };
    const Case cases[] = {
        {"visible", false, true, false},
        {"Level", 7, true, 7},
        {"Level", 2.5, false, 7},
        {"Title", "new", false, "Level 7"},
        {"side", "Right", true, Side::Right},
        {"side", "right", false, Side::Right},
        {"side", -1, true, Side::Left},
        {"size", 3, true, 3.0f},
        {"tiny", 255, true, std::uint8_t(255)},
        {"tiny", 256, false, std::uint8_t(255)},
        {"_side", 1, false, {}},
    };
    for (const auto& c : cases)
    {
        EXPECT_EQ(WriteMember(object, c.member, c.value), c.written) << c.member;
        EXPECT_TRUE(ReadMember(object, c.member) == c.now) << c.member << ReadMember(object, c.member).ToText();
    }
    EXPECT_EQ(panel->changes, 1);
}

TEST(Reflection, NamesEnumerations)
{
    EXPECT_EQ(ToText(Side::Left), "Left");
    EXPECT_EQ(ToText(static_cast<Side>(9)), "9");
    EXPECT_EQ(FromText<Side>("Right"), Side::Right);
    EXPECT_EQ(FromText<Side>("RIGHT"), std::nullopt);
    EXPECT_EQ(FromText<Side>(" RIGHT", Case::Ignored), Side::Right);
    EXPECT_EQ(FromText<Side>("-1"), Side::Left);
    EXPECT_EQ(FromText<Side>(""), std::nullopt);
}

TEST(AnyValue, ComparesTextsByContentAndRecordsByIdentity)
{
    struct Record
    {
        int value;
        bool operator==(const Record&) const = default;
    };
    const auto record = std::make_shared<Record>(Record{1});
    EXPECT_TRUE(Any("a") == Any(std::string("a")));
    EXPECT_FALSE(Any(1) == Any(1.0));
    EXPECT_TRUE(Any(record) == Any(record));
    EXPECT_FALSE(Any(record) == Any(std::make_shared<Record>(Record{1})));
    const Any list = std::vector{1, 2};
    EXPECT_TRUE(list == Any(list));
    EXPECT_FALSE(list == Any(std::vector{1, 2}));
    EXPECT_TRUE(Any() == Any(nullptr));

    auto panel = Make<Panel>();
    const Any held = Ref<Panel>(panel.get());
    EXPECT_EQ(held.AsA<View>(), panel.get());
    EXPECT_EQ(held.AsA<EventManager>(), nullptr);
    panel.reset();
    EXPECT_EQ(held.AsA<View>(), nullptr);
    EXPECT_EQ(Any(Side::Right).ToText(), "Right");
}
