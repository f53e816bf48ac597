#include "services/cloud/SyncObjects.h"

#include "framework/core/text/Debug.h"
#include "framework/saving/containers/DataContainerStorage.h"

namespace Orvo::CloudSave {

using Saving::DirtyFlag;

void ADataContainerSyncObject::Notice(bool isClockwork, DirtyFlag flag) {
    AddChange(isClockwork ? Change::Clockwork : Change::Deed);
    if (!isClockwork) _onDeed(flag);
}

bool PersistentVariableContainerSyncObject::HasData() const {
    auto* container = dynamic_cast<Saving::APersistentDataContainer*>(_container.Get());
    return !container || !container->ContainerDefinition() || container->ContainerDefinition()->Storage().FindData(SaveId());
}

std::optional<std::string> PersistentVariableContainerSyncObject::GetData() {
    std::optional<std::string> data = _container->TrySerializeData();
    if (!data) Debug::LogError("Couldn't serialize data");
    _sentUnwritten = _container->IsDirty() ? data : std::nullopt;
    return data;
}

Saving::SaveRead PersistentVariableContainerSyncObject::LoadData(const std::string& serializedData) {
    Saving::SaveRead result = _container->TryLoadDataFromExternalString(serializedData, DirtyFlag::OnEndOfFrame);
    if (result != Saving::SaveRead::Nothing) _sentUnwritten = _container->TrySerializeData();
    return result;
}

void PersistentVariableContainerSyncObject::Reset() {
    auto* container = dynamic_cast<Saving::APersistentDataContainer*>(_container.Get());
    if (!container || !container->ContainerDefinition()) return;
    bool wasRead = container->IsValueValid();
    container->ForgetData();
    container->ContainerDefinition()->Storage().DeleteUnusedEntry(SaveId(), DirtyFlag::OnEndOfFrame);
    if (wasRead) container->StartAnew();
}

void PersistentVariableContainerSyncObject::RegisterOnChangedHandler() {
    _container->OnDirtyChangeEvent.AddUnique({this, &PersistentVariableContainerSyncObject::OnDirtyChange});
}

void PersistentVariableContainerSyncObject::OnDirtyChange(Saving::IPersistentDataContainer& container, DirtyFlag) {
    if (container.IsDirty()) {
        _isClockwork = container.IsClockwork() || Saving::Clockwork::IsRunning();
        return Notice(_isClockwork, container.DirtyFlagValue());
    }
    // A variable that is dirty already says nothing of a further change, so what is written now may be newer than what was sent.
    std::optional<std::string> sent = std::exchange(_sentUnwritten, std::nullopt);
    if (sent && sent != container.TrySerializeData()) Notice(_isClockwork, DirtyFlag::OnEndOfFrame);
}

void DataStorageSyncObject::RegisterOnChangedHandler() { _dataStorage->OnSaved.AddListener({this, &DataStorageSyncObject::OnSaved}); }

}  // namespace Orvo::CloudSave
