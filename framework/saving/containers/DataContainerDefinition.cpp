#include "framework/saving/containers/DataContainerDefinition.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/Content.h"
#include "engine/types/Type.h"
#include "framework/saving/GlobalData.h"
#include "framework/saving/containers/DataContainerStorage.h"

namespace Orvo::Saving {

// What was written with it can be read only with it. Without one the files are plain text.
static std::string Password() { return Engine::Content::Settings().value("savePassword", ""); }

using Storages = std::map<std::string, std::shared_ptr<DataContainerStorage>>;
// Every file that is in memory. They outlast a soft reboot, and whatever was changed meanwhile with them.
static Storages& AllStorages() {
    static auto& storages = *new Storages;  // files may be written after everything static has ended
    return storages;
}

DataContainerStorage& DataContainerDefinition::Storage() {
    if (_storage && !_storage->IsDisposed()) return *_storage;
    auto shared = AllStorages().find(_uniqueFilePath);
    if (shared != AllStorages().end() && !shared->second->IsDisposed()) {
        _storage = shared->second;
        return *_storage;
    }
    bool autoLoad = _loadMode == DataContainerDefinitionLoadMode::OnEnable;
    _storage = std::make_shared<DataContainerStorage>(_uniqueFilePath, DataContainerStorage::Options{.password = Password(), .autoLoad = autoLoad});
    AllStorages()[_uniqueFilePath] = _storage;
    return *_storage;
}

void DataContainerDefinition::PlayModeStarted() {
    // Until the global data are there no save can be read, and the first who needs a value reads the file.
    if (_loadMode == DataContainerDefinitionLoadMode::OnEnable && Data::GlobalData::IsRuntimeLoaded()) Storage();
}

void DataContainerDefinition::OnDisable() {
    EnhancedDataSheet::OnDisable();
    auto shared = AllStorages().find(_uniqueFilePath);
    if (shared == AllStorages().end() || shared->second.use_count() > 1) return;
    // One that can't be written now stays, and tries again.
    bool isWritten = Engine::Guarded(Name(), [&] { shared->second->SaveChanges(); });
    if (isWritten && _unloadMode == DataContainerDefinitionUnloadMode::WhenNotReferenced) AllStorages().erase(shared);
}

void DataContainerDefinition::Describe(Engine::TypeBuilder<DataContainerDefinition>& type) {
    type.Fields<&DataContainerDefinition::_uniqueFilePath, &DataContainerDefinition::_loadMode, &DataContainerDefinition::_unloadMode>();
}
static const Engine::Described<DataContainerDefinition> described;

}  // namespace Orvo::Saving
