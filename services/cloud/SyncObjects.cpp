/*
 * Connects a data container to the cloud save, whether or not its data has an entry in a storage
 * file. The container's change event marks the object dirty, and the text to upload comes from the
 * file or, if that is outdated, from the container.
 */
#include "services/cloud/SyncObjects.h"

#include "framework/core/text/Debug.h"
#include "framework/saving/containers/DataContainerStorage.h"

namespace Orvo::CloudSave {

using Saving::DirtyFlag;

Saving::DataContainerStorage* PersistentVariableContainerSyncObject::File() const {
    auto* definition = _container->ContainerDefinition();
    return definition ? &definition->Storage() : nullptr;
}

// Without a file there is no entry that could be missing, so the data always counts as present.
bool PersistentVariableContainerSyncObject::HasData() const { return !File() || _container->IsStored(); }

// Returns the data as text. If nothing has changed since the file was written, takes the text from the file, so that the variable needn't be loaded.
std::optional<std::string> PersistentVariableContainerSyncObject::GetData() {
    const std::string* written = File() && !IsUnwritten() ? File()->FindData(SaveId()) : nullptr;
    if (written) return *written;
    std::optional<std::string> data = _container->TrySerializeData();
    if (!data) Debug::LogError("Couldn't serialize data");
    return data;
}

Saving::SaveRead PersistentVariableContainerSyncObject::LoadData(const std::string& serializedData) {
    return _container->TryLoadDataFromExternalString(serializedData, DirtyFlag::OnEndOfFrame);
}

void PersistentVariableContainerSyncObject::Reset() {
    if (!File()) return;
    // Must be asked before ForgetData, because the answer decides whether the container starts
    // over. One whose value wasn't valid only loses its entry.
    bool wasRead = _container->IsValueValid();
    _container->ForgetData();
    File()->DeleteUnusedEntry(SaveId(), DirtyFlag::OnEndOfFrame);
    if (wasRead) _container->StartOver();
}

void PersistentVariableContainerSyncObject::RegisterOnChangedHandler() {
    _container->OnDirtyChangeEvent.AddUnique({this, &PersistentVariableContainerSyncObject::OnDirtyChange});
}

}  // namespace Orvo::CloudSave
