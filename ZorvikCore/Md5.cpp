#include "ZorvikCore/Md5.h"
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <stdexcept>

// Loads OpenSSL's configuration on the main thread: if another thread did it first, it would never be freed.
static const int configured = OPENSSL_init_crypto(OPENSSL_INIT_LOAD_CONFIG, nullptr);

std::string Md5(std::string_view bytes)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned length = 0;
    if (!EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_md5(), nullptr))
        throw std::runtime_error("MD5 is not available");
    std::string text;
    for (unsigned i = 0; i < length; i++)
        for (const int half : {digest[i] >> 4, digest[i] & 15}) text += "0123456789ABCDEF"[half];
    return text;
}
