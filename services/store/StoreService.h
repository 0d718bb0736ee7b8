#pragma once
// The shop: what is on offer for this player, what they have bought, and which offers are marked with a dot.
//
//     auto& store = The<StoreService>();
//     if (store.GetOfferState(row) == StoreOfferState::Purchasable) ...
//     store.TryPurchase(row->Id, "shop").Forget();       // with its dialogs, and the rewards at the end
//
// Never await a purchase in a button's action. It ends when its last dialog has closed, but the buttons of dialogs do
// nothing while another button's action is running.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Change.h"
#include "ZorvikCore/DateTime.h"
#include "net/Records.h"
#include "net/above/IStoreBadges.h"
#include "services/GameService.h"
#include "services/Refresher.h"
#include <map>
#include <optional>
#include <set>

namespace data
{
struct StoreOfferDataT;
struct TimespanDataT;
} // namespace data

namespace gamemsg
{
enum class PurchaseResult : std::int16_t;
struct CampaignProgressT;
struct QuestT;
struct RewardT;
struct StoreOfferPurchaseInfoT;
struct StorePopUpInfoT;
struct TryPurchaseResponseT;
} // namespace gamemsg

// Fired when offers have come or gone, or when one is being bought.
struct StoreOffersWereUpdated : Event<StoreOffersWereUpdated>
{
};

struct UpdatedNotifiedStoreBadges : Event<UpdatedNotifiedStoreBadges>
{
};

enum class StoreOfferState : std::int32_t
{
    Inactive,
    Purchasable,
    PurchasePending,
    OutOfTimespan,
    SoldOut,
    SoldOutButResettable,
    ComingSoon, // no offer has this state or the next yet
    Locked
};

class StoreService : public GameService, public net::IStoreBadges
{
  public:
    using PurchaseInfo = std::shared_ptr<const gamemsg::StoreOfferPurchaseInfoT>;

    StoreService();
    ~StoreService() override;

    Task<TaskResult> StartupTaskCacheOffers(Ref<net::ServerCommunicator> server);
    Task<TaskResult> StartupTaskInit(Ref<net::ServerCommunicator> server);

    StoreOfferState GetOfferState(const data::StoreOfferDataT* offer) const;
    const std::map<std::string, PurchaseInfo>& GetActiveShopOfferIds() const { return _activeShopOffers; }
    PurchaseInfo GetPurchaseInfo(const std::string& offerId) const;  // of an active offer
    bool HasPurchasedStoreOfferId(const std::string& offerId) const; // ever, even if no longer active
    // Returns false for an offer that isn't active. The timespan is null if the offer has none.
    bool TryGetTimespanForActiveOffer(const std::string& offerId, bool& hasTimespan,
                                      std::shared_ptr<const data::TimespanDataT>& timespan) const;
    bool ContextualAisleExistsForCurrency(const std::string& currencyId) const; // whether an active offer sells it

    const std::set<std::string>& GetBadgedAisles() const { return _badgedAisles; }
    const std::set<std::string>& GetBadgedOffers() const { return _badgedOffers; }
    std::set<std::string> GetSeenShopAisles() const; // those seen today
    bool HasAisleBeenSeenToday(const std::string& aisleId) const;
    void SetAisleAsSeenToday(const std::string& aisleId);
    bool HaveAnyBadgedAislesNotBeenSeenToday() const;
    void UpdateNotifiedStoreBadges(const std::vector<Text>& offerIds, const Text& nextNotifyTime) override;

    // Buys an offer, with all dialogs. Returns nullopt if no request was sent: the offer is unknown, already being
    // bought, or sold on the marketplace, which opens. `popup` is the screen from which it is bought.
    Task<std::optional<gamemsg::PurchaseResult>> TryPurchase(std::string offerId, std::string popup);
    // Buys without any dialog.
    Task<std::shared_ptr<const gamemsg::TryPurchaseResponseT>> TryPurchaseSilently(std::string offerId,
                                                                                   std::string popup);

    // Shows an offer if one is due. Ends when the offer has closed; returns whether one was shown.
    Task<bool> CheckPopups(data::StorePopupFlags place);

    // If called during a refresh, it runs once more if necessary.
    Task<> RefreshActiveOfferIds(bool updateAll = false);

  private:
    using Offers = std::vector<std::shared_ptr<gamemsg::StoreOfferPurchaseInfoT>>;
    using PopUps = std::vector<std::shared_ptr<gamemsg::StorePopUpInfoT>>;

    void OnCampaignProgressUpdated(net::Records<gamemsg::CampaignProgressT>&);
    void OnQuestsUpdated(net::Records<gamemsg::QuestT>&);
    void OnApplicationFocus(bool hasFocus);
    void OnDailyReset();
    void OnSessionExpired();
    void OnNewSession(net::ServerCommunicator& server);

    void SetOffers(const Offers& offers, const std::vector<Text>& timespanIds, const std::vector<Text>& purchased);
    void SetPopUps(const PopUps& popUps);
    Task<> Refresh();
    Task<> RefreshAll();
    Task<> RefreshTimespans();
    Task<> KeepUpToDate();
    void CacheAllOfferTimespanTimes();
    bool HasAnythingChanged(DateTime since, DateTime now) const;
    void RefreshBadgedAislesOffers();
    const data::StoreOfferDataT* ChoosePopup(data::StorePopupFlags place) const;
    Task<> RememberPopup(std::string offerId);
    Task<> ShowRewards(std::vector<std::shared_ptr<gamemsg::RewardT>> rewards);
    static bool IsNft(const data::StoreOfferDataT& offer); // sold on the marketplace's web page
    static void SetSeenShopAisles(const std::set<std::string>& aisles);

    bool _serverInit = false;
    std::map<std::string, PurchaseInfo> _activeShopOffers;
    std::map<std::string, std::string> _activeShopOfferTimespans;
    std::set<std::string> _pendingOfferIds;
    bool _isOffering = false;
    std::set<std::string> _lifetimePurchasedOfferIds; // in lower case, as conditions name them
    std::map<std::string, std::shared_ptr<const gamemsg::StorePopUpInfoT>> _popUpHistory;
    std::map<std::string, DateTime> _nextTimespanChanges; // for all offers in game data
    std::set<std::string> _badgedAisles, _badgedOffers;

    Refresher _refresh;
    bool _shouldRefreshAll = false;
    bool _hasCampaignProgress = false;
    bool _showingRewardDialog = false;
    Change _rewardsShown;
    static inline DateTime _lastPopupTimeShown; // by the device's clock, in this run of the program
};
