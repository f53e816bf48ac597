#pragma once

#include <set>

#include "framework/saving/ADefinitionsProvider.h"

namespace Orvo::RemoteData {

// The data from one source: JSON texts by key.
struct RemoteDataBundle {
    // Replaces values with test values: those in the object "debug_overrides", and "price_TEST" in place of "price".
    void ApplyDebugOverrides();

    std::map<std::string, std::string> DataEntries;
    std::set<std::string> ConsumedKeys;  // keys that a parser has used
};

// Applies certain keys of the remote data to the game.
class ADataParser : public Data::AUniqueDefinition {
public:
    virtual int Priority() const { return 0; }  // parsers with a lower value run first
    virtual std::vector<std::string> GetAllSupportedKeys() const { return {}; }
    // These functions read the parser's keys from the bundle. First ImportPreprocessPass is called for all parsers, which creates missing objects.
    // Then ImportPopulatePass fills in the data.
    virtual void ImportPreprocessPass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) {}
    virtual void ImportPopulatePass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) {}

protected:
    // Calls `use` with the value of the key, if it exists, and marks the key as consumed. Errors are logged and don't affect other keys.
    static void Take(RemoteDataBundle& bundle, const std::string& key, Engine::FunctionRef<void(const Engine::Json& value)> use);
};

class DataParserDefinitionsProvider : public Data::DefinitionsProvider<ADataParser, DataParserDefinitionsProvider> {
public:
    std::vector<ADataParser*> GetParsers() const;  // in order of priority
    std::vector<std::string> GetAllKeys() const;
    void ImportDataBundle(RemoteDataBundle bundle) const;

private:
    void ReportUnreadKeys(const RemoteDataBundle& bundle) const;
};

// Assigns a data sheet to each key. The value of the key replaces members of the data sheet.
class UniversalDataParser : public ADataParser {
public:
    static void Describe(Engine::TypeBuilder<UniversalDataParser>& type);
    std::vector<std::string> GetAllSupportedKeys() const override;
    void ImportPopulatePass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) override;

private:
    std::map<std::string, Engine::Ref<Engine::DataSheet>> _definitions;
};

// Fills definitions by their IDs. Each key contains the definitions of one type, and may create new ones.
class UniversalTranslatorDataParser : public ADataParser {
public:
    static void Describe(Engine::TypeBuilder<UniversalTranslatorDataParser>& type);
    std::vector<std::string> GetAllSupportedKeys() const override;
    void ImportPreprocessPass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) override;
    void ImportPopulatePass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) override;

private:
    struct DataEntryAsset {
        static void Describe(Engine::TypeBuilder<DataEntryAsset>& type);
        std::string Key;
        Engine::Ref<Data::ADefinitionsProvider> Provider;
        bool CreateMissing = false;
    };
    std::vector<DataEntryAsset> _definitions;
};

}  // namespace Orvo::RemoteData
