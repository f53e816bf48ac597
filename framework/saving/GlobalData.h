#pragma once

#include "engine/callbacks/Promise.h"
#include "engine/content/AssetReference.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::Data {

// A global data sheet that is notified when it has been loaded.
class IGlobalDataRegisteredCallback {
public:
    virtual ~IGlobalDataRegisteredCallback() = default;
    virtual void OnRegisteredInGlobalData() = 0;
};

// A global data sheet that must load further data before the game can continue.
class IAsyncPostLoadable {
public:
    virtual ~IAsyncPostLoadable() = default;
    virtual Engine::Task<> PostLoadAsync() = 0;
};

// An entry in the registry of global data. Contains one data sheet and the types by which it can be found: its own type, and optionally some of its
// base types.
class GlobalDataRecord {
public:
    static void Describe(Engine::TypeBuilder<GlobalDataRecord>& type);
    GlobalDataRecord() = default;
    GlobalDataRecord(std::string type, std::vector<std::string> baseTypes, std::string asset)
        : _type(std::move(type)), _baseTypes(std::move(baseTypes)), _assetReference(std::move(asset)) {}

    std::optional<std::type_index> Type() const;
    const std::string& BackingTypeName() const { return _type; }
    std::vector<std::type_index> BaseTypes() const;
    bool IsAssigned() const { return !_assetReference.Key().empty(); }

    // Returns the data sheet. If it isn't loaded yet, logs a warning and waits until it is.
    Engine::DataSheet* RuntimeInstance();
    Engine::Task<> Load();

    Engine::Ref<Engine::DataSheet> RuntimeOverride;  // replaces the data sheet until the game ends

private:
    std::string _type;
    std::vector<std::string> _baseTypes;
    Engine::AssetReference<Engine::DataSheet> _assetReference;
    Engine::AssetHandle<Engine::DataSheet> _handle;
};

// The registry of all data sheets that exist only once. Finds them by their type.
class GlobalData : public Core::EnhancedDataSheet {
public:
    static constexpr const char* FILE_PATH = "GlobalData";
    static void Describe(Engine::TypeBuilder<GlobalData>& type);

    // Returns the registry itself. Loads it at the first call.
    static GlobalData* Instance();
    static bool IsRuntimeLoaded();
    // Fulfilled when the registry is loaded. Its data sheets may still be loading.
    static Engine::Promise<Engine::Ref<GlobalData>>& WhenGlobalDataLoadedPromise();

    // Returns the data sheet that is registered for exactly this type, or null.
    template <class T>
    static T* Get() {
        return Engine::As<T>(Get(typeid(T)));
    }
    static Engine::DataSheet* Get(std::type_index type);
    static bool Contains(std::type_index type);
    // Returns all data sheets of type T or of a class derived from it, in the order of their registration.
    template <class T>
    static std::vector<T*> GetAll() {
        std::vector<T*> sheets;
        for (Engine::DataSheet* sheet : AllInstances()) {
            if (T* fitting = Engine::As<T>(sheet)) sheets.push_back(fitting);
        }
        return sheets;
    }

    const std::vector<GlobalDataRecord>& RegisteredDataSheets() const { return _registeredDataSheets; }
    void Register(GlobalDataRecord record);
    Engine::Task<> Load(Loader::ProgressCallback progressCallback = {});

protected:
    void PlayModeStarted() override { BuildTable(); }
    void PlayModeEnded() override;

private:
    static std::vector<Engine::DataSheet*> AllInstances();
    void BuildTable();

    std::vector<GlobalDataRecord> _registeredDataSheets;
    std::unordered_map<std::type_index, std::size_t> _recordByType;
};

// Loads all global data during the boot.
class GlobalDataRuntimeLoader : public Loader::ILoadable, public Loader::IDependencyRepresentative {
public:
    Loader::ServiceTypes GetRepresentedTypes() const override { return {typeid(GlobalData)}; }
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override;
};

// Base of a data sheet that exists only once:
//
//     class ShopSettings : public AGlobalDataObject<ShopSettings> { ... };
//     ShopSettings::Instance()->...
template <class T>
class AGlobalDataObject : public Core::EnhancedDataSheet {
public:
    static T* Instance() {
        static Engine::Ref<T> instance;
        if (!instance) instance = GlobalData::Get<T>();
        return instance.Get();
    }
    static bool HasInstance() { return Instance() != nullptr; }
};

}  // namespace Orvo::Data
