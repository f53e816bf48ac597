#pragma once

#include <string>
#include <string_view>

namespace Orvo::Purchasing {

// What a store may know of the player: a name by which it recognises him, and that tells nothing about him.
class StoreAccountTokens {
public:
    // 64 hexadecimal digits.
    static std::string GoogleObfuscatedAccountId(std::string_view playerId);
    // A GUID.
    static std::string AppleAppAccountToken(std::string_view playerId);
};

}  // namespace Orvo::Purchasing
