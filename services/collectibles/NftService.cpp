#include "services/collectibles/NftService.h"
#include "KeltoGameDataTypes/runtime/ConditionsChecker.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/currencies_loot_generated.h"
#include "KeltoNetworking/game/collectibles_generated.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include "ZorvikCore/WebRequestSender.h"
#include "net/ConnectionEvents.h"
#include "net/PlayerLaunch.h"
#include "net/PlayerStateEvents.h"
#include "net/ServerCommunicator.h"
#include "services/Condition.h"
#include "services/Mark.h"
#include "services/collectibles/CollectibleEvents.h"
#include "services/collectibles/NftMirror.h"
#include "services/equipment/EquipmentService.h"

NftService::NftService() : _mirror(Make<NftMirror>())
{
    ServicesManager::Share<net::ICollectibles>(this);
    net::SessionExpired::RegisterListener<&NftService::OnSessionExpired>(this);
    SessionRenewed::RegisterListener<&NftService::OnNewSession>(this);
    net::NewNftTransaction::RegisterListener<&NftService::OnNewNftTransaction>(this);
    EquipmentUnequipped::RegisterListener<&NftService::OnEquipmentUnequipped>(this);
}

NftService::~NftService() = default;

// --- The start, and later sessions

Task<TaskResult> NftService::CreateWallet(Ref<net::ServerCommunicator> server)
{
    const auto reply = co_await server->EnsureNftWallet();
    co_return reply->Success ? TaskResult::Success() : TaskResult::Failure("failed to create nft wallet");
}

Task<TaskResult> NftService::GetNfts(Ref<net::ServerCommunicator>)
{
    co_return co_await _mirror->FetchAll() ? TaskResult::Success() : TaskResult::Failure("failed to fetch nfts");
}

Task<TaskResult> NftService::GetTransactions(Ref<net::ServerCommunicator>)
{
    if (TokenForNfts().empty()) co_return TaskResult::Failure("failed to get nft transactions");
    co_await UpdateTransactions(); // if this fails, the game starts anyway
    if (!_isKeepingTransactions) KeepTransactions().Forget();
    co_return TaskResult::Success();
}

static const LoadsAtStart<&NftService::CreateWallet> wallet{"NftService-CreateWallet"};
static const LoadsAtStart<&NftService::GetNfts> nfts{"NftService-GetNfts", {.after = {"NftService-CreateWallet"}}};
static const LoadsAtStart<&NftService::GetTransactions> transactions{"NftService-GetTransactions",
                                                                     {.after = {"NftService-CreateWallet"}}};

void NftService::OnSessionExpired()
{
    _mirror = Make<NftMirror>();
}

void NftService::OnNewSession(net::ServerCommunicator&)
{
    _fetching = _mirror->FetchAllUntilItSucceeds();
}

// --- What the player has

bool NftService::IsInitialized() const
{
    return _mirror->HasFetched();
}

NftType NftService::GetNftType(const std::string& id) const
{
    if (_mirror->heroIds.contains(id)) return NftType::Varno;
    if (_mirror->equipmentIds.contains(id)) return NftType::Equipment;
    if (_mirror->tomes.Find(id)) return NftType::Tome;
    return _mirror->treasuries.Find(id) ? NftType::Treasury : NftType::Unknown;
}

std::vector<TomeNft> NftService::GetAllTomes() const
{
    std::vector<TomeNft> all;
    for (const auto& [id, book] : _mirror->tomes) all.push_back(book);
    return all;
}

std::vector<TreasuryNft> NftService::GetAllTreasuries() const
{
    std::vector<TreasuryNft> all;
    for (const auto& [id, treasury] : _mirror->treasuries) all.push_back(treasury);
    return all;
}

std::string NftService::GetTome(const std::string& id) const
{
    const TomeNft* book = _mirror->tomes.Find(id);
    return book ? book->tomeId : "";
}

bool NftService::OwnsTomeOfType(const std::string& tomeId) const
{
    return std::ranges::any_of(_mirror->tomes, [&](const auto& book) { return book.value.tomeId == tomeId; });
}

bool NftService::HasTomesToReveal() const
{
    const auto& checker = The<ConditionsChecker>();
    return std::ranges::any_of(_mirror->tomes, [&](const auto& book) {
        const auto* row = Row<SO_TomeData>(book.value.tomeId);
        return row && checker.IsShown(*row);
    });
}

static const Condition hasTome{"has_tome", 1, [](const Condition::Arguments& arguments) -> std::optional<bool> {
                                   return The<NftService>().OwnsTomeOfType(arguments[0]);
                               }};

