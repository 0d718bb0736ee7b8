#include "KeltoGameDataTypes/schema/social_generated.h"
#include "KeltoNetworking/game/mail_generated.h"
#include "sample/game_server/SamplePlayer.h"

using namespace gamemsg;

namespace
{
struct Letters
{
    std::vector<MessagesInfoT> all;
};
} // namespace

MessagesInfoT* SamplePlayer::SendMail(const std::string& mailbox)
{
    const auto* row = gameData.GetItem<SO_MailboxesData>(mailbox);
    if (!row) return nullptr;
    const DateTime now = Now();
    auto& letters = Of<Letters>().all;
    MessagesInfoT& letter = letters.emplace_back();
    letter.MessageId = "mail_" + std::to_string(letters.size());
    letter.Subject = row->Title;
    letter.Body = row->Body;
    letter.Icon = row->Icon;
    letter.Banner = row->BannerImage;
    letter.VisibleFrom = std::to_string(now.UnixSeconds());
    letter.Expiration = std::to_string((now + TimeSpan::FromDays(30)).UnixSeconds());
    letter.Attachments = ReadRewards(row->Rewards);
    return &letter;
}

namespace
{
struct Mail
{
    SamplePlayer& player;

    GetMailResponseT Answer(const GetMailRequestT&)
    {
        player.CheckLeaderboardWeek();
        player.WriteOfMatch(10); // after 10 seconds: a player who saw the end has asked for its rewards by then
        GetMailResponseT reply;
        reply.Success = true;
        reply.AccountId = player.account.Id;
        const std::int64_t now = player.Now().UnixSeconds();
        for (const MessagesInfoT& letter : player.Of<Letters>().all)
            if (std::stoll(letter.Expiration.Str()) >= now)
                reply.Messages.push_back(std::make_shared<MessagesInfoT>(letter));
        return reply;
    }

    ClaimMailResponseT Answer(const ClaimMailRequestT& request)
    {
        ClaimMailResponseT reply;
        for (MessagesInfoT& letter : player.Of<Letters>().all)
        {
            if (letter.Status != 0 || !Contains(request.Messages, letter.MessageId)) continue;
            letter.Status = 1;
            player.Give(letter.Attachments, reply.Rewards);
            reply.Messages.push_back(std::make_shared<MessagesInfoT>(letter));
        }
        reply.Success = !reply.Messages.empty() || request.Messages.empty(); // the others may have been claimed already
        return reply;
    }
};
} // namespace

static void LearnMail(SamplePlayer& player)
{
    player.Learn<ClaimMailRequestT>(Mail{player});
    player.LearnQuestions<GetMailRequestT>(Mail{player});
}

static const SampleFeature mail(&LearnMail);
