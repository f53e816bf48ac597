/*
 * Finds global data sheets by their type and loads them. BuildTable resolves the type names of the
 * records into a map from a type to the index of its record; Get looks up that index and asks the
 * record for its sheet. GlobalDataRuntimeLoader gets the registry through Instance and then loads
 * all records together, while a sheet that is requested earlier is loaded synchronously by
 * RuntimeInstance. Contains and Get don't build the table, so PlayModeStarted or Register must
 * have run before them.
 */
#include "framework/saving/GlobalData.h"

#include "engine/types/DidYouMean.h"
#include "engine/types/Type.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Data {

static constexpr std::string_view LogHeader = "[GlobalData] ";

static Engine::Ref<GlobalData> instance;
static bool isRuntimeLoaded = false;
static Engine::Promise<Engine::Ref<GlobalData>> whenLoaded;
static const Core::ClearOnReboot waitAgain(whenLoaded);

static std::optional<std::type_index> Resolve(const std::string& name) {
    const Engine::Type* type = Engine::Type::Find(name);
    return type ? std::optional(std::type_index(type->Class().Info())) : std::nullopt;
}

std::optional<std::type_index> GlobalDataRecord::Type() const { return Resolve(_type); }

std::vector<std::type_index> GlobalDataRecord::BaseTypes() const {
    std::vector<std::type_index> types;
    for (const std::string& name : _baseTypes) {
        if (auto type = Resolve(name)) types.push_back(*type);
    }
    return types;
}

// Creates an empty data sheet to replace one that can't be read, so that the game can continue without its content.
static Engine::DataSheet* MakeEmpty(const std::string& name) {
    const Engine::Type* type = Engine::Type::Find(name);
    std::unique_ptr<Engine::DataSheet> sheet = type ? type->New<Engine::DataSheet>() : nullptr;
    // Null if the type is unknown or no object of it could be created.
    return sheet ? &Engine::DataSheet::Adopt(std::move(sheet), type->ShortName()) : nullptr;
}

Engine::DataSheet* GlobalDataRecord::RuntimeInstance() {
    if (RuntimeOverride) return RuntimeOverride.Get();
    if (!IsAssigned()) return nullptr;
    if (!_handle.IsDone()) {
        bool started = _handle.IsValid();
        Debug::LogWarning(fmt::format("{} {} accessed before its loading {}", LogHeader,
                                      Engine::Type::Find(_type) ? Engine::Type::Find(_type)->ShortName() : _type,
                                      started ? "finished. Will finish loading synchronously." : "started. Will load synchronously."));
        if (!started) _handle = _assetReference.LoadAsync();
        _handle.WaitUntilDone();
    }
    // A finished load without a result is replaced by an empty sheet. It is stored as the
    // override, so the next call returns the same sheet at its first check instead of creating
    // another.
    if (!_handle.Result()) RuntimeOverride = MakeEmpty(_type);
    return _handle.Result() ? _handle.Result() : RuntimeOverride.Get();
}

Engine::Task<> GlobalDataRecord::Load() {
    if (!IsAssigned() || _handle.IsDone()) co_return;
    // A valid handle means that the load has already been started. It is then only awaited, not
    // started twice.
    if (!_handle.IsValid()) {
        if (!Type()) co_return;
        if (!_assetReference.HasValidKey()) {
            Debug::LogError(fmt::format("{}Failed to load asset for type '{}' - runtime key not valid.", LogHeader, _type));
            co_return;
        }
        _handle = _assetReference.LoadAsync();
    }
    try {
        co_await _handle.GetTask();
    } catch (const std::exception&) {
        // The exception ends here, so that one sheet that can't be loaded doesn't make the whole
        // GlobalData::Load fail.
        Debug::LogException(std::current_exception());
        Debug::LogError(fmt::format("{}Failed to load asset for type '{}' - load operation failed. An exception should be logged above this message.",
                                    LogHeader, _type));
        co_return;
    }
    Engine::DataSheet* loaded = _handle.Result();
    if (auto* registered = Engine::As<IGlobalDataRegisteredCallback>(loaded)) registered->OnRegisteredInGlobalData();
    // Stands outside the try block, so an exception from PostLoadAsync reaches the caller.
    if (auto* postLoadable = Engine::As<IAsyncPostLoadable>(loaded)) co_await postLoadable->PostLoadAsync();
}

Engine::Promise<Engine::Ref<GlobalData>>& GlobalData::WhenGlobalDataLoadedPromise() { return whenLoaded; }

