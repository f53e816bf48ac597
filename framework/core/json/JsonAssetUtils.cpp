/*
 * Converts between data sheets and one JSON object that holds them by key. Reading takes two
 * passes over the same JSON: CreateMissingAssets first makes empty sheets for unknown keys and
 * hands them to onCreated, then PopulateAssets fills in the values of the sheets that its find
 * function returns. The caller has to make new sheets available to find in between, or their
 * values are skipped.
 */
#include "framework/core/json/JsonAssetUtils.h"

#include <nlohmann/json.hpp>

#include "framework/core/json/JsonUtils.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

using Engine::DataSheet;
using Engine::Json;

Json JsonAssetUtils::SerializeAsset(const Serializer& serializer, const DataSheet& asset, const Engine::Type& baseType) {
    // The serializer gets the base class as the expected one, so that it can tell whether a
    // "$type" is needed. Its text is parsed again to get a value that fits into a larger JSON
    // object.
    std::string text = serializer.Write(Engine::AnyValue::Of(asset), Engine::JsonLayout::Compact, &baseType.Class());
    return Engine::JsonDocument(text).Root();
}

Json JsonAssetUtils::SerializeAssets(const Serializer& serializer, std::span<DataSheet* const> assets, const Engine::Type& baseType,
                                     Engine::FunctionRef<std::optional<std::string>(const DataSheet&)> getKey) {
    Json items = Json::object();
    for (const DataSheet* asset : assets) {
        try {
            // The right side is evaluated before items[*key], so a sheet that throws leaves no
            // null member behind. If two sheets have the same key, the later one replaces the
            // earlier one.
            if (auto key = asset ? getKey(*asset) : std::nullopt) items[*key] = SerializeAsset(serializer, *asset, baseType);
        } catch (const std::exception& error) {
            Debug::LogException(error, asset);
        }
    }
    return items;
}

static const Engine::Type* TypeOf(const Json& item, const Engine::Type& baseType, const Engine::TypeNameBinder& binder) {
    auto name = item.find("$type");
    if (name == item.end()) return &baseType;
    // A "$type" that isn't a string is looked up by its JSON text, for example 5 as "5", because
    // get would throw and end the whole loop.
    const Engine::Type* type = JsonUtils::ResolveJsonTypeName(name->is_string() ? name->get<std::string>() : name->dump(), binder);
    if (!type || type->DerivesFrom(baseType)) return type;
    Debug::LogError(fmt::format("[JsonAssetUtils] {} doesn't derive from {}", type->FullName(), baseType.FullName()));
    return nullptr;
}

void JsonAssetUtils::CreateMissingAssets(const Serializer& serializer, const Json& items, const Engine::Type& baseType,
                                         Engine::FunctionRef<bool(const std::string&)> isKnown,
                                         Engine::FunctionRef<void(const std::string&, DataSheet&)> onCreated) {
    for (const auto& [key, item] : items.items()) {
        if (!item.is_object() || isKnown(key)) continue;
        const Engine::Type* type = TypeOf(item, baseType, serializer.Binder());
        // The sheet is still empty when onCreated gets it; no member of the item except "$type"
        // has been read.
        if (auto asset = type ? type->New<DataSheet>() : nullptr) onCreated(key, DataSheet::Adopt(std::move(asset), key));
    }
}

void JsonAssetUtils::PopulateAssets(const Serializer& serializer, const Json& items, Engine::FunctionRef<DataSheet*(const std::string&)> find) {
    for (const auto& [key, item] : items.items()) {
        DataSheet* asset = item.is_object() ? find(key) : nullptr;
        if (asset) serializer.PopulateTree(item, *asset);
    }
}

}  // namespace Orvo::Utils
