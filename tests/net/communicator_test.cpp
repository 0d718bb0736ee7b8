#include "KeltoNetworking/game/account_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "tests/net/GameServer.h"

TEST_F(Communication, SendsOneRequestAfterTheOther)
{
    LogIn();
    const auto mail = Communicator()->GetAllMailMessages();
    const auto level = Communicator()->LevelUpAccount();
    RunFlow(level);
    EXPECT_TRUE(mail.IsDone());
    EXPECT_EQ(server.Asked(), "GetMail LevelUpAccount ");
}
