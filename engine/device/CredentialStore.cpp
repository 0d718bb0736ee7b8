#include "engine/device/CredentialStore.h"
#include "ZorvikCore/Logger.h"
#include "engine/device/Application.h"
#include "engine/scene/Engine.h"
#include <memory>
#include <nlohmann/json.hpp>
#include <openssl/evp.h>
#include <openssl/rand.h>

using nlohmann::json;

namespace engine
{
namespace
{
// AES-256-GCM: a file that was changed on disk is rejected.
constexpr int keySize = 32, nonceSize = 12, tagSize = 16;

auto* Bytes(std::string& text)
{
    return reinterpret_cast<unsigned char*>(text.data());
}

std::string Random(int size)
{
    std::string bytes(static_cast<std::size_t>(size), '\0');
    if (RAND_bytes(Bytes(bytes), size) != 1) throw std::runtime_error("there is no randomness");
    return bytes;
}

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

Cipher MakeCipher(std::string& key, std::string& nonce, int encrypts)
{
    Cipher cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    if (!cipher || EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce), encrypts) != 1)
        throw std::runtime_error("there is no cipher");
    return cipher;
}

// Returns the nonce, the tag and the encrypted text, in one string.
std::string Encrypt(std::string key, std::string text)
{
    std::string nonce = Random(nonceSize), tag(tagSize, '\0'), hidden(text.size(), '\0');
    const Cipher cipher = MakeCipher(key, nonce, 1);
    int size = 0;
    if (EVP_CipherUpdate(cipher.get(), Bytes(hidden), &size, Bytes(text), static_cast<int>(text.size())) != 1 ||
        EVP_CipherFinal_ex(cipher.get(), Bytes(hidden) + size, &size) != 1 ||
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, tagSize, tag.data()) != 1)
        throw std::runtime_error("it can't be encrypted");
    return nonce + tag + hidden;
}

std::optional<std::string> Decrypt(std::string key, const std::string& from)
{
    if (key.size() != keySize || from.size() < nonceSize + tagSize) return {};
    std::string nonce = from.substr(0, nonceSize), tag = from.substr(nonceSize, tagSize);
    std::string hidden = from.substr(nonceSize + tagSize), text(hidden.size(), '\0');
    const Cipher cipher = MakeCipher(key, nonce, 0);
    int size = 0;
    if (EVP_CipherUpdate(cipher.get(), Bytes(text), &size, Bytes(hidden), static_cast<int>(hidden.size())) != 1 ||
        EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, tagSize, tag.data()) != 1 ||
        EVP_CipherFinal_ex(cipher.get(), Bytes(text) + size, &size) != 1)
        return {};
    return text;
}
} // namespace

CredentialStore::CredentialStore()
{
    FocusChanged::RegisterListener<&CredentialStore::OnFocusChanged>(this);
    const auto& folders = Engine::Current()->Part<Folders>();
    if (folders.writable.empty() || folders.keys.empty()) return;
    _file = folders.writable / "credentials";
    _keyFile = folders.keys / "credentials.key";
    const auto stored = ReadFile(_file);
    if (!stored) return;
    const auto text = Decrypt(ReadFile(_keyFile).value_or(""), *stored);
    const json secrets = json::parse(text.value_or(""), nullptr, false);
    if (!secrets.is_object())
    {
        Logger::Error("The stored credentials can't be read", Owner::Tag10, {{"path", _file}});
        return;
    }
    for (const auto& [key, secret] : secrets.items())
        if (secret.is_string()) _secrets[key] = secret.get<std::string>();
}

std::optional<std::string> CredentialStore::Get(const std::string& key) const
{
    const auto found = _secrets.find(key);
    return found == _secrets.end() ? std::nullopt : std::optional(found->second);
}

bool CredentialStore::Set(const std::string& key, const std::string& secret)
{
    _secrets[key] = secret;
    return Save();
}

bool CredentialStore::Delete(const std::string& key)
{
    return _secrets.erase(key) == 0 || Save();
}

bool CredentialStore::DeleteAll()
{
    _secrets.clear();
    return Save();
}

void CredentialStore::SaveRest()
{
    if (!_isWritten) Save();
}

bool CredentialStore::Save()
{
    _isWritten = false;
    if (_file.empty()) return false;
    auto key = ReadFile(_keyFile);
    if (!key || key->size() != keySize)
    {
        key = Random(keySize);
        if (!WriteFile(_keyFile, *key, Access::Private)) return false;
    }
    // Replaces invalid UTF-8: otherwise dump would throw, and nothing would be saved.
    const auto text = json(_secrets).dump(-1, ' ', false, json::error_handler_t::replace);
    return _isWritten = WriteFile(_file, Encrypt(*key, text), Access::Private);
}
} // namespace engine
