#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "services/remotedata/RemoteDataHolder.h"
#include "services/remotedata/RemoteDataValue.h"

// What the game's makers change without a new version. See docs/remotedata.md.
namespace Orvo::RemoteData {

enum class FetchState { Initial = 0, Fetching = 1, Successful = 2, Failed = 3 };

// Where remote data come from. Stands on the manager's object, or below it.
class ARemoteDataProvider : public Engine::Component {
public:
    virtual void PopulateDependencies(Loader::ServiceTypes& dependencies) const {}
    // Throws when nothing comes of it.
    virtual Engine::Task<RemoteDataBundle> Fetch() = 0;

    Engine::Task<> LoadRoutine();
    Orvo::RemoteData::FetchState FetchState() const { return _fetchState; }
    // What has come, once.
    RemoteDataBundle TakeBundle() { return std::exchange(_bundle, {}); }

private:
    Orvo::RemoteData::FetchState _fetchState = FetchState::Initial;
    RemoteDataBundle _bundle;
};

class ARemoteDataDataSheetUpdater;

// For a designer who tries something on his machine. These hold over all others.
class RemoteDataLocalOverrides : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<RemoteDataLocalOverrides>& type);
    RemoteDataBundle GetDataBundle() const;

private:
    RemoteValues _dataEntries;
};

// Fetches all remote data while the game starts, and knows them from then on. They don't change before the next start.
class RemoteDataManager : public Loader::ALoadableServiceManager<RemoteDataManager> {
public:
    static void Describe(Engine::TypeBuilder<RemoteDataManager>& type);

    // Of the value, or the part of it to which the names lead. Warnings are for what has to be there.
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
    float _longestWait = 8;  // seconds for each provider. The game goes on without what comes later
    std::vector<Engine::Ref<ARemoteDataDataSheetUpdater>> _updaters;
    Engine::Ref<RemoteDataHolder> _remoteDataHolder;
};

// The place of a remote value, as designers name it where it is used.
struct RemoteValueID {
    static void Describe(Engine::TypeBuilder<RemoteValueID>& type);
    std::optional<RemoteDataValue> Read(const RemoteDataManager& manager) const { return manager.TryGetRemoteDataValue(RemoteId, RemoteKeyTree, true); }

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
