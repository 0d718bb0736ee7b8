#include "login/NftService.h"

namespace login
{
NftService::NftService() = default;

NftType NftService::GetNftType(const std::string&) const
{
    return NftType::Unknown;
}

std::vector<TomeNft> NftService::GetAllTomes() const
{
    return {};
}

std::vector<TreasuryNft> NftService::GetAllTreasuries() const
{
    return {};
}

bool NftService::OwnsTomeOfType(const std::string&) const
{
    return false;
}

Task<bool> NftService::LockNft(std::string, bool)
{
    return DoneTask(false);
}

Task<bool> NftService::RevealNft(std::string)
{
    return DoneTask(false);
}

void NftService::ForceNftRefresh() {}

Task<> NftService::AwaitUpdateNftDetails(std::vector<Text>)
{
    return DoneTask();
}

static const MadeForPlayer<NftService> made;
} // namespace login
