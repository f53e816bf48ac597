#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/remotedata/RemoteDataHolder.h"
#include "services/remotedata/RemoteDataValue.h"

// Changes to the game's data without a new version. See docs/remotedata.md.
namespace Orvo::RemoteData {

enum class FetchState { Initial = 0, Fetching = 1, Successful = 2, Failed = 3 };

// A source of remote data. The component is placed on the manager's object or its children.
class ARemoteDataProvider : public Engine::Component {
public:
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
    // Loads the data from this source. Throws if that fails.
    virtual Engine::Task<RemoteDataBundle> Fetch() = 0;

    Engine::Task<> LoadRoutine();
    Orvo::RemoteData::FetchState FetchState() const { return _fetchState; }
    // Returns the loaded data and clears it.
    RemoteDataBundle TakeBundle() { return std::exchange(_bundle, {}); }

private:
    Orvo::RemoteData::FetchState _fetchState = FetchState::Initial;
    RemoteDataBundle _bundle;
};

class ARemoteDataDataSheetUpdater;

// Values for testing on a designer's machine. They override all other sources.
class RemoteDataLocalOverrides : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<RemoteDataLocalOverrides>& type);
    RemoteDataBundle GetDataBundle() const;

private:
    RemoteValues _dataEntries;
};

// Loads all remote data while the game starts. The values don't change before the next start.
class RemoteDataManager : public Loader::ALoadableServiceManager<RemoteDataManager> {
public:
    static void Describe(Engine::TypeBuilder<RemoteDataManager>& type);

    // Returns the value, or the part of it at the path `tree`. Returns null if it doesn't exist. Use logWarnings for required values.
    std::optional<RemoteDataValue> TryGetRemoteDataValue(std::string_view id, const KeyTree& tree = {}, bool logWarnings = false) const;
    template <class T>
    std::optional<T> TryGetValue(std::string_view id, const KeyTree& tree = {}, bool logWarnings = false) const {
        auto value = TryGetRemoteDataValue(id, tree, logWarnings);
        return value ? value->TryGetTypedValue<T>() : std::nullopt;
    }
    RemoteValues GetAllCachedValues() const { return _remoteDataHolder ? _remoteDataHolder->GetAllCachedValues() : RemoteValues(); }

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    Engine::Ref<RemoteDataLocalOverrides> _localOverrides;
    float _longestWait = 8;  // seconds for each provider; later data is ignored
    std::vector<Engine::Ref<ARemoteDataDataSheetUpdater>> _updaters;
    Engine::Ref<RemoteDataHolder> _remoteDataHolder;
};

// Refers to a remote value. Designers set it where the value is used.
struct RemoteValueID {
    static void Describe(Engine::TypeBuilder<RemoteValueID>& type);
    std::optional<RemoteDataValue> Read(const RemoteDataManager& manager) const {
        return manager.TryGetRemoteDataValue(RemoteId, RemoteKeyTree, true);
    }

    std::string RemoteId;
    KeyTree RemoteKeyTree;
};

class RemoteDataBoolCondition : public Conditions::ICondition {
public:
    static void Describe(Engine::TypeBuilder<RemoteDataBoolCondition>& type);
    bool Evaluate() const override;

private:
    RemoteValueID _value;
    bool _fallbackValue = false;
};

}  // namespace Orvo::RemoteData
