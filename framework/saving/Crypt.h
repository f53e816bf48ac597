#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Orvo::Saving {

// The cipher of save files: AES-128 in CBC mode, with key and vector derived from a password, written as Base64. Equal
// texts give equal files.
class Crypt {
public:
    Crypt(std::string_view password, std::span<const unsigned char> salt, int iterations = 2);

    std::string Encrypt(std::string_view text) const;
    // None, with a word in the log, for a wrong password or damaged data.
    std::optional<std::string> Decrypt(std::string_view encrypted) const;

private:
    std::array<unsigned char, 16> _key;
    std::array<unsigned char, 16> _vector;
};

std::string ToBase64(std::string_view data);
// None for what isn't Base64.
std::optional<std::string> FromBase64(std::string_view text);

}  // namespace Orvo::Saving
