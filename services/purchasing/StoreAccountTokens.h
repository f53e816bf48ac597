#pragma once

#include <string>
#include <string_view>

namespace Orvo::Purchasing {

// Creates IDs by which a store can recognize the player. They don't reveal the player's identity.
namespace StoreAccountTokens {

// Returns an ID of 64 hexadecimal digits, which is calculated from the player's ID.
std::string GoogleObfuscatedAccountId(std::string_view playerId);
// Returns an ID in the form of a GUID, which is calculated from the player's ID.
std::string AppleAppAccountToken(std::string_view playerId);

}  // namespace StoreAccountTokens

}  // namespace Orvo::Purchasing
