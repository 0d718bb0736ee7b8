#pragma once
// Mirrors the player's collectibles: heroes, books, treasuries and gear. Heroes and gear are passed on to their own
// services by events (services/collectibles/CollectibleEvents.h); for books and treasuries, ask this service.
//
//     auto& nfts = The<NftService>();
//     if (co_await nfts.LockNft(hero->HeroUniqueId.ToText(), true)) ...
//     for (const TomeNft& book : nfts.GetAllTomes()) ...
//     if (co_await nfts.RevealNft(book.id)) ...          // the hero from the book has arrived
//
// NftsUpdated announces changes. The service keeps itself up to date, and forgets everything when the session ends.
#include "net/above/ICollectibles.h"
#include "services/GameService.h"
#include "services/collectibles/NftRecords.h"

class HeroUniqueId;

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

    bool IsInitialized() const; // whether the collectibles have been loaded in this session
    NftType GetNftType(const std::string& id) const;
    std::vector<TomeNft> GetAllTomes() const; // in the order in which they came
    std::vector<TreasuryNft> GetAllTreasuries() const;
    std::string GetTome(const std::string& id) const;     // id of its row in SO_TomeData; empty if it is no book
    bool OwnsTomeOfType(const std::string& tomeId) const; // id of a row in SO_TomeData
    bool HasTomesToReveal() const;
    bool HasAPendingTransaction(MetadataType type) const; // on its way to or from the player

    Task<bool> LockNft(std::string id, bool locked); // whether it succeeded
    Task<bool> RevealNft(std::string id);
    void ForceNftRefresh();

    Task<> AwaitNfts() const override { return _fetching; }
    // Waits until the details have arrived, but ten seconds at most, and not at all while the service doesn't answer.
    Task<> AwaitUpdateNftDetails(std::vector<Text> ids) override;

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
