#include "services/remotedata/RemoteDataHolder.h"

#include "engine/content/KnownNames.h"
namespace Orvo::RemoteData {

void RemoteDataHolder::PlayModeStarted() {
    ADataParser::PlayModeStarted();
    _otherDefinitions.clear();
}

const Engine::Json* RemoteDataHolder::TryGetValue(std::string_view id) const {
    for (const RemoteValues* values : {&_definitions, &_otherDefinitions}) {
        if (auto found = values->find(id); found != values->end()) return &found->second;
    }
    return nullptr;
}

RemoteValues RemoteDataHolder::GetAllCachedValues() const {
    RemoteValues definitions = _definitions;
    definitions.insert(_otherDefinitions.begin(), _otherDefinitions.end());
    return definitions;
}

std::vector<std::string> RemoteDataHolder::GetAllSupportedKeys() const {
    std::vector<std::string> keys;
    for (const auto& [key, value] : GetAllCachedValues()) keys.push_back(key);
    return keys;
}

void RemoteDataHolder::ImportPreprocessPass(RemoteDataBundle& bundle, const Engine::JsonSerializer&) {
    for (auto& [key, current] : _definitions) {
        Take(bundle, key, [&](const Engine::Json& value) { current = value; });
    }
    if (_cacheStrategy == CacheStrategy::None) return;
    std::set<std::string> consumedKeys = _cacheStrategy == CacheStrategy::Unconsumed ? bundle.ConsumedKeys : std::set<std::string>();
    for (const auto& [key, text] : bundle.DataEntries) {
        if (consumedKeys.contains(key) || _definitions.contains(key)) continue;
        Take(bundle, key, [&](const Engine::Json& value) { _otherDefinitions[key] = value; });
    }
}

void RemoteDataHolder::Describe(Engine::TypeBuilder<RemoteDataHolder>& type) {
    type.Base<ADataParser>();
    type.Fields<&RemoteDataHolder::_definitions, &RemoteDataHolder::_cacheStrategy>();
}

static const Engine::NamesOf<RemoteDataHolder> values("remote value", &RemoteDataHolder::GetAllSupportedKeys);

}  // namespace Orvo::RemoteData
