#pragma once
// The game's mirror of what the player owns as collectibles: heroes, books, treasuries and gear. Heroes and gear go to
// their services by events (services/above/CollectibleEvents.h); books and treasuries are asked for here.
//
//     auto* nfts = ServicesManager::Get<login::NftService>();
//     if (co_await nfts->LockNft(hero->HeroUniqueId.ToText(), true)) ...
//     for (const TomeNft& book : nfts->GetAllTomes()) ...
//     if (co_await nfts->RevealNft(book.id)) ...          // the hero who was in it has come
//
// NftsUpdated tells that there are others.
#include "login/nft_comms/NftRecords.h"
#include "net/above/ICollectibles.h"
#include "services/GameService.h"

namespace login
{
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

    NftType GetNftType(const std::string& id) const;
    std::vector<TomeNft> GetAllTomes() const;
    std::vector<TreasuryNft> GetAllTreasuries() const;
    bool OwnsTomeOfType(const std::string& tomeId) const; // of its row

    Task<bool> LockNft(std::string id, bool locked); // whether it was done
    Task<bool> RevealNft(std::string id);
    void ForceNftRefresh();

    bool IsFetchingNfts() const override { return false; }
    Task<> AwaitUpdateNftDetails(std::vector<Text> ids) override;
};
} // namespace login