GlobalData* GlobalData::Instance() {
    if (instance) return instance.Get();
    // If this gives no registry, the reference stays empty and the next call tries again.
    instance = Engine::Assets::Load<GlobalData>(FILE_PATH);
    if (instance) WhenGlobalDataLoadedPromise().Dispatch(instance);
    return instance.Get();
}

bool GlobalData::IsRuntimeLoaded() { return isRuntimeLoaded; }

void GlobalData::PlayModeEnded() {
    _recordByType.clear();
    // Only the current registry may reset the state that this file shares.
    if (instance != this) return;
    instance = nullptr;
    isRuntimeLoaded = false;
}

void GlobalData::Register(GlobalDataRecord record) {
    _registeredDataSheets.push_back(std::move(record));
    // BuildTable does nothing while the table has entries, so the table must be emptied first for
    // the new record to be included.
    _recordByType.clear();
    BuildTable();
}

void GlobalData::BuildTable() {
    if (!_recordByType.empty()) return;
    // The table holds indices because pointers to the records would become invalid when Register
    // enlarges the vector.
    for (std::size_t i = 0; i < _registeredDataSheets.size(); ++i) {
        const GlobalDataRecord& record = _registeredDataSheets[i];
        std::optional<std::type_index> type = record.Type();
        if (!type) {
            Debug::LogError(fmt::format("{}Unable to find Type '{}'", LogHeader, record.BackingTypeName()));
            continue;
        }
        _recordByType[*type] = i;
        // Later records win: if records 0 and 2 both name the same base type, the table leads to
        // record 2.
        for (std::type_index baseType : record.BaseTypes()) _recordByType[baseType] = i;
    }
}

bool GlobalData::Contains(std::type_index type) { return Instance() && instance->_recordByType.contains(type); }

Engine::DataSheet* GlobalData::Get(std::type_index type) {
    // Contains also loads the registry if necessary, so `instance` is set below.
    if (!Contains(type)) return nullptr;
    return instance->_registeredDataSheets[instance->_recordByType.at(type)].RuntimeInstance();
}

std::vector<Engine::DataSheet*> GlobalData::AllInstances() {
    std::vector<Engine::DataSheet*> sheets;
    if (!Instance()) return sheets;
    for (GlobalDataRecord& record : instance->_registeredDataSheets) {
        if (Engine::DataSheet* sheet = record.RuntimeInstance()) sheets.push_back(sheet);
    }
    return sheets;
}

Engine::Task<> GlobalData::Load(Loader::ProgressCallback progressCallback) {
    isRuntimeLoaded = false;
    std::vector<Engine::Task<>> loads;
    // The tasks refer to the records inside the vector, so Register must not be called until they
    // have finished.
    for (GlobalDataRecord& record : _registeredDataSheets) loads.push_back(record.Load());
    co_await Engine::WhenAll(std::move(loads));
    // Set after the records and their further data have been processed. A sheet whose asset failed
    // to load doesn't prevent this.
    isRuntimeLoaded = true;
    if (progressCallback) progressCallback(1);
}

Engine::Task<> GlobalDataRuntimeLoader::Load(Loader::ProgressCallback progressCallback) {
    GlobalData* data = GlobalData::Instance();
    if (!data) throw std::runtime_error("The content has no GlobalData");
    co_await data->Load(std::move(progressCallback));
}

void GlobalDataRecord::Describe(Engine::TypeBuilder<GlobalDataRecord>& type) {
    type.Field<&GlobalDataRecord::_type>().Needed();
    type.Field<&GlobalDataRecord::_baseTypes>();
    type.Field<&GlobalDataRecord::_assetReference>().FormerName("asset").Needed();
    type.Check([](const GlobalDataRecord& record) -> std::string {
        // Checks the base types only and reports the first unknown one. An empty text means that
        // there is nothing to report.
        auto unknown = std::ranges::find_if(record._baseTypes, [](const std::string& name) { return !Resolve(name); });
        return unknown == record._baseTypes.end() ? "" : fmt::format("There is no type '{}'.{}", *unknown, Engine::DidYouMeanType(*unknown));
    });
}
void GlobalData::Describe(Engine::TypeBuilder<GlobalData>& type) { type.Field<&GlobalData::_registeredDataSheets>(); }
static const Engine::Described<GlobalDataRuntimeLoader> describedLoader;

}  // namespace Orvo::Data
