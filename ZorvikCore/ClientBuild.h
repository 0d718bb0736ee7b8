#pragma once
// The client's build, as reported to all servers.

namespace ClientBuild
{
constexpr const char* version = "3.0.2";
constexpr const char* number = "4355";
constexpr const char* environment = "308";
} // namespace ClientBuild
