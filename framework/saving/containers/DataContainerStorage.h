#pragma once

#include <tsl/ordered_map.h>

#include "engine/types/TypeFwd.h"
#include "framework/saving/SavingManager.h"
#include "framework/saving/containers/IPersistentDataContainer.h"

namespace Orvo::Saving {

// What a data-container file holds: the text of each value, by save ID.
class DataContainerStorageSO : public ASaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<DataContainerStorageSO>& type);
    void WriteDefaults() override { items.clear(); }

    tsl::ordered_map<std::string, std::optional<std::string>> items;
};

// One file for many persistent variables. It asks those that have changed for their texts when it is written; whatever else
// the file holds stays as it is, so that variables may come and go.
class DataContainerStorage : public JsonDocDataStorageDirty<DataContainerStorageSO> {
public:
    explicit DataContainerStorage(std::string saveID, const Options& options = {});
    ~DataContainerStorage() override { Dispose(); }

    void AddPersistentDataContainer(IPersistentDataContainer& container);
    // Takes what it has changed first.
    bool RemovePersistentDataContainer(IPersistentDataContainer& container);

    // The text that is kept for a save ID, or none. The file is read when this is asked for the first time.
    const std::string* FindData(const std::string& saveID);
    // Returns the text that the entry had in the save before the one that was loaded, or null.
    std::optional<std::string> FindPreviousData(const std::string& saveID) const;
    // Treats the entry as missing, so that the cloud can replace it.
    void ForgetData(const std::string& saveID) { Data().items.erase(saveID); }
    // Puts a text that couldn't be read aside, beside its entry and under the same ID with ".bkp", before the value is written anew.
    void BackupData(const std::string& saveID);

    // Takes out what no variable uses any more. False for one that is in use or isn't there.
    bool DeleteUnusedEntry(const std::string& saveID, DirtyFlag flag);
    void DeleteUnusedEntries(std::span<const std::string> saveIDs, DirtyFlag flag);

    void Dispose() override;

protected:
    void OnWriting() override;
    void OnClearing() override;
    void OnCleared() override;

private:
    using Containers = std::vector<Engine::Ref<IPersistentDataContainer>>;
    void EnsureLoaded();
    void WriteEntry(IPersistentDataContainer& container);
    Containers AllContainers() const;
    Containers ContainersOf(const std::string& saveID) const;

    std::multimap<std::string, Engine::Ref<IPersistentDataContainer>> _containers;  // by save ID
};

}  // namespace Orvo::Saving
