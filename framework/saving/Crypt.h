#pragma once

#include <array>
#include <optional>
#include <span>
#include <string>
#include <string_view>

namespace Orvo::Saving {

// Encrypts save files with AES-128 in CBC mode and encodes them as Base64. Key and initialization vector are derived from the password, so
// equal texts have equal files.
class Crypt {
public:
    // Used with the password to calculate the key. It is part of the file format: if it is changed, existing saves can't be read.
    static constexpr unsigned char SaveSalt[16] = {0x4f, 0x72, 0x76, 0x6f, 0x9d, 0x21, 0xc7, 0x5a, 0x13, 0xe8, 0x66, 0xb0, 0x3c, 0xf1, 0x08, 0xa5};

    explicit Crypt(std::string_view password, std::span<const unsigned char> salt = SaveSalt, int iterations = 2);

    std::string Encrypt(std::string_view text) const;
    // Returns the decrypted text. Returns nullopt if the data isn't Base64 or can't be decrypted. A wrong password or damaged data can also result in
    // random text without an error, so the caller must check the text.
    std::optional<std::string> Decrypt(std::string_view encrypted) const;

private:
    std::array<unsigned char, 16> _key;
    std::array<unsigned char, 16> _vector;
};

std::string ToBase64(std::string_view data);
// Decodes a text. Returns nullopt if it isn't Base64.
std::optional<std::string> FromBase64(std::string_view text);

}  // namespace Orvo::Saving
