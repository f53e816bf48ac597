/*
 * Supplies the steps that don't depend on a type for the templates in the header: compression,
 * hashing and the conversion between JSON text and CBOR. The templates serialize a value and pass
 * its JSON through these functions; reading runs the steps backwards.
 */
#include "framework/saving/BinaryFormatterUtils.h"

#include <openssl/evp.h>

#include <nlohmann/json.hpp>

#include "framework/core/files/CompressionExtensions.h"

namespace Orvo::Saving {

namespace CompressionExtensions = Core::CompressionExtensions;

BinaryFormatterUtils::Hash BinaryFormatterUtils::GetMD5Hash(std::span<const std::uint8_t> payload) {
    Hash hash{};
    EVP_Digest(payload.data(), payload.size(), hash.data(), nullptr, EVP_md5(), nullptr);
    return hash;
}

BinaryFormatterUtils::Bytes BinaryFormatterUtils::Compress(std::string_view data) { return CompressionExtensions::CompressToByteArray(data); }

std::optional<std::string> BinaryFormatterUtils::Decompress(std::span<const std::uint8_t> packed) {
    try {
        return CompressionExtensions::DecompressFromByteArray(packed);
    } catch (const std::exception&) {
        // Turns the exception for unreadable data into nullopt, which the TryUnpack templates pass
        // on to their caller.
        return std::nullopt;
    }
}

BinaryFormatterUtils::Bytes BinaryFormatterUtils::ToBinary(const std::string& type, std::string_view json) {
    return Engine::Json::to_cbor({type, Engine::JsonDocument(json).Root()});
}

std::optional<std::string> BinaryFormatterUtils::FromBinary(const std::string& type, std::span<const std::uint8_t> payload) {
    // The last argument turns off exceptions: damaged CBOR gives a discarded value, which isn't an
    // array and so fails the next check.
    Engine::Json content = Engine::Json::from_cbor(payload.begin(), payload.end(), true, false);
    if (!content.is_array() || content.size() != 2 || content[0] != type) return std::nullopt;
    return content[1].dump();
}

}  // namespace Orvo::Saving
