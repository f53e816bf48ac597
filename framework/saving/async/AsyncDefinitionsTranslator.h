#pragma once

#include "engine/objects/ClassInfo.h"
#include "framework/saving/GlobalData.h"
#include "framework/saving/async/AsyncDefinitionStorage.h"

namespace Orvo::Saving {

// Lists all definitions of one kind, which are loaded individually when they are needed.
class AAsyncDefinitionsTranslator : public Core::EnhancedDataSheet, public Data::IAsyncPostLoadable {
public:
    using Owner = AsyncDefinitionStorage::Owner;
    using FetchableStorages = std::vector<std::shared_ptr<FetchableDefinitionStorage>>;
    static void Describe(auto& type) {
        type.template Fields<&AAsyncDefinitionsTranslator::_storages, &AAsyncDefinitionsTranslator::_preloadOnStartup,
                             &AAsyncDefinitionsTranslator::_throwOnMissing>();
    }

    // Returns the enabled translator for this class or its nearest base class, or null. If there are several, returns the one that was enabled last.
    static AAsyncDefinitionsTranslator* For(const Engine::ClassInfo& type);

    virtual const Engine::ClassInfo& DefinitionBaseType() const = 0;
    const FetchableStorages& Storages() const { return _storages; }
    // Returns the storage of the definition with this ID, or null if the ID is unknown. If the ID was added at runtime and is also listed by
    // designers, returns the storage that was added at runtime.
    AsyncDefinitionStorage* Find(std::string_view saveID) const;
    Engine::DataSheet* FindLoaded(std::string_view saveID) const;

    // Loads the definition with this ID and reserves it for the owner. If the ID is unknown, logs a warning, or throws if designers chose that.
    Engine::Task<> ReserveAsync(std::string saveID, Owner owner, std::stop_token stop = {});
    void Unreserve(std::string_view saveID, Owner owner);
    Engine::Task<> ReserveAllAsync(Owner owner, std::stop_token stop = {});  // excludes definitions that were added at runtime
    void UnreserveAll(Owner owner);

    RuntimeDefinitionStorage& AddRuntime(const std::string& saveID, Engine::DataSheet& instance);
    // Adds a definition of the class `type`. It is created from `json` when it is first needed.
    RuntimeDefinitionStorage& AddRuntimeFromJson(const std::string& saveID, const Engine::Type& type, std::string json);
    bool RemoveRuntime(const std::string& saveID);

    Engine::Task<> PostLoadAsync() override;

protected:
    virtual bool Supports(const Engine::ClassInfo& type) const = 0;
    void PlayModeStarted() override;
    void PlayModeEnded() override;

private:
    RuntimeDefinitionStorage& Add(std::shared_ptr<RuntimeDefinitionStorage> storage);
    std::vector<AsyncDefinitionStorage*> AllStorages() const;

    FetchableStorages _storages;
    bool _preloadOnStartup = true;
    bool _throwOnMissing = false;
    std::map<std::string, std::shared_ptr<RuntimeDefinitionStorage>, std::less<>> _runtime;
};

// The base of a translator for one kind of definitions, which are loaded when they are needed:
//
//     class MapTranslator : public AsyncDefinitionsTranslator<MapDefinition> {};
//     static const Engine::Described<MapTranslator> described;  // in the source
template <class TBase>
class AsyncDefinitionsTranslator : public AAsyncDefinitionsTranslator {
public:
    const Engine::ClassInfo& DefinitionBaseType() const override { return Engine::ClassInfoOf<TBase>; }

protected:
    bool Supports(const Engine::ClassInfo& type) const override { return type.Is<TBase>(); }
};

}  // namespace Orvo::Saving
