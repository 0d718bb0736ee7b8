#pragma once
// Which build of the client this is, as all servers are told.

namespace ClientBuild
{
constexpr const char* version = "3.0.2";
constexpr const char* number = "4355";
constexpr const char* environment = "308";
} // namespace ClientBuild
