#include "framework/saving/containers/DataContainerDefinition.h"

#include <nlohmann/json.hpp>

#include "engine/Log.h"
#include "engine/content/AssetReview.h"
#include "engine/content/Content.h"
#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"
#include "framework/saving/GlobalData.h"
#include "framework/saving/containers/DataContainerStorage.h"

namespace Orvo::Saving {

// Returns the password of save files. Changing it makes existing saves unreadable. If it is empty, files aren't encrypted.
static std::string Password() { return Engine::Content::Settings().value("savePassword", ""); }

using Storages = std::map<std::string, std::shared_ptr<DataContainerStorage>>;
// Returns all files in memory. They aren't cleared by a soft reboot, so that pending changes aren't lost.
static Storages& AllStorages() {
    static auto& storages = *new Storages;  // never destroyed, since files may be written after static objects were destroyed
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
    // Saves can't be read before the global data is loaded. In that case the file is loaded when a value is first needed.
    if (_loadMode == DataContainerDefinitionLoadMode::OnEnable && Data::GlobalData::IsRuntimeLoaded()) Storage();
}

void DataContainerDefinition::OnDisable() {
    EnhancedDataSheet::OnDisable();
    auto shared = AllStorages().find(_uniqueFilePath);
    if (shared == AllStorages().end() || shared->second.use_count() > 1) return;
    // If the file can't be written now, its content stays in memory, so that it can be written later.
    bool isWritten = Engine::Guarded("Writing the save " + Name(), [&] { shared->second->SaveChanges(); });
    if (isWritten && _unloadMode == DataContainerDefinitionUnloadMode::WhenNotReferenced) AllStorages().erase(shared);
}

void DataContainerDefinition::Describe(Engine::TypeBuilder<DataContainerDefinition>& type) {
    type.Fields<&DataContainerDefinition::_loadMode, &DataContainerDefinition::_unloadMode>();
    type.Field<&DataContainerDefinition::_uniqueFilePath>();
}

static const Engine::NamesOf<DataContainerDefinition> files("save file", &DataContainerDefinition::UniqueFilePath);
static const Engine::Reviewed<DataContainerDefinition> reviewedFile([](const DataContainerDefinition& file, Engine::AssetReview& review) {
    if (file.UniqueFilePath().empty()) review.Report("The file has no name. Set one that no other file has.", "uniqueFilePath");
    if (std::ranges::count(Engine::KnownNames::Of("save file", review.All()), file.UniqueFilePath()) > 1)
        review.Report("Another file has this name, too, so that variables could replace each other. Set another name.", "uniqueFilePath");
});

}  // namespace Orvo::Saving
