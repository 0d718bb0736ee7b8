#pragma once
// Records of the collectible service: the player's collectibles and transactions. Members have the service's names.
#include "KeltoGameDataTypes/Enums.h"
#include "ZorvikCore/Reflect.h"

enum class MetadataType : std::int32_t
{
    NoData,
    Varno, // a hero
    Tome,  // a book
    Treasury,
    Equipment
};

struct VarnoNft // a hero
{
    RECORD(VarnoNft)
    std::string id;
    std::string family, element; // together the id of the hero's row in SO_HeroData
    std::string role;            // blank until the game server has processed the hero
    std::string rarity, personality;
    bool foil = false;
    std::vector<std::string> traits;
    std::vector<int> stats;
    std::vector<float> statsBonusParams;
    std::string upgradeTable;
    int rollVersion = 0;
    int level = 0, skill = 0, ascension = 0, evolution = 0;
    int heroScore = 0;         // 0 until the game server has processed the hero
    std::string transactionId; // set while the hero is in a transaction
    std::string setEdition, originalOwner;
    std::int64_t originalOwnerDate = 0;
    bool locked = false;
    std::vector<std::string> equipment;
};

struct TomeNft // a book
{
    RECORD(TomeNft)
    std::string id;
    std::string tomeId; // of its row in SO_TomeData
    std::string setEdition, transactionId;
};

struct TreasuryNft
{
    RECORD(TreasuryNft)
    std::string id;
    std::string treasuryId;
    std::string setEdition, transactionId;
};

struct StoredCurrency
{
    RECORD(StoredCurrency)
    std::string id;
    int quantity = 0;
};

struct EquipmentNft
{
    RECORD(EquipmentNft)
    std::string id;
    data::EquipmentSlot slot{};
    std::string equipmentType;
    int stars = 0;
    std::string rarity, primaryStat;
    std::vector<std::string> secondaryStats;
    int runeSlots = 0;
    std::vector<std::string> equippedRunes;
    int level = 0, ascension = 0, unlockedStats = 0;
    std::vector<int> upgradedStats;
    std::vector<StoredCurrency> storedCurrency;
    std::string transactionId, setEdition, originalOwner;
    std::int64_t originalOwnerDate = 0;
    bool locked = false;
};

// The platform's transactions with the player's collectibles.
enum class TransactionStatus : std::int32_t
{
    Pending = 1,
    Started,
    Failed,
    Succeeded
};

enum class TransactionType : std::int32_t
{
    AwardNft = 1,
    BurnNft,
    BurnAndProgressNfts
};

struct Transaction
{
    RECORD(Transaction)
    std::string id;
    TransactionStatus status{};
    TransactionType transactionType{};
    MetadataType metadataType{};
    std::int64_t creation = 0;

    bool IsPending() const { return status == TransactionStatus::Pending || status == TransactionStatus::Started; }
    bool HasEnded() const { return status == TransactionStatus::Failed || status == TransactionStatus::Succeeded; }
};

// --- Replies

struct OkDetailsResponse
{
    RECORD(OkDetailsResponse)
    std::vector<VarnoNft> varnos;
    std::vector<TomeNft> tomes;
    std::vector<EquipmentNft> equipment;
    std::vector<TreasuryNft> treasuries;
};

struct OkNftsResponse : OkDetailsResponse
{
    RECORD(OkNftsResponse)
    std::string nextCursor; // blank on the last page
    int total = 0;
};

struct OkNftIdsResponse
{
    RECORD(OkNftIdsResponse)
    std::optional<std::vector<std::string>> ids; // a reply without them says nothing about what the player owns
};

struct OkTransactionsResponse
{
    RECORD(OkTransactionsResponse)
    std::vector<Transaction> transactions;
};

struct NftCount
{
    RECORD(NftCount)
    std::string nftType;
    int count = 0;
};

struct OkNftCountResponse
{
    RECORD(OkNftCountResponse)
    std::vector<NftCount> typeCounts;
};

struct OkHasVarnosResponse
{
    RECORD(OkHasVarnosResponse)
    std::vector<std::string> familyElementNames;
};

struct OkHasTomeResponse
{
    RECORD(OkHasTomeResponse)
    bool hasTome = false;
};

// Replies to requests that only other programs send.
struct OkSaleLimitResponse
{
    RECORD(OkSaleLimitResponse)
    int pendingSales = 0, limit = 0;
};

struct OkGemsResponse
{
    RECORD(OkGemsResponse)
    int gems = 0;
};
