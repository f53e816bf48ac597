/*
 * Derives a key and an initialization vector from a password and uses them to turn text into
 * encrypted Base64 and back. Encrypt runs the cipher and then encodes; Decrypt decodes and then
 * runs the same cipher function in the other direction. A failed encryption throws, while a failed
 * decryption returns nullopt.
 */
#include "framework/saving/Crypt.h"

#include <openssl/evp.h>

#include "framework/core/text/Debug.h"

namespace Orvo::Saving {

namespace {

using Context = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::optional<std::string> Run(std::string_view input, const unsigned char* key, const unsigned char* vector, bool encrypt) {
    Context context(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    // Padding adds 1 to 16 bytes when encrypting, so 16 bytes of input need 32 bytes of output.
    // The extra block leaves room for that.
    std::string output(input.size() + EVP_MAX_BLOCK_LENGTH, '\0');
    int written = 0;
    int last = 0;
    // The final call writes its block behind the bytes of the update. When decrypting, it also
    // checks the padding, which is where a wrong key usually shows.
    if (!EVP_CipherInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, key, vector, encrypt) ||
        !EVP_CipherUpdate(context.get(), Bytes(output), &written, Bytes(input), static_cast<int>(input.size())) ||
        !EVP_CipherFinal_ex(context.get(), Bytes(output) + written, &last)) {
        return std::nullopt;
    }
    output.resize(static_cast<std::size_t>(written + last));
    return output;
}

}  // namespace

Crypt::Crypt(std::string_view password, std::span<const unsigned char> salt, int iterations) {
    std::array<unsigned char, 32> derived;
    PKCS5_PBKDF2_HMAC_SHA1(password.data(), static_cast<int>(password.size()), salt.data(), static_cast<int>(salt.size()), iterations,
                           static_cast<int>(derived.size()), derived.data());
    // The first 16 derived bytes become the key, the next 16 the vector. Password, salt,
    // iterations and this split all affect both, so a change to one of them makes existing files
    // unreadable.
    std::copy_n(derived.begin(), 16, _key.begin());
    std::copy_n(derived.begin() + 16, 16, _vector.begin());
}

std::string Crypt::Encrypt(std::string_view text) const {
    std::optional<std::string> encrypted = Run(text, _key.data(), _vector.data(), true);
    if (!encrypted) throw std::runtime_error("A save could not be encrypted");
    return ToBase64(*encrypted);
}

std::optional<std::string> Crypt::Decrypt(std::string_view encrypted) const {
    std::optional<std::string> data = FromBase64(encrypted);
    if (!data) return std::nullopt;
    // Empty input passes the Base64 step but fails here, because padded data has at least one
    // block.
    std::optional<std::string> text = Run(*data, _key.data(), _vector.data(), false);
    if (!text) {
        Debug::LogWarning("[Crypt] Decryption Exception: the password is wrong or the data is damaged");
    } else if (text->empty()) {
        Debug::LogWarning(fmt::format("[Crypt] Decryption problem - input with length '{}' decrypted to 0 bytes", encrypted.size()));
    }
    return text;
}

std::string ToBase64(std::string_view data) {
    // Base64 needs 4 characters for each started group of 3 bytes, and EVP_EncodeBlock also writes
    // a terminating zero. For 5 bytes this is (5 + 2) / 3 * 4 + 1 = 9, which the resize cuts to 8.
    std::string text((data.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(static_cast<std::size_t>(EVP_EncodeBlock(Bytes(text), Bytes(data), static_cast<int>(data.size()))));
    return text;
}

std::optional<std::string> FromBase64(std::string_view spaced) {
    std::string text(spaced);
    // Doesn't call isspace, because that would be slow for the millions of characters of a save.
    std::erase_if(text, [](char sign) { return sign == ' ' || (sign >= '\t' && sign <= '\r'); });
    if (text.empty()) return std::string();
    if (text.size() % 4 != 0) return std::nullopt;
    std::string data(text.size() / 4 * 3, '\0');
    if (EVP_DecodeBlock(Bytes(data), Bytes(text), static_cast<int>(text.size())) < 0) return std::nullopt;
    // EVP_DecodeBlock counts padding signs as zero bytes. For "QQ==" it writes 3 bytes, of which
    // only the first is data.
    data.resize(data.size() - (text.ends_with("==") ? 2 : text.ends_with('=') ? 1 : 0));
    return data;
}

}  // namespace Orvo::Saving
