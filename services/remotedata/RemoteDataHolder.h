#pragma once

#include "services/remotedata/ADataParser.h"

namespace Orvo::RemoteData {

using RemoteValues = std::map<std::string, Engine::Json, std::less<>>;

// Keeps the values that the game itself asks for. Designers say here what holds until somebody outside says otherwise.
class RemoteDataHolder : public ADataParser {
public:
    enum class CacheStrategy { None = 0, Unconsumed = 1, All = 2 };  // which of the values that designers don't name
    static void Describe(Engine::TypeBuilder<RemoteDataHolder>& type);

    const Engine::Json* TryGetValue(std::string_view id) const;
    RemoteValues GetAllCachedValues() const;

    int Priority() const override { return std::numeric_limits<int>::max(); }
    void ImportPreprocessPass(RemoteDataBundle& bundle, const Engine::JsonSerializer& serializer) override;

protected:
    void PlayModeStarted() override;

private:
    RemoteValues _definitions;
    CacheStrategy _cacheStrategy = CacheStrategy::Unconsumed;
    RemoteValues _otherDefinitions;
};

}  // namespace Orvo::RemoteData