// --- What the player does with it

namespace
{
struct LockNftRequest
{
    RECORD(LockNftRequest)
    std::string nft_id;
    bool lock = false;
};
REFLECT(LockNftRequest, void, Field(nft_id), Field(lock))

struct LockNftResponse
{
    RECORD(LockNftResponse)
    std::string reason;
    bool success = false;
};
REFLECT(LockNftResponse, void, Field(reason), Field(success))
} // namespace

Task<bool> NftService::LockNft(std::string id, bool locked)
{
    if (!IsInitialized() || !_mirror->ids.contains(id)) co_return false;
    const std::string token = TokenForNfts();
    if (token.empty()) co_return false;
    std::shared_ptr<const HttpResponse> response;
    try
    {
        response = co_await WebRequestSender::SendHttpRequest(
            {"POST",
             net::PlayerLaunch::Address() + "/nft/item/lock",
             {{"Content-Type", "application/json"}, {"Authorization", "Bearer " + token}},
             WriteJson(LockNftRequest{id, locked})});
    }
    catch (const HttpFailure&)
    {
    }
    LockNftResponse reply;
    if (response && !ReadJson(response->body, reply))
        Logger::Error("Failed to lock nft", Owner::Default, {{"response", response->body}});
    if (reply.success)
        NftLockChanged::Fire(id, locked);
    else
        _mirror->FetchDetails({id}).Forget(); // it may have worked, with only the reply lost
    co_return reply.success;
}

Task<bool> NftService::RevealNft(std::string id)
{
    const auto reply = co_await The<net::ServerCommunicator>().RevealNft(id);
    if (reply && reply->Success) co_return true;
    // The book may be open all the same: if the first reply was lost, the second one says that it is already open.
    co_await AwaitUpdateNftDetails({id});
    co_return GetNftType(id) == NftType::Varno;
}

void NftService::ForceNftRefresh()
{
    if (IsInitialized()) _mirror->Refresh();
}

Task<> NftService::AwaitUpdateNftDetails(std::vector<Text> ids)
{
    const auto update = _mirror->FetchDetails({ids.begin(), ids.end()});
    if (!_mirror->IsAway()) co_await WhenAny(update, Delay(10));
}

// Fetches the hero's details again, which no longer include the piece.
void NftService::OnEquipmentUnequipped(const std::string&, const HeroUniqueId& hero)
{
    _mirror->FetchDetails({hero.ToText()}).Forget();
}

// --- Transactions

bool NftService::HasAPendingTransaction(MetadataType type) const
{
    return std::ranges::any_of(_transactions, [&](const Transaction& transaction) {
        return transaction.IsPending() && transaction.metadataType == type;
    });
}

void NftService::OnNewNftTransaction()
{
    _areTransactionsDue = true;
}

// Asks once a minute, but every second while a transaction is pending, and after a new one until there is a reply.
Task<> NftService::KeepTransactions()
{
    const Mark keeping(_isKeepingTransactions);
    double last = Clock::Seconds();
    while (true)
    {
        co_await Delay(1);
        const bool isWaiting = std::ranges::any_of(_transactions, &Transaction::IsPending);
        if (!isWaiting && !_areTransactionsDue && Clock::Seconds() - last < 60) continue;
        const bool wasBought = std::exchange(_areTransactionsDue, false);
        if (!co_await UpdateTransactions()) _areTransactionsDue |= wasBought;
        last = Clock::Seconds();
    }
}

Task<bool> NftService::UpdateTransactions()
{
    const std::string token = TokenForNfts();
    if (token.empty()) co_return false;
    const auto reply =
        co_await NftServiceComms::User::transactions(NftServiceComms::Config(net::PlayerLaunch::Address()), token);
    if (reply.Ok && !reply.Ok->transactions.empty()) OnGotTransactions(reply.Ok->transactions);
    co_return reply.Ok.has_value();
}

void NftService::OnGotTransactions(const std::vector<Transaction>& now)
{
    const auto before = std::exchange(_transactions, now);
    std::vector<Transaction> ended;
    for (const Transaction& transaction : now)
    {
        const auto known = std::ranges::find(before, transaction.id, &Transaction::id);
        if (transaction.HasEnded() && (known == before.end() || known->status != transaction.status))
            ended.push_back(transaction);
    }
    if (!ended.empty()) ForceNftRefresh();
    for (const Transaction& transaction : ended)
        NftTransactionFinished::Fire(transaction.status == TransactionStatus::Succeeded, transaction.id);
}
