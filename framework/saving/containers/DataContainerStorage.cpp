/*
 * Keeps the serialized values of one save file in memory and updates them from the registered
 * variables. A changed variable reaches its entry through WriteEntry, either when the file is
 * saved or when the variable is removed. Reading goes the other way, through FindData, which loads
 * the file on first use. Several variables can share an ID and therefore one entry. Loops that
 * serialize or reset variables run over a copied list, since listeners called on the way may
 * register or remove variables.
 */
#include "framework/saving/containers/DataContainerStorage.h"

#include <ranges>

#include "engine/objects/Object.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Saving {

// The key "D" is part of the file format, so existing files can only be read while it stays the
// same.
void DataContainerStorageSO::Describe(Engine::TypeBuilder<DataContainerStorageSO>& type) { type.Saved("D", &DataContainerStorageSO::items); }

DataContainerStorage::DataContainerStorage(std::string saveID, const Options& options) : JsonDocDataStorageDirty(std::move(saveID), options) {}

static auto ToList(auto first, auto end) {
    auto containers = std::views::values(std::ranges::subrange(first, end));
    return std::vector(containers.begin(), containers.end());
}

DataContainerStorage::Containers DataContainerStorage::AllContainers() const { return ToList(_containers.begin(), _containers.end()); }
DataContainerStorage::Containers DataContainerStorage::ContainersOf(const std::string& saveID) const {
    return ToList(_containers.lower_bound(saveID), _containers.upper_bound(saveID));
}

// Returns 0 for a container that isn't an engine object, so that the warning about duplicates can
// still be logged.
static int InstanceId(IPersistentDataContainer& container) {
    auto* object = Engine::As<Engine::Object>(&container);
    return object ? object->InstanceId() : 0;
}

void DataContainerStorage::AddPersistentDataContainer(IPersistentDataContainer& container) {
    std::string id = container.SaveID();
    if (id.empty()) {
        throw std::invalid_argument(fmt::format("Trying to add IPersistentDataContainer with null or empty ID to storage '{}'", SaveID()));
    }
    for (const auto& other : ContainersOf(id)) {
        // A second entry for the same object would outlive RemovePersistentDataContainer, which
        // erases just one.
        if (other == &container) {
            return Debug::LogWarning(LogInfo() + ".AddPersistentDataContainer()  - Trying to add container which was already added. ID:" + id);
        }
        if (!other) continue;
        Debug::LogWarning(fmt::format(
            "{}.AddPersistentDataContainer() — duplicate SO instance for SaveID '{}'. Existing entity ID: {}, new entity ID: {}. Both will register "
            "against the same storage entry (soft-alias). This typically means the asset is loaded twice (Fetchables + a direct serialized ref). "
            "Editor-only tolerance — fix the duplicate-load before shipping.",
            LogInfo(), id, InstanceId(*other), InstanceId(container)));
    }
    // A multimap keeps equal keys in the order of insertion. If two variables with the same ID are
    // both dirty, OnWriting therefore writes the later one last, and its value stays in the entry.
    _containers.emplace(std::move(id), &container);
}

bool DataContainerStorage::RemovePersistentDataContainer(IPersistentDataContainer& container) {
    // Compares addresses, since other variables can have the same ID. The ID must still be the one
    // used for registration, or the entry isn't found.
    auto [entry, end] = _containers.equal_range(container.SaveID());
    while (entry != end && entry->second != &container) ++entry;
    if (entry == end) {
        Debug::LogWarning(fmt::format("{}.RemovePersistentDataContainer()  - Container with ID:{} not found", LogInfo(), container.SaveID()));
        return false;
    }
    _containers.erase(entry);
    // OnWriting no longer reaches the variable after the erase, so its pending value has to go
    // into the items now.
    if (container.IsDirty()) WriteEntry(container);
    return true;
}

void DataContainerStorage::EnsureLoaded() {
    if (!IsLoaded()) Load();
}

// An entry without a value counts as missing. The pointer refers to the text inside the items, so
// don't keep it across a change to them.
const std::string* DataContainerStorage::FindData(const std::string& saveID) {
    EnsureLoaded();
    auto item = Data().items.find(saveID);
    return item != Data().items.end() && item->second ? &*item->second : nullptr;
}

