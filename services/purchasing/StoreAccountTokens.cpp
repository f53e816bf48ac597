#include "services/purchasing/StoreAccountTokens.h"

#include <openssl/evp.h>

namespace Orvo::Purchasing {

std::string StoreAccountTokens::GoogleObfuscatedAccountId(std::string_view playerId) {
    std::array<unsigned char, 32> digest{};
    if (!EVP_Digest(playerId.data(), playerId.size(), digest.data(), nullptr, EVP_sha256(), nullptr)) throw std::runtime_error("There is no SHA-256");
    std::string token;
    for (unsigned char byte : digest) token += fmt::format("{:02x}", byte);
    return token;
}

std::string StoreAccountTokens::AppleAppAccountToken(std::string_view playerId) {
    std::string digest = GoogleObfuscatedAccountId(playerId);
    auto byte = [&](int index) { return digest.substr(static_cast<std::size_t>(index) * 2, 2); };
    // Writes the bytes as a GUID. Its first three groups are numbers, so their bytes are written in reverse order.
    std::string token;
    for (int index : {3, 2, 1, 0, 5, 4, 7, 6, 8, 9, 10, 11, 12, 13, 14, 15}) {
        if (token.size() == 8 || token.size() == 13 || token.size() == 18 || token.size() == 23) token += '-';
        token += byte(index);
    }
    return token;
}

}  // namespace Orvo::Purchasing
