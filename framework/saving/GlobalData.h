#pragma once

#include "engine/callbacks/Promise.h"
#include "engine/content/AssetReference.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/loader/ILoadable.h"

namespace Orvo::Data {

// Hears that it can be found in the global data from now on.
class IGlobalDataRegisteredCallback {
public:
    virtual ~IGlobalDataRegisteredCallback() = default;
    virtual void OnRegisteredInGlobalData() = 0;
};

// Has more to load before the game may go on.
class IAsyncPostLoadable {
public:
    virtual ~IAsyncPostLoadable() = default;
    virtual Engine::Task<> PostLoadAsync() = 0;
};

// The asset that serves one type, and perhaps some of its bases.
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

    // Loads it now, with a warning, when that hasn't happened yet.
    Engine::DataSheet* RuntimeInstance();
    Engine::Task<> Load();

    Engine::Ref<Engine::DataSheet> RuntimeOverride;  // served instead, for this run

private:
    std::string _type;
    std::vector<std::string> _baseTypes;
    Engine::AssetReference<Engine::DataSheet> _assetReference;
    Engine::AssetHandle<Engine::DataSheet> _handle;
};

// Where the data assets of which there is exactly one are found, by type.
class GlobalData : public Core::EnhancedDataSheet {
public:
    static constexpr const char* FILE_PATH = "GlobalData";
    static void Describe(Engine::TypeBuilder<GlobalData>& type);

    // The registry itself, read from content on first use.
    static GlobalData* Instance();
    static bool IsRuntimeLoaded();
    // The registry is there; its assets may still be loading.
    static Engine::Promise<Engine::Ref<GlobalData>>& WhenGlobalDataLoadedPromise();

    // Registered under exactly this type; none when there is none.
    template <class T>
    static T* Get() {
        return Engine::As<T>(Get(typeid(T)));
    }
    static Engine::DataSheet* Get(std::type_index type);
    static bool Contains(std::type_index type);
    // Each that is a T, class or interface, in the order of the records.
    template <class T>
    static std::vector<T*> GetAll() {
        std::vector<T*> all;
        for (Engine::DataSheet* sheet : AllInstances()) {
            if (T* fitting = Engine::As<T>(sheet)) all.push_back(fitting);
        }
        return all;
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

// The boot's load item that brings up all global data.
class GlobalDataRuntimeLoader : public Loader::ILoadable {
public:
    Engine::Task<> Load(Loader::ProgressCallback progressCallback) override;
};

// Base of an asset of which there is exactly one:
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
