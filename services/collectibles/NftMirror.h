#pragma once
// Keeps what is known of the player's collectibles during one session, and dies with that session. See NftService.
#include "ZorvikCore/OrderedDictionary.h"
#include "ZorvikCore/Places.h"
#include "services/collectibles/NftServiceComms.h"
#include <set>

class NftMirror : public Object
{
  public:
    NftMirror();

    bool HasFetched() const { return _hasFetched; }
    bool IsAway() const { return _isAway; } // the service didn't answer when it was last asked for details

    Task<bool> FetchAll();
    Task<> FetchAllUntilItSucceeds();
    // Fetches the details of these collectibles, even if known; ends when all have arrived, except refused ones.
    Task<> FetchDetails(std::vector<std::string> ids);
    // Asks which collectibles were added or removed, until that succeeds. If called meanwhile, asks once more.
    void Refresh();

    void Apply(const OkDetailsResponse& got);
    // Compares with the complete list: removes what is gone, and returns what is new.
    std::vector<std::string> Compare(const std::vector<std::string>& ids);

    std::set<std::string> ids; // of all kinds
    std::set<std::string> heroIds, equipmentIds;
    OrderedDictionary<std::string, TomeNft> tomes;
    OrderedDictionary<std::string, TreasuryNft> treasuries;

  private:
    void Keep(const std::string& id);
    void Process(const VarnoNft& hero);
    void Process(const TomeNft& book);
    void Process(const EquipmentNft& piece);
    void Process(const TreasuryNft& treasury);

    Task<> AskForDetails();
    Task<> RefreshIds();
    Task<> RefreshEachMinute();
    Task<> UpdateHeroData();

    const NftServiceComms::Config _config;
    bool _hasFetched = false, _isAway = false;
    PlaceSet<std::string> _wanted; // collectibles whose details are to be asked for
    std::optional<Task<>> _asking;
    bool _isRefreshDue = false, _isRefreshing = false;
    std::set<std::string> _met; // arrived since the list was requested, which may lack them
    std::vector<std::string> _heroesWithoutScore;
    std::set<std::string> _askedForScore; // in this minute
    bool _isUpdatingHeroData = false;
};

// Returns the player's access token for the collectible service. Without a login, logs that and returns an empty text.
std::string TokenForNfts();
