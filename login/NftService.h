#pragma once
// The game's mirror of what the player owns as collectibles: heroes, books, treasuries and gear. Heroes and gear go to
// their services by events (services/above/CollectibleEvents.h); books and treasuries are asked for here.
//
//     auto& nfts = The<login::NftService>();
//     if (co_await nfts.LockNft(hero->HeroUniqueId.ToText(), true)) ...
//     for (const TomeNft& book : nfts.GetAllTomes()) ...
//     if (co_await nfts.RevealNft(book.id)) ...          // the hero who was in it has come
//
// NftsUpdated tells of changes. The service keeps itself current, and forgets everything when the session ends.
#include "login/nft_comms/NftRecords.h"
#include "services/GameService.h"

class HeroUniqueId;

namespace login
{
class NftMirror;

enum class NftType
{
    Unknown,
    Varno, // a hero
    Tome,
    Equipment,
    Treasury
};

class NftService : public GameService, public net::ICollectibles
{
  public:
    NftService();
    ~NftService() override;

    Task<TaskResult> CreateWallet(Ref<net::ServerCommunicator> server);
    Task<TaskResult> GetNfts(Ref<net::ServerCommunicator>);
    Task<TaskResult> GetTransactions(Ref<net::ServerCommunicator>);

    bool IsInitialized() const; // this session knows what the player has
    NftType GetNftType(const std::string& id) const;
    std::vector<TomeNft> GetAllTomes() const; // in the order in which they came
    std::vector<TreasuryNft> GetAllTreasuries() const;
    std::string GetTome(const std::string& id) const override;
    bool OwnsTomeOfType(const std::string& tomeId) const; // of its row
    bool HasTomesToReveal() const override;
    bool HasAPendingTransaction(net::MetadataType type) const override;

    Task<bool> LockNft(std::string id, bool locked); // whether it was done
    Task<bool> RevealNft(std::string id);
    void ForceNftRefresh();

    Task<> AwaitNfts() const override { return _fetching; }
    Task<> AwaitUpdateNftDetails(std::vector<Text> ids) override; // ten seconds at most, or none while nobody answers

  private:
    void OnSessionExpired();
    void OnNewSession(net::ServerCommunicator&);
    void OnNewNftTransaction();
    void OnEquipmentUnequipped(const std::string& piece, const HeroUniqueId& hero);

    Task<> KeepTransactions();
    Task<bool> UpdateTransactions();
    void OnGotTransactions(const std::vector<Transaction>& transactions);

    Owned<NftMirror> _mirror; // of this session
    Task<> _fetching = DoneTask();
    std::vector<Transaction> _transactions;
    bool _isKeepingTransactions = false, _areTransactionsDue = false;
};
} // namespace login
