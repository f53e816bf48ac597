#include "services/cloud/SyncObjects.h"

#include "framework/core/text/Debug.h"

namespace Orvo::CloudSave {

using Saving::DirtyFlag;

void ADataContainerSyncObject::SetIsDirty(bool isDirty, DirtyFlag changeFlag) {
    _isDirty = isDirty;
    OnDirtyChanged.Dispatch(*this);
    if (isDirty && _metadata) _metadata->GetValue()->TrySetLocalSaveTimestamp(SaveId(), changeFlag);
}

std::optional<std::string> PersistentVariableContainerSyncObject::GetData() {
    std::optional<std::string> data = _container->TrySerializeData();
    if (!data) Debug::LogError("Couldn't serialize data");
    _sentUnwritten = _container->IsDirty() ? data : std::nullopt;
    return data;
}

Saving::SaveRead PersistentVariableContainerSyncObject::LoadData(const std::string& serializedData) {
    return _container->TryLoadDataFromExternalString(serializedData, DirtyFlag::OnEndOfFrame);
}

void PersistentVariableContainerSyncObject::RegisterOnChangedHandler() {
    _container->OnDirtyChangeEvent.AddUnique({this, &PersistentVariableContainerSyncObject::OnDirtyChange});
}

void PersistentVariableContainerSyncObject::OnDirtyChange(Saving::IPersistentDataContainer& container, DirtyFlag) {
    if (container.IsDirty()) return SetIsDirty(true, container.DirtyFlagValue());
    // A variable that is dirty already says nothing of a further change, so what is written now may be newer than what was sent.
    std::optional<std::string> sent = std::exchange(_sentUnwritten, std::nullopt);
    if (sent && sent != container.TrySerializeData()) SetIsDirty(true, DirtyFlag::OnEndOfFrame);
}

void DataStorageSyncObject::RegisterOnChangedHandler() { _dataStorage->OnSaved.AddListener({this, &DataStorageSyncObject::OnSaved}); }

}  // namespace Orvo::CloudSave
