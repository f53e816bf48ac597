#pragma once

#include "framework/saving/SavingManager.h"
#include "services/cloud/CloudSaveVariable.h"

namespace Orvo::CloudSave {

// Something of the player's that has a mirror in the cloud, under its save ID.
class ADataContainerSyncObject : public Engine::Tracked {
public:
    ~ADataContainerSyncObject() override = default;

    virtual std::string SaveId() const = 0;
    // The text that the cloud gets; none, with an error in the log, when it can't be written.
    virtual std::optional<std::string> GetData() = 0;
    // Takes what the cloud has. What can't be read of it stays as it is here.
    virtual Saving::SaveRead LoadData(const std::string& serializedData) = 0;
    // The cloud's save has nothing of it, and so neither has the player.
    virtual void Reset() = 0;
    // Notices every change from now on.
    virtual void RegisterOnChangedHandler() = 0;

    // Whether something has changed here that the cloud doesn't have.
    bool IsDirty() const { return _isDirty; }
    void SetIsDirty(bool isDirty) { _isDirty = isDirty; }

protected:
    explicit ADataContainerSyncObject(CloudSaveVariable& metadata) : _metadata(&metadata) {}
    // Remembered as a change of this moment, as urgently as the change itself.
    void Change(Saving::DirtyFlag changeFlag);

private:
    bool _isDirty = false;
    Engine::Ref<CloudSaveVariable> _metadata;
};

class PersistentVariableContainerSyncObject : public ADataContainerSyncObject {
public:
    PersistentVariableContainerSyncObject(Saving::IPersistentDataContainer& container, CloudSaveVariable& metadata)
        : ADataContainerSyncObject(metadata), _container(&container) {}

    std::string SaveId() const override { return _container->SaveID(); }
    std::optional<std::string> GetData() override;
    Saving::SaveRead LoadData(const std::string& serializedData) override;
    void Reset() override;
    void RegisterOnChangedHandler() override;

private:
    void OnDirtyChange(Saving::IPersistentDataContainer& container, Saving::DirtyFlag previous);

    Engine::Ref<Saving::IPersistentDataContainer> _container;
    std::optional<std::string> _sentUnwritten;  // what the cloud got before the variable's own file did
};

class DataStorageSyncObject : public ADataContainerSyncObject {
public:
    DataStorageSyncObject(Saving::AJsonDocDataStorageDirty& storage, CloudSaveVariable& metadata)
        : ADataContainerSyncObject(metadata), _dataStorage(&storage) {}

    std::string SaveId() const override { return _dataStorage->SaveID(); }
    std::optional<std::string> GetData() override { return _dataStorage->ExternalSaveData(true); }
    Saving::SaveRead LoadData(const std::string& serializedData) override { return _dataStorage->ReplaceData(serializedData); }
    void Reset() override { _dataStorage->Clear(); }
    void RegisterOnChangedHandler() override;

private:
    void OnSaved() { Change(Saving::DirtyFlag::OnEndOfFrame); }

    Engine::Ref<Saving::AJsonDocDataStorageDirty> _dataStorage;
};

}  // namespace Orvo::CloudSave
