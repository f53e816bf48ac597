#include "services/remotedata/ADataParser.h"

#include "engine/Log.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/SaveSerializer.h"
#include "services/remotedata/RemoteDataValue.h"

namespace Orvo::RemoteData {

using Engine::Json;
using Engine::JsonSerializer;

void RemoteDataBundle::ApplyDebugOverrides() {
    if (auto tried = DataEntries.find("debug_overrides"); tried != DataEntries.end()) {
        Json values = Json::parse(tried->second);
        for (const auto& [key, value] : values.items()) DataEntries[key] = RemoteDataValue(value).StringValue();
    }
    constexpr std::string_view mark = "_TEST";
    for (const auto& [key, text] : std::map(DataEntries)) {
        if (key.ends_with(mark)) DataEntries[key.substr(0, key.size() - mark.size())] = text;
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
    std::vector<ADataParser*> parsers = GetParsers();
    for (ADataParser* parser : parsers) parser->ImportPreprocessPass(bundle, serializer);
    for (ADataParser* parser : parsers) parser->ImportPopulatePass(bundle, serializer);
}

void UniversalDataParser::ImportPopulatePass(RemoteDataBundle& bundle, const JsonSerializer& serializer) {
    for (const auto& [key, asset] : _definitions) {
        if (asset) Take(bundle, key, [&](const Json& value) { serializer.PopulateTree(value, *asset); });
    }
}

void UniversalTranslatorDataParser::ImportPreprocessPass(RemoteDataBundle& bundle, const JsonSerializer& serializer) {
    for (const DataEntryAsset& entry : _definitions) {
        if (!entry.CreateMissing) continue;
        Take(bundle, entry.Key, [&](const Json& value) { entry.Provider->CreateMissingDefinitions(value, serializer); });
    }
}

void UniversalTranslatorDataParser::ImportPopulatePass(RemoteDataBundle& bundle, const JsonSerializer& serializer) {
    for (const DataEntryAsset& entry : _definitions) {
        Take(bundle, entry.Key, [&](const Json& value) { entry.Provider->PopulateDefinitions(value, serializer); });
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
