#include "services/remotedata/ADataParser.h"

#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/DataReader.h"
#include "engine/content/KnownNames.h"
#include "engine/types/DidYouMean.h"
#include "framework/core/definitions/SavedDefinition.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/UnknownRewards.h"
#include "framework/saving/SaveSerializer.h"
#include "services/remotedata/RemoteDataValue.h"

namespace Orvo::RemoteData {

using Engine::Json;
using Engine::JsonSerializer;

static constexpr std::string_view TestMark = "_TEST", TestValues = "debug_overrides";

void RemoteDataBundle::ApplyDebugOverrides() {
    if (auto testValues = DataEntries.find(std::string(TestValues)); testValues != DataEntries.end()) {
        Json values = Json::parse(testValues->second);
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
    Engine::Guarded(fmt::format("Reading the remote value '{}'", key), [&] {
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

void DataParserDefinitionsProvider::ReportUnreadKeys(const RemoteDataBundle& bundle) const {
    std::vector<std::string> validKeys = GetAllKeys();
    std::ranges::move(Engine::KnownNames::Of("remote value", {}), std::back_inserter(validKeys));  // those that only code reads
    for (const auto& [key, text] : bundle.DataEntries) {
        if (key.ends_with(TestMark) || key == TestValues || std::ranges::find(validKeys, key) != validKeys.end()) continue;
        Debug::LogWarning(fmt::format("[RemoteData] Nothing reads the key '{}'.{}", key, Engine::DidYouMean(key, validKeys)));
    }
}

// Reads references to assets that saves can't refer to, such as variables. Remote data name them by their files, like designers' data.
class AssetConverter : public Engine::JsonConverter {
public:
    bool CanConvert(const Engine::ValueKind& kind, const Engine::ClassInfo&) const override {
        return dynamic_cast<const Engine::ReferenceKind*>(&kind);
    }
    void Write(Engine::JsonWriter& writer, const Engine::ValueKind& kind, const void* value) override { kind.Write(writer, value); }
    void Read(const Engine::JsonReader& reader, const Engine::ValueKind& kind, void* value) override {
        if (!reader.Value().is_string()) return kind.Read(reader, value);
        const std::string id = reader.Text();
        if (!Engine::Assets::Exists(id)) reader.Fail(fmt::format("There is no asset '{}'.{}", id, Engine::DidYouMeanAsset(id)));
        bool isSet = static_cast<const Engine::ReferenceKind&>(kind).TrySetAsset(value, &Engine::Assets::Get(id));
        if (!isSet) reader.Fail(fmt::format("'{}' is no {}.", id, Engine::Type::NameOf(kind.Class().Info())));
    }
};

// Returns a hint if an existing definition has a similar ID.
static std::string DidYouMeanDefinition(const std::string& id, const Data::ADefinitionsProvider& provider) {
    std::vector<std::string> validIDs;
    for (Engine::DataSheet* definition : provider.GetAllDefinitions()) {
        if (auto* unique = Engine::As<Data::IUniqueDefinition>(definition)) validIDs.push_back(unique->UniqueID());
    }
    return Engine::DidYouMean(id, validIDs);
}

// Reads references to saved definitions, which remote data name by their IDs, and reports unknown IDs. An entry of a list is then skipped, and a
// member of the data sheet itself keeps its value. In a price, the currency becomes null, because the new amount isn't meant for the previous currency.
// Other parts of the data sheet refer to a placeholder, as in saves.
class DefinitionConverter : public Engine::JsonConverter {
public:
    explicit DefinitionConverter(std::shared_ptr<JsonConverter> converter) : _converter(std::move(converter)) {}

    bool CanConvert(const Engine::ValueKind& kind, const Engine::ClassInfo& type) const override { return _converter->CanConvert(kind, type); }
    bool CanRead() override { return _converter->CanRead(); }
    bool CanWrite() override { return _converter->CanWrite(); }
    void Write(Engine::JsonWriter& writer, const Engine::ValueKind& kind, const void* value) override { _converter->Write(writer, kind, value); }
    void Read(const Engine::JsonReader& reader, const Engine::ValueKind& kind, void* value) override {
        auto* reference = dynamic_cast<const Engine::ReferenceKind*>(&kind);
        if (!reference) return _converter->Read(reader, kind, value);
        Engine::Tracked* previous = reference->Get(value);
        _converter->Read(reader, kind, value);
        auto* definition = Engine::As<Saving::ISavedDefinition>(reference->Get(value));
        if (!definition || definition->IsValid()) return;

        const std::string id = reader.Text(), path = reader.Path();
        auto report = [&] {
            reader.Fail(fmt::format("There is no {} '{}'.{}", Engine::Type::NameOf(kind.Class().Info()), id, FindSimilar(id, kind)));
        };
        bool isPart = path.find('.') != std::string::npos && !path.ends_with(']') && !reader.IsKey();
        if (!isPart) {
            reference->TrySet(value, previous);
            report();
        }
        if (kind.Class().Is<Currencies::ABaseCurrencyDefinition>()) reference->Clear(value);
        reader.Guard(report);
    }

private:
    static std::string FindSimilar(const std::string& id, const Engine::ValueKind& kind) {
        for (const auto* provider : Data::GlobalData::GetAll<Data::ADefinitionsProvider>()) {
            if (provider->GetDefinitionType() == kind.Class().Info()) return DidYouMeanDefinition(id, *provider);
        }
        return "";
    }

    std::shared_ptr<JsonConverter> _converter;
};

// The number of problems that were reported since the program started.
static int problemCount = 0;

// Reads rewards and presets. A reward with a problem, such as an unknown or misspelt name, becomes an unknown one. Otherwise, it could grant nothing, or
// combine parts of the previous reward with those that were read, and the later rewards of a list would move up.
template <class T, class TUnknown>
class RewardConverter : public Engine::ValueConverter<std::shared_ptr<T>> {
    using Pointer = std::shared_ptr<T>;
    void Write(Engine::JsonWriter& writer, const Pointer& reward) override { Engine::KindOf<Pointer>().Write(writer, &reward); }
    void Read(const Engine::JsonReader& reader, Pointer& reward) override {
        const int previousCount = problemCount;
        reader.Guard([&] { Engine::KindOf<Pointer>().Read(reader, &reward); });
        if (problemCount != previousCount) reward = Saving::MakeUnknown<TUnknown>(reader);
    }
};

// Lists in the remote data replace existing lists instead of being appended. Members that can't be read keep their value.
static JsonSerializer CreateTempJsonSerializer() {
    JsonSerializer serializer(Saving::SaveSerializer::CreateSettings());
    serializer.settings.replaceLists = true;
    serializer.settings.refuseNullEntries = true;
    serializer.settings.failOnUnknownMembers = true;
    for (auto& converter : serializer.settings.converters) converter = std::make_shared<DefinitionConverter>(converter);
    serializer.settings.AddConverter(std::make_shared<RewardConverter<Rewards::ARewardPreset, Rewards::UnknownRewardPreset>>(), true);
    serializer.settings.AddConverter(std::make_shared<RewardConverter<Rewards::IRewardInstance, Rewards::UnknownReward>>(), true);
    serializer.settings.AddConverter(std::make_shared<AssetConverter>());
    return serializer;
}

// Returns a copy of the serializer that logs each member that can't be read, and each one that nothing reads. place is the key of the data.
static JsonSerializer Reporting(const JsonSerializer& serializer, const std::string& place) {
    JsonSerializer reporting = serializer;
    reporting.settings.onError = [place](const Engine::JsonProblem& problem) {
        const std::string message = fmt::format("[RemoteData] {}: {}", place, problem.error.what());
        bool isUnknown = dynamic_cast<const Engine::UnknownMemberError*>(&problem.error);
        isUnknown ? Debug::LogWarning(message) : Debug::LogError(message);
        ++problemCount;
        return true;
    };
    return reporting;
}

void DataParserDefinitionsProvider::ImportDataBundle(RemoteDataBundle bundle) const {
    if (bundle.DataEntries.empty()) return;
    JsonSerializer serializer = CreateTempJsonSerializer();
    ReportUnreadKeys(bundle);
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
        if (asset) Take(bundle, key, [&](const Json& value) { Reporting(serializer, key).PopulateTree(value, *asset); });
    }
}

std::vector<std::string> UniversalTranslatorDataParser::GetAllSupportedKeys() const {
    std::vector<std::string> keys;
    for (const DataEntryAsset& entry : _definitions) keys.push_back(entry.Key);
    return keys;
}

// Creates the definitions that don't exist yet. If the ID resembles that of an existing definition, it is probably misspelt, unless the data contain a
// "$type".
static void CreateMissing(const Json& value, Data::ADefinitionsProvider& provider, const JsonSerializer& serializer) {
    Json added = Json::object();
    for (const auto& [id, definition] : value.items()) {
        if (definition.contains("$type") || DidYouMeanDefinition(id, provider).empty()) added[id] = definition;
    }
    provider.CreateMissingDefinitions(added, serializer);
}

void UniversalTranslatorDataParser::ImportPreprocessPass(RemoteDataBundle& bundle, const JsonSerializer& serializer) {
    for (const DataEntryAsset& entry : _definitions) {
        if (!entry.CreateMissing) continue;
        Take(bundle, entry.Key, [&](const Json& value) { CreateMissing(value, *entry.Provider, serializer); });
    }
}

void UniversalTranslatorDataParser::ImportPopulatePass(RemoteDataBundle& bundle, const JsonSerializer& serializer) {
    for (const DataEntryAsset& entry : _definitions) {
        Take(bundle, entry.Key, [&](const Json& value) {
            for (const auto& [id, definition] : value.items()) {
                if (!entry.Provider->ContainsDefinition(id))
                    Debug::LogWarning(
                        fmt::format("[RemoteData] '{}' has no definition '{}'.{}", entry.Key, id, DidYouMeanDefinition(id, *entry.Provider)));
                entry.Provider->PopulateDefinitions({{id, definition}}, Reporting(serializer, fmt::format("{}.{}", entry.Key, id)));
            }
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
