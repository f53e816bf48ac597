#pragma once

#include <tsl/ordered_map.h>

#include "framework/saving/SavingManager.h"
#include "framework/saving/containers/IPersistentDataContainer.h"

namespace Orvo::Saving {

// The content of a data-container file: the serialized value of each variable, by save ID.
class DataContainerStorageSO : public ASaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<DataContainerStorageSO>& type);
    void WriteDefaults() override { items.clear(); }

    tsl::ordered_map<std::string, std::optional<std::string>> items;
};

// Stores many persistent variables in one file. When it is saved, only changed variables are serialized. Entries without a variable are
// kept, since variables can be registered later.
class DataContainerStorage : public JsonDocDataStorageDirty<DataContainerStorageSO> {
public:
    explicit DataContainerStorage(std::string saveID, const Options& options = {});
    ~DataContainerStorage() override { Dispose(); }

    void AddPersistentDataContainer(IPersistentDataContainer& container);
    // Removes the variable and stores its pending changes. Returns false if it wasn't found.
    bool RemovePersistentDataContainer(IPersistentDataContainer& container);

    // Returns the serialized value for a save ID, or null. Loads the file at the first call.
    const std::string* FindData(const std::string& saveID);
    // Returns the serialized value that the entry had in the previous save, or null.
    std::optional<std::string> FindPreviousData(const std::string& saveID) const;
    // Removes the entry, so that the value from the cloud can replace it.
    void ForgetData(const std::string& saveID) { Data().items.erase(saveID); }
    // Copies an entry that couldn't be read to the ID with the suffix ".bkp", before it is overwritten. An earlier copy is kept instead.
    void BackupData(const std::string& saveID);

    // Deletes an entry that no variable uses. Returns false if it is in use or doesn't exist.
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
