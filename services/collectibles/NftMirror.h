#pragma once
// What is known of the player's tokens during one session; its flows end with it. See NftService.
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
    // Asks once more for the details of these collectibles; ends when all have come but for refused ones.
    Task<> FetchDetails(std::vector<std::string> ids);
    // Asks which collectibles have come or gone, until that succeeds; once more if it is called meanwhile.
    void Refresh();

    void Apply(const OkDetailsResponse& got);
    // Compares with the whole list: withdraws what has gone, and answers what is new.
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
    std::set<std::string> _met; // came since the list was asked for, which may lack them
    std::vector<std::string> _heroesWithoutScore;
    std::set<std::string> _askedForScore; // in this minute
    bool _isUpdatingHeroData = false;
};

// The token by which the service knows the player; empty, and logged, without a login.
std::string TokenForNfts();
