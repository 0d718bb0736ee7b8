#pragma once
// What the collectible service says of the player's tokens. Members have the names that they have there.
#include "ZorvikCore/Reflect.h"

namespace login
{
struct TomeNft // a book
{
    RECORD(TomeNft)
    std::string id;
    std::string tomeId; // of its row in SO_TomeData
    std::string setEdition;
    std::string transactionId; // while it is on its way somewhere
};

struct TreasuryNft
{
    RECORD(TreasuryNft)
    std::string id;
    std::string treasuryId;
    std::string setEdition;
    std::string transactionId;
};
} // namespace login
