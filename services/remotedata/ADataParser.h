#pragma once

#include <set>

#include "framework/saving/ADefinitionsProvider.h"

namespace Orvo::RemoteData {

// What one source has brought: JSON texts by key.
struct RemoteDataBundle {
    // Puts values that are only tried out in the place of those that hold: what the object "debug_overrides" has in it, and "price_TEST" in that of "price".
    void ApplyDebugOverrides();

    std::map<std::string, std::string> DataEntries;
    std::set<std::string> ConsumedKeys;  // that a parser has taken
};

// Knows what to do with some keys of the remote data.
class ADataParser : public Data::AUniqueDefinition {
public:
    virtual int Priority() const { return 0; }  // the lowest comes first
    // First each makes what isn't there yet, then each fills in what the data say.
    virtual void ImportPreprocessPass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) {}
    virtual void ImportPopulatePass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) {}

protected:
    // Takes the value of that key, if it has come. An error in it is logged, and costs nothing else.
    static void Take(RemoteDataBundle& bundle, const std::string& key, Engine::FunctionRef<void(const Engine::Json& value)> use);
};

class DataParserDefinitionsProvider : public Data::DefinitionsProvider<ADataParser, DataParserDefinitionsProvider> {
public:
    std::vector<ADataParser*> GetParsers() const;  // in the order of their turns
    void ImportDataBundle(RemoteDataBundle bundle) const;
};

// Fills one data sheet from each of its keys. What a sheet takes is what it describes as saved.
class UniversalDataParser : public ADataParser {
public:
    static void Describe(Engine::TypeBuilder<UniversalDataParser>& type);
    void ImportPopulatePass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) override;

private:
    std::map<std::string, Engine::Ref<Engine::DataSheet>> _definitions;
};

// Fills definitions by their IDs, all of one kind from each key, and may make new ones.
class UniversalTranslatorDataParser : public ADataParser {
public:
    static void Describe(Engine::TypeBuilder<UniversalTranslatorDataParser>& type);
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
