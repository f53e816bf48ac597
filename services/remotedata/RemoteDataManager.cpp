#include "services/remotedata/RemoteDataManager.h"

#include "engine/Log.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"
#include "services/remotedata/DataSheetUpdaters.h"

namespace Orvo::RemoteData {

Engine::Task<> ARemoteDataProvider::LoadRoutine() {
    constexpr int Attempts = 3;
    _fetchState = FetchState::Fetching;
    for (int attempt = 1; attempt <= Attempts; ++attempt) {
        try {
            _bundle = co_await Fetch();
            _fetchState = FetchState::Successful;
            co_return;
        } catch (const std::exception& error) {
            Debug::LogWarning(fmt::format("[RemoteConfig] Fetching from server has failed: {}", error.what()));
        }
        if (attempt < Attempts) co_await Engine::UnscaledSeconds(1);
    }
    _fetchState = FetchState::Failed;
}

RemoteDataBundle RemoteDataLocalOverrides::GetDataBundle() const {
    RemoteDataBundle bundle;
    for (const auto& [key, value] : _dataEntries) bundle.DataEntries[key] = RemoteDataValue(value).StringValue();
    return bundle;
}

void RemoteDataManager::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    for (auto* provider : GetObject().GetComponentsInChildren<ARemoteDataProvider>()) provider->PopulateDependencies(dependencies);
}

static Engine::Task<> After(float seconds) { co_await Engine::UnscaledSeconds(seconds); }

Engine::Task<> RemoteDataManager::LoadRoutine(Loader::ProgressCallback) {
    auto* parsers = DataParserDefinitionsProvider::Instance();
    if (!parsers) co_return Debug::LogError("[RemoteData] There are no parsers");
    if (auto holders = parsers->GetDefinitionsOfType<RemoteDataHolder>(); !holders.empty()) _remoteDataHolder = holders.front();
    for (Engine::Ref<ARemoteDataProvider> provider : GetObject().GetComponentsInChildren<ARemoteDataProvider>()) {
        if (!provider) continue;
        Engine::Task<> load = provider->LoadRoutine();
        if (!load.IsDone()) co_await Engine::WhenAny({load, After(_longestWait)});
        if (provider) parsers->ImportDataBundle(provider->TakeBundle());
    }
    if (_localOverrides) parsers->ImportDataBundle(_localOverrides->GetDataBundle());
    for (const auto& updater : _updaters) {
        if (updater) Engine::Guarded(updater->Name(), [&] { updater->HandleRemoteConfigProviderReady(*this); });
    }
}

std::optional<RemoteDataValue> RemoteDataManager::TryGetRemoteDataValue(std::string_view id, const KeyTree& tree, bool logWarnings) const {
    const Engine::Json* cached = _remoteDataHolder ? _remoteDataHolder->TryGetValue(id) : nullptr;
    auto value = cached ? RemoteDataValue(*cached).TryGetChildValue(tree) : std::nullopt;
    if (value && !value->JsonValue().is_null()) return value;
    if (logWarnings) Debug::LogWarning(fmt::format("[RemoteData] There is no value '{}{}{}'", id, tree.empty() ? "" : "/", fmt::join(tree, ".")));
    return std::nullopt;
}

bool RemoteDataBoolCondition::Evaluate() const {
    bool result = _fallbackValue;
    auto* manager = Core::AGame::Service<RemoteDataManager>();
    if (!manager) Debug::LogError("Failed to get RemoteDataManager service!");
    auto value = manager ? manager->TryGetRemoteDataValue(_value.RemoteId, _value.RemoteKeyTree) : std::nullopt;
    if (value) Engine::Guarded(fmt::format("Reading the remote value '{}'", _value.RemoteId), [&] { result = value->BooleanValue(); });
    return result;
}

void RemoteDataLocalOverrides::Describe(Engine::TypeBuilder<RemoteDataLocalOverrides>& type) {
    type.Field<&RemoteDataLocalOverrides::_dataEntries>();
}
void RemoteDataManager::Describe(Engine::TypeBuilder<RemoteDataManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&RemoteDataManager::_localOverrides, &RemoteDataManager::_updaters, &RemoteDataManager::_longestWait>();
}
void RemoteValueID::Describe(Engine::TypeBuilder<RemoteValueID>& type) {
    type.Field<&RemoteValueID::RemoteId>().Needed().Names("remote value");
    type.Field<&RemoteValueID::RemoteKeyTree>();
}
void RemoteDataBoolCondition::Describe(Engine::TypeBuilder<RemoteDataBoolCondition>& type) {
    type.Fields<&RemoteDataBoolCondition::_value, &RemoteDataBoolCondition::_fallbackValue>();
}

}  // namespace Orvo::RemoteData
