#include "services/remotedata/ADataParser.h"

#include "engine/Log.h"
#include "engine/types/DidYouMean.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/SaveSerializer.h"
#include "services/remotedata/RemoteDataValue.h"

namespace Orvo::RemoteData {

using Engine::Json;
using Engine::JsonSerializer;

static constexpr std::string_view TestMark = "_TEST";

void RemoteDataBundle::ApplyDebugOverrides() {
    if (auto tried = DataEntries.find("debug_overrides"); tried != DataEntries.end()) {
        Json values = Json::parse(tried->second);
        for (const auto& [key, value] : values.items()) DataEntries[key] = RemoteDataValue(value).StringValue();
    }
    for (const auto& [key, text] : std::map(DataEntries)) {
        if (key.ends_with(TestMark)) DataEntries[key.substr(0, key.size() - TestMark.size())] = text;
    }
}

void ADataParser::Take(RemoteDataBundle& bundle, const std::string& key, Engine::FunctionRef<void(const Json&)> use) {
    auto entry = bundle.DataEntries.find(key);
    if (entry == bundle.DataEntries.end()) return;
    bundle.ConsumedKeys.insert(key);
    Engine::Guarded(fmt::format("[RemoteData] '{}'", key), [&] {
        Engine::JsonDocument value(entry->second);
        if (!value.Error().empty()) throw Engine::JsonError(value.Error());
        use(value.Root());
    });
}

std::vector<ADataParser*> DataParserDefinitionsProvider::GetParsers() const {
    std::vector<ADataParser*> parsers;
    for (const auto& parser : GetDefinitions()) {
        if (parser) parsers.push_back(parser.Get());
    }
    std::ranges::stable_sort(parsers, {}, &ADataParser::Priority);
    return parsers;
}

std::vector<std::string> DataParserDefinitionsProvider::GetAllKeys() const {
    std::vector<std::string> keys;
    for (ADataParser* parser : GetParsers()) std::ranges::copy(parser->GetAllSupportedKeys(), std::back_inserter(keys));
    return keys;
}

// Keys that no parser knows are allowed, because code can read them. So only keys that are similar to a known one are reported.
void DataParserDefinitionsProvider::ReportMisspeltKeys(const RemoteDataBundle& bundle) const {
    std::vector<std::string> known = GetAllKeys();
    for (const auto& [key, text] : bundle.DataEntries) {
        if (key.ends_with(TestMark) || std::ranges::find(known, key) != known.end()) continue;
        std::string hint = Engine::DidYouMean(key, known);
        if (!hint.empty()) Debug::LogWarning(fmt::format("[RemoteData] No parser knows the key '{}'.{}", key, hint));
    }
}

// Lists in the remote data replace existing lists instead of being appended. Members that can't be read keep their value.
static JsonSerializer CreateTempJsonSerializer() {
    JsonSerializer serializer(Saving::SaveSerializer::CreateSettings());
    serializer.settings.replaceLists = true;
    serializer.settings.refuseNullEntries = true;
    return Saving::SaveSerializer::Tolerant(
        serializer, [](const Engine::JsonProblem& problem) { Debug::LogError(fmt::format("[RemoteData] {}", problem.error.what())); });
}

void DataParserDefinitionsProvider::ImportDataBundle(RemoteDataBundle bundle) const {
    if (bundle.DataEntries.empty()) return;
    JsonSerializer serializer = CreateTempJsonSerializer();
    ReportMisspeltKeys(bundle);
    std::vector<ADataParser*> parsers = GetParsers();
    for (ADataParser* parser : parsers) parser->ImportPreprocessPass(bundle, serializer);
    for (ADataParser* parser : parsers) parser->ImportPopulatePass(bundle, serializer);
}

std::vector<std::string> UniversalDataParser::GetAllSupportedKeys() const {
    std::vector<std::string> keys;
    for (const auto& [key, sheet] : _definitions) keys.push_back(key);
    return keys;
}

void UniversalDataParser::ImportPopulatePass(RemoteDataBundle& bundle, const JsonSerializer& serializer) {
    for (const auto& [key, asset] : _definitions) {
        if (asset) Take(bundle, key, [&](const Json& value) { serializer.PopulateTree(value, *asset); });
    }
}

std::vector<std::string> UniversalTranslatorDataParser::GetAllSupportedKeys() const {
    std::vector<std::string> keys;
    for (const DataEntryAsset& entry : _definitions) keys.push_back(entry.Key);
    return keys;
}

void UniversalTranslatorDataParser::ImportPreprocessPass(RemoteDataBundle& bundle, const JsonSerializer& serializer) {
    for (const DataEntryAsset& entry : _definitions) {
        if (!entry.CreateMissing) continue;
        Take(bundle, entry.Key, [&](const Json& value) { entry.Provider->CreateMissingDefinitions(value, serializer); });
    }
}

void UniversalTranslatorDataParser::ImportPopulatePass(RemoteDataBundle& bundle, const JsonSerializer& serializer) {
    for (const DataEntryAsset& entry : _definitions) {
        Take(bundle, entry.Key, [&](const Json& value) {
            for (const auto& [id, definition] : value.items()) {
                if (!entry.Provider->ContainsDefinition(id))
                    Debug::LogWarning(fmt::format("[RemoteData] '{}' has no definition '{}'", entry.Key, id));
            }
            entry.Provider->PopulateDefinitions(value, serializer);
        });
    }
}

void UniversalDataParser::Describe(Engine::TypeBuilder<UniversalDataParser>& type) {
    type.Base<ADataParser>();
    type.Field<&UniversalDataParser::_definitions>();
}
void UniversalTranslatorDataParser::DataEntryAsset::Describe(Engine::TypeBuilder<DataEntryAsset>& type) {
    type.Field<&DataEntryAsset::Provider>().Needed();
    type.Fields<&DataEntryAsset::Key, &DataEntryAsset::CreateMissing>();
}
void UniversalTranslatorDataParser::Describe(Engine::TypeBuilder<UniversalTranslatorDataParser>& type) {
    type.Base<ADataParser>();
    type.Field<&UniversalTranslatorDataParser::_definitions>();
}
static const Engine::Described<DataParserDefinitionsProvider> described;

}  // namespace Orvo::RemoteData
