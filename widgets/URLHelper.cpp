#include "widgets/URLHelper.h"

std::string URLHelper::GetBase(URLType, bool)
{
    return {};
}

bool URLHelper::Has(URLType)
{
    return false;
}

void URLHelper::OpenWithOTP(URLType, std::string, std::string) {}

void URLHelper::ShowMarketplaceURLConfirmDialog(URLType) {}
