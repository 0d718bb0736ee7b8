#pragma once
// Hashes of names. States and flags of animators, and values of materials, are addressed by name or hash.
//
//     constexpr NameHash death("death");
//     if (animator->HasState(death)) animator->Play(death);            // or Play("death")
#include <cstdint>
#include <string>
#include <string_view>

namespace engine
{
class NameHash
{
  public:
    constexpr NameHash() = default; // no name
    constexpr NameHash(std::int32_t hash) : _hash(hash) {}
    constexpr NameHash(const char* name) : NameHash(std::string_view(name)) {}
    NameHash(const std::string& name) : NameHash(std::string_view(name)) {}
    constexpr NameHash(std::string_view name)
    {
        std::uint32_t hash = 2166136261u;
        for (const char letter : name) hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
        _hash = name.empty() ? 0 : static_cast<std::int32_t>(hash);
    }

    constexpr operator std::int32_t() const { return _hash; }

    // Returns the hash of a numbered part, such as a column of a matrix.
    constexpr NameHash Part(std::uint32_t number) const
    {
        return static_cast<std::int32_t>(static_cast<std::uint32_t>(_hash) + number);
    }

    std::string ToText() const { return std::to_string(_hash); }
    static bool FromText(const std::string& text, NameHash& name)
    {
        name = text;
        return true;
    }

  private:
    std::int32_t _hash = 0;
};
} // namespace engine
