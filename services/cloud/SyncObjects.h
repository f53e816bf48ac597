#pragma once

#include "framework/saving/SavingManager.h"
#include "framework/saving/containers/APersistentDataContainer.h"

namespace Orvo::CloudSave {

// A part of the player's save that is uploaded, identified by its save ID.
class ADataContainerSyncObject : public Engine::Tracked {
public:
    ~ADataContainerSyncObject() override = default;

    virtual std::string SaveId() const = 0;
    // Returns whether this device has readable data for this part of the save.
    virtual bool HasData() const = 0;
    // Returns the text to upload. Logs an error and returns null if the data can't be serialized.
    virtual std::optional<std::string> GetData() = 0;
    // Replaces the data by that in the text, which comes from the cloud. Members that can't be read keep their value.
    virtual Saving::SaveRead LoadData(const std::string& serializedData) = 0;
    // Resets the data, because the save in the cloud doesn't contain it.
    virtual void Reset() = 0;
    // Starts to track changes.
    virtual void RegisterOnChangedHandler() = 0;

    // Returns whether the text may have changed since it was last read.
    bool IsDirty() const { return _isDirty; }
    void SetDirty(bool isDirty = true) { _isDirty = isDirty; }
    // Returns whether the data has changed since it was last written to the device. Until it is written, further changes don't set IsDirty.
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
    void OnDirtyChange(Saving::IPersistentDataContainer& container, Saving::DirtyFlag) {
        if (container.IsDirty()) SetDirty();
    }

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
