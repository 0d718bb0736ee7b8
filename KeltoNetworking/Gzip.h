#pragma once
// The compressed form in which the game server may send its replies.
#include <cstdint>
#include <optional>
#include <span>
#include <vector>

std::vector<std::uint8_t> Gzip(std::span<const std::uint8_t> bytes);

// Nothing for bytes that are not compressed, are damaged, or become longer than a message may be.
std::optional<std::vector<std::uint8_t>> Gunzip(std::span<const std::uint8_t> bytes);
