#pragma once

#include <span>

#include "engine/objects/Names.h"
#include "framework/saving/JsonDocDataStorageUtils.h"

namespace Orvo::Saving {

// Converts single values to compact binary data. The functions for reading return nullopt if the data contains something else.
class BinaryFormatterUtils {
public:
    using Bytes = std::vector<std::uint8_t>;
    using Hash = std::array<std::uint8_t, 16>;

    // PackWithJson converts a value to compressed JSON, and TryUnpackWithJson reads it. Another version of the game can also read it if the type has
    // the same members.
    template <class T>
    static Bytes PackWithJson(const T& value) {
        return Compress(JsonDocDataStorageUtils::Serialize(value));
    }
    template <class T>
    static std::optional<T> TryUnpackWithJson(std::span<const std::uint8_t> packed) {
        std::optional<std::string> json = Decompress(packed);
        return json ? JsonDocDataStorageUtils::TryDeserialize<T>(*json) : std::nullopt;
    }

    // GetPayload converts a value to a binary format that contains the name of its type. TryExtractPayload reads it, and returns nullopt for another
    // type.
    template <class T>
    static Bytes GetPayload(const T& value) {
        return ToBinary(Engine::ReadableName(typeid(T)), JsonDocDataStorageUtils::Serialize(value));
    }
    template <class T>
    static std::optional<T> TryExtractPayload(std::span<const std::uint8_t> payload) {
        std::optional<std::string> json = FromBinary(Engine::ReadableName(typeid(T)), payload);
        return json ? JsonDocDataStorageUtils::TryDeserialize<T>(*json) : std::nullopt;
    }
    template <class T>
    static Bytes PackWithBinary(const T& value) {
        Bytes payload = GetPayload(value);
        return Compress({reinterpret_cast<const char*>(payload.data()), payload.size()});
    }
    template <class T>
    static std::optional<T> TryUnpackWithBinary(std::span<const std::uint8_t> packed) {
        std::optional<std::string> payload = Decompress(packed);
        if (!payload) return std::nullopt;
        return TryExtractPayload<T>({reinterpret_cast<const std::uint8_t*>(payload->data()), payload->size()});
    }

    static Hash GetMD5Hash(std::span<const std::uint8_t> payload);

private:
    static Bytes Compress(std::string_view data);
    static std::optional<std::string> Decompress(std::span<const std::uint8_t> packed);
    static Bytes ToBinary(const std::string& type, std::string_view json);
    static std::optional<std::string> FromBinary(const std::string& type, std::span<const std::uint8_t> payload);
};

}  // namespace Orvo::Saving
