#pragma once
// The game's mirror of what the player owns as collectibles: heroes, books, treasuries and gear. Heroes and gear go to
// their services by events (services/collectibles/CollectibleEvents.h); books and treasuries are asked for here.
//
//     auto& nfts = The<NftService>();
//     if (co_await nfts.LockNft(hero->HeroUniqueId.ToText(), true)) ...
//     for (const TomeNft& book : nfts.GetAllTomes()) ...
//     if (co_await nfts.RevealNft(book.id)) ...          // the hero who was in it has come
//
// NftsUpdated tells of changes. The service keeps itself current, and forgets everything when the session ends.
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

    bool IsInitialized() const; // this session knows what the player has
    NftType GetNftType(const std::string& id) const;
    std::vector<TomeNft> GetAllTomes() const; // in the order in which they came
    std::vector<TreasuryNft> GetAllTreasuries() const;
    std::string GetTome(const std::string& id) const;     // its row in SO_TomeData; empty for anything but a book
    bool OwnsTomeOfType(const std::string& tomeId) const; // of its row
    bool HasTomesToReveal() const;
    bool HasAPendingTransaction(MetadataType type) const; // on its way to the player, or from him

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