// Parses the previous save into a temporary object at each call, so the current items stay
// untouched.
std::optional<std::string> DataContainerStorage::FindPreviousData(const std::string& saveID) const {
    DataContainerStorageSO previous;
    std::optional<std::string> json = PreviousSave();
    if (json) Engine::Guarded(LogInfo() + "Reading the previous save", [&] { SaveSerializer::Global().Populate(*json, previous); });
    auto item = previous.items.find(saveID);
    return item != previous.items.end() ? item->second : std::nullopt;
}

void DataContainerStorage::BackupData(const std::string& saveID) {
    // Copies the text first, because `data` points into the same map that emplace changes.
    if (const std::string* data = FindData(saveID)) Data().items.emplace(saveID + ".bkp", std::string(*data));
}

void DataContainerStorage::OnWriting() {
    EnsureLoaded();
    // Repeats up to 3 times, since listeners may change other variables while one is written. A variable that can't be written has the flag
    // Manual and isn't tried again here.
    auto isChanged = [](const auto& container) { return container && container->DirtyFlagValue() > DirtyFlag::Manual; };
    // The first round always runs and includes variables with the flag Manual. Example: if writing
    // B makes a listener raise the flag of A above Manual after A had its turn, the second round
    // writes A.
    for (int round = 0; round == 0 || (round < 3 && std::ranges::any_of(std::views::values(_containers), isChanged)); ++round) {
        for (const auto& container : AllContainers()) {
            if (container && container->IsDirty()) WriteEntry(*container);
        }
    }
}

void DataContainerStorage::WriteEntry(IPersistentDataContainer& container) {
    EnsureLoaded();
    std::optional<std::string> data = container.TrySerializeData();
    // Must come before SetDirty below, which ignores a flag that isn't higher than the current
    // one. Without the reset, a failed variable would keep a flag above Manual, and OnWriting
    // would repeat its rounds for it.
    container.ClearDirty();
    if (data) Data().items[container.SaveID()] = std::move(data);
    else container.SetDirty(DirtyFlag::Manual);  // keeps the old entry and tries again with the next save
}

bool DataContainerStorage::DeleteUnusedEntry(const std::string& saveID, DirtyFlag flag) {
    // References that have become null don't count as use.
    if (std::ranges::any_of(ContainersOf(saveID), [](const auto& container) { return container != nullptr; })) {
        Debug::LogWarning(fmt::format(
            "{}.DeleteDataContainer() - Container for '{}' already exists. This method only deletes data which is not being used anymore.", LogInfo(),
            saveID));
        return false;
    }
    EnsureLoaded();
    if (Data().items.erase(saveID) == 0) return false;
    SetDirty(flag);
    return true;
}

void DataContainerStorage::DeleteUnusedEntries(std::span<const std::string> saveIDs, DirtyFlag flag) {
    // Passes NoChange for the single entries, so that the requested flag is raised once, after the
    // last deletion.
    for (const std::string& saveID : saveIDs) DeleteUnusedEntry(saveID, DirtyFlag::NoChange);
    if (!saveIDs.empty()) SetDirty(flag);
}

void DataContainerStorage::OnClearing() {
    // Resets the dirty flags, so that the values from before the reset aren't written to the cleared file.
    for (const auto& container : AllContainers()) {
        if (container) container->ClearDirty();
    }
}

void DataContainerStorage::OnCleared() {
    std::string action = LogInfo() + "Resetting saved data";  // created before the loop, since a listener may destroy this object
    for (const auto& container : AllContainers()) {
        // Guards each variable separately, so that a failure in one doesn't keep the others from
        // being reset.
        if (container) Engine::Guarded(action, [&] { container->StartOver(); });
    }
}

void DataContainerStorage::Dispose() {
    // The destructor calls Dispose again after an explicit call, which then ends here.
    if (IsDisposed()) return;
    // Has to run before the containers are cleared, since OnWriting serializes the variables in
    // that list. A failed write doesn't stop the disposal.
    Engine::Guarded(LogInfo() + "Writing the last changes", [&] { SaveChanges(); });
    _containers.clear();
    JsonDocDataStorageDirty::Dispose();
}

}  // namespace Orvo::Saving
