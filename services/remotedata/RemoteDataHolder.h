#pragma once

#include "services/remotedata/ADataParser.h"

namespace Orvo::RemoteData {

using RemoteValues = std::map<std::string, Engine::Json, std::less<>>;

// Stores values that the game requests by key. Designers define default values here, which remote data can replace.
class RemoteDataHolder : public ADataParser {
public:
    // Keys without a default value that are stored as well: none, those that no other parser has used, or all.
    enum class CacheStrategy { None = 0, Unconsumed = 1, All = 2 };
    static void Describe(Engine::TypeBuilder<RemoteDataHolder>& type);

    const Engine::Json* TryGetValue(std::string_view id) const;
    RemoteValues GetAllCachedValues() const;

    int Priority() const override { return std::numeric_limits<int>::max(); }
    std::vector<std::string> GetAllSupportedKeys() const override;
    void ImportPreprocessPass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) override;

protected:
    void PlayModeStarted() override;

private:
    RemoteValues _definitions;
    CacheStrategy _cacheStrategy = CacheStrategy::Unconsumed;
    RemoteValues _otherDefinitions;
};

}  // namespace Orvo::RemoteData
