#pragma once

#include "framework/saving/SavingManager.h"
#include "framework/saving/containers/APersistentDataContainer.h"

namespace Orvo::CloudSave {

// Something of the player's that has a mirror in the cloud, under its save ID.
class ADataContainerSyncObject : public Engine::Tracked {
public:
    ~ADataContainerSyncObject() override = default;

    virtual std::string SaveId() const = 0;
    // Whether this device has ever saved it, and can read it.
    virtual bool HasData() const = 0;
    // The text that the cloud gets; none, with an error in the log, when it can't be written.
    virtual std::optional<std::string> GetData() = 0;
    // Takes what the cloud has. What can't be read of it stays as it is here.
    virtual Saving::SaveRead LoadData(const std::string& serializedData) = 0;
    // The cloud's save has nothing of it, and so neither has the player.
    virtual void Reset() = 0;
    // Notices every change from now on.
    virtual void RegisterOnChangedHandler() = 0;

    // Whether its text may be another one than when it was last taken.
    bool IsDirty() const { return _isDirty; }
    void SetDirty(bool isDirty = true) { _isDirty = isDirty; }
    // Whether it may go on changing without a further word.
    virtual bool IsUnwritten() const = 0;

private:
    bool _isDirty = false;
};

class PersistentVariableContainerSyncObject : public ADataContainerSyncObject {
public:
    explicit PersistentVariableContainerSyncObject(Saving::APersistentDataContainer& container) : _container(&container) {}

    std::string SaveId() const override { return _container->SaveID(); }
    bool HasData() const override;
    std::optional<std::string> GetData() override;
    Saving::SaveRead LoadData(const std::string& serializedData) override;
    void Reset() override;
    void RegisterOnChangedHandler() override;
    bool IsUnwritten() const override { return _container->IsDirty(); }

private:
    Saving::DataContainerStorage* File() const;
    void OnDirtyChange(Saving::IPersistentDataContainer& container, Saving::DirtyFlag) { if (container.IsDirty()) SetDirty(); }

    Engine::Ref<Saving::APersistentDataContainer> _container;
};

class DataStorageSyncObject : public ADataContainerSyncObject {
public:
    explicit DataStorageSyncObject(Saving::AJsonDocDataStorageDirty& storage) : _dataStorage(&storage) {}

    std::string SaveId() const override { return _dataStorage->SaveID(); }
    bool HasData() const override { return _dataStorage->SaveFileExists(); }
    std::optional<std::string> GetData() override { return _dataStorage->ExternalSaveData(true); }
    Saving::SaveRead LoadData(const std::string& serializedData) override { return _dataStorage->ReplaceData(serializedData); }
    void Reset() override { _dataStorage->Clear(); }
    void RegisterOnChangedHandler() override { _dataStorage->OnSaved.AddListener({this, &DataStorageSyncObject::OnSaved}); }
    bool IsUnwritten() const override { return _dataStorage->IsDirty(); }

private:
    void OnSaved() { SetDirty(); }

    Engine::Ref<Saving::AJsonDocDataStorageDirty> _dataStorage;
};

}  // namespace Orvo::CloudSave
