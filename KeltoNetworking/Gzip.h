#pragma once
// Packs and unpacks the gzip format, in which the game server may compress its replies.
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

std::vector<std::uint8_t> Gzip(std::span<const std::uint8_t> bytes);

// Returns nullopt for bytes that are not compressed, are damaged, or unpack to more than a message may hold.
std::optional<std::vector<std::uint8_t>> Gunzip(std::span<const std::uint8_t> bytes);
