#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/MainLoop.h"
#include "tests/support/Support.h"
#include <stdexcept>

namespace
{
std::string destroyed;

struct Wallet : Service
{
    char name;
    explicit Wallet(char n = 'w') : name(n) {}
    void OnDestroy() override
    {
        destroyed += name;
        if (ServicesManager::Get<Wallet>()) destroyed += "?";
    }
};

struct Quests : Wallet
{
    using Wallet::Wallet;
};

struct SlowService : Service
{
    Task<> Work() { co_await Delay(1000); }
};

struct Stubborn : Service
{
    void OnDestroy() override { throw std::runtime_error("no"); }
};

class Services : public testing::Test
{
    void SetUp() override { destroyed.clear(); }
};
} // namespace

TEST_F(Services, AreFoundByTheTypeTheyWereSetFor)
{
    EXPECT_EQ(ServicesManager::Get<Wallet>(), nullptr);
    EXPECT_EQ(TestLog::Complaints(), "");
    EXPECT_EQ(ServicesManager::Get<Wallet>(true), nullptr);
    EXPECT_EQ(TestLog::Lines("A requested Service does not exist")[0].Field("Service"), "Wallet");

    Wallet* first = ServicesManager::Set<Wallet>(Make<Quests>('q'));
    EXPECT_EQ(ServicesManager::Get<Wallet>(), first);
    EXPECT_FALSE(ServicesManager::Has<Quests>());
    EXPECT_THROW(ServicesManager::Set<Wallet>(Make<Wallet>()), std::logic_error);
    EXPECT_EQ(ServicesManager::Get<Wallet>(), first);
    EXPECT_EQ(TestLog::Lines("Service was set twice.")[0].Field("instance was null"), "False");

    ServicesManager::Delete<Wallet>();
    ServicesManager::Delete<Wallet>();
    EXPECT_EQ(destroyed, "q?");
    EXPECT_FALSE(ServicesManager::Has<Wallet>());
}

TEST_F(Services, AreAllShutDownEvenIfOneFails)
{
    const Ref<Wallet> wallet = ServicesManager::Set<Wallet>(Make<Wallet>('a'));
    ServicesManager::Set<Stubborn>(Make<Stubborn>());
    ServicesManager::Set<Quests>(Make<Quests>('b'));
    EXPECT_THROW(ServicesManager::Delete<Stubborn>(), std::runtime_error);
    EXPECT_TRUE(ServicesManager::Has<Stubborn>());

    ServicesManager::DeleteAll();
    EXPECT_EQ(destroyed, "ab");
    EXPECT_FALSE(wallet);
    EXPECT_FALSE(ServicesManager::Has<Stubborn>());
    const auto lines = TestLog::Lines("Failed to shutdown service"); // the logger, registered earlier, still works
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_TRUE(lines[0].Field("type").ends_with("Stubborn"));
}

TEST_F(Services, OfAnotherOwnerAreGoneOnceDestroyed)
{
    auto wallet = Make<Wallet>();
    EXPECT_EQ(ServicesManager::Share<Wallet>(wallet.get()), wallet.get());
    EXPECT_EQ(ServicesManager::Get<Wallet>(), wallet.get());
    wallet.reset();
    MainLoop::Frame();
    EXPECT_EQ(ServicesManager::Get<Wallet>(), nullptr);
    ServicesManager::Delete<Wallet>();
    ServicesManager::Share<Wallet>((wallet = Make<Wallet>()).get());
    wallet.reset();
    ServicesManager::DeleteAll();
    EXPECT_EQ(destroyed, "");
}

static Task<> AskSlowService()
{
    co_await WhenAny(The<SlowService>().Work());
    destroyed += "?";
}

TEST_F(Services, EndTheFlowsThatAwaitThem)
{
    ServicesManager::Set<SlowService>(Make<SlowService>());
    AskSlowService().Forget();
    ServicesManager::DeleteAll();
    EXPECT_EQ(destroyed, "");
}

TEST_F(Services, AnswerForTheInterfacesThatTheyShare)
{
    struct IBank
    {
        virtual ~IBank() = default;
        virtual int Money() const = 0;
    };

    struct Bank : Wallet, IBank
    {
        Bank() { ServicesManager::Share<IBank>(this); }
        int Money() const override { return 7; }
    };

    ServicesManager::Set<Wallet>(Make<Bank>());
    EXPECT_EQ(ServicesManager::Get<IBank>()->Money(), 7);
    ServicesManager::Delete<Wallet>();
    EXPECT_EQ(ServicesManager::Get<IBank>(), nullptr);

    ServicesManager::Set<Wallet>(Make<Bank>());
    EXPECT_EQ(ServicesManager::Get<IBank>()->Money(), 7);
    destroyed.clear();
    ServicesManager::DeleteAll();
    EXPECT_EQ(destroyed, "w");
}

TEST(Logging, FiltersByTagsAndDropsVerboseLines)
{
    auto* logger = ServicesManager::Get<Logger>();
    const auto Passes = [](const LogFields& fields) {
        TestLog::Get().lines.clear();
        Logger::Info("line", Owner::Default, fields);
        return !TestLog::Lines("line").empty();
    };
    EXPECT_TRUE(Passes({}));
    logger->SetTagFilter({"net"});
    EXPECT_TRUE(Passes({{"a", "b"}, {"Tags", " UI , Net "}}));
    EXPECT_FALSE(Passes({{"tags", "ui"}}));
    EXPECT_FALSE(Passes({{"TAGS", ",,"}}));
    EXPECT_FALSE(Passes({}));
    logger->SetTagFilter({"net", ""});
    EXPECT_TRUE(Passes({}));
    logger->SetTagFilter({});

    Logger::Verbose("detail", Owner::Tag3);
    EXPECT_TRUE(TestLog::Lines("detail").empty());
    logger->SetVerbose(true, Owner::Tag3);
    Logger::Verbose("detail", Owner::Tag4);
    Logger::Verbose("detail", Owner::Tag3);
    ASSERT_EQ(TestLog::Lines("detail").size(), 1u);
    EXPECT_EQ(TestLog::Lines("detail")[0].method, ReportingMethod::LocalOnly);
}

TEST(Exceptions, SayWhereTheyWereThrown)
{
    try
    {
        (void)std::vector<int>{}.at(1);
    }
    catch (const std::exception&)
    {
        const auto text = Describe(std::current_exception());
        EXPECT_EQ(text.type, "std.out_of_range");
        EXPECT_NE(text.stack.find("SayWhereTheyWereThrown"), std::string::npos) << text.stack;
    }
    const auto made = Describe(std::make_exception_ptr(std::runtime_error("made, not thrown")));
    EXPECT_NE(made.stack.find("SayWhereTheyWereThrown"), std::string::npos) << made.stack;
    EXPECT_EQ(Describe(nullptr).stack, "");
}
