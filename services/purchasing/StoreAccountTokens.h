#pragma once

#include <string>
#include <string_view>

namespace Orvo::Purchasing {

// Creates IDs by which a store can recognize the player. They don't reveal the player's identity.
class StoreAccountTokens {
public:
    // Returns 64 hexadecimal digits.
    static std::string GoogleObfuscatedAccountId(std::string_view playerId);
    // Returns a GUID.
    static std::string AppleAppAccountToken(std::string_view playerId);
};

}  // namespace Orvo::Purchasing
