#pragma once

#include "framework/saving/SavingManager.h"
#include "framework/saving/containers/APersistentDataContainer.h"

namespace Orvo::CloudSave {

// What has become of something since the cloud got it.
enum class Change {
    None = 0,
    Clockwork = 1,  // it has changed by itself, as timers do. That goes along with the next deed, and makes no save newer
    Deed = 2        // the player has done it
};

// Something of the player's that has a mirror in the cloud, under its save ID.
class ADataContainerSyncObject : public Engine::Tracked {
public:
    ~ADataContainerSyncObject() override = default;

    virtual std::string SaveId() const = 0;
    // Whether this device has ever saved it.
    virtual bool HasData() const = 0;
    // The text that the cloud gets; none, with an error in the log, when it can't be written.
    virtual std::optional<std::string> GetData() = 0;
    // Takes what the cloud has. What can't be read of it stays as it is here.
    virtual Saving::SaveRead LoadData(const std::string& serializedData) = 0;
    // The cloud's save has nothing of it, and so neither has the player.
    virtual void Reset() = 0;
    // Notices every change from now on.
    virtual void RegisterOnChangedHandler() = 0;

    Change Changed() const { return _change; }
    void AddChange(Change change) { _change = std::max(_change, change); }
    Change TakeChange() { return std::exchange(_change, Change::None); }

protected:
    // Told of each deed, and how soon it must be saved.
    using DeedListener = Engine::Action<Saving::DirtyFlag>;
    explicit ADataContainerSyncObject(DeedListener onDeed) : _onDeed(std::move(onDeed)) {}
    void Notice(bool isClockwork, Saving::DirtyFlag flag);

private:
    Change _change = Change::None;
    DeedListener _onDeed;
};

class PersistentVariableContainerSyncObject : public ADataContainerSyncObject {
public:
    PersistentVariableContainerSyncObject(Saving::IPersistentDataContainer& container, DeedListener onDeed)
        : ADataContainerSyncObject(std::move(onDeed)), _container(&container) {}

    std::string SaveId() const override { return _container->SaveID(); }
    bool HasData() const override;
    std::optional<std::string> GetData() override;
    Saving::SaveRead LoadData(const std::string& serializedData) override;
    void Reset() override;
    void RegisterOnChangedHandler() override;

private:
    void OnDirtyChange(Saving::IPersistentDataContainer& container, Saving::DirtyFlag previous);

    Engine::Ref<Saving::IPersistentDataContainer> _container;
    bool _isClockwork = false;                  // what made it dirty
    std::optional<std::string> _sentUnwritten;  // what the cloud got before the variable's own file did
};

class DataStorageSyncObject : public ADataContainerSyncObject {
public:
    DataStorageSyncObject(Saving::AJsonDocDataStorageDirty& storage, DeedListener onDeed)
        : ADataContainerSyncObject(std::move(onDeed)), _dataStorage(&storage) {}

    std::string SaveId() const override { return _dataStorage->SaveID(); }
    bool HasData() const override { return _dataStorage->SaveFileExists(); }
    std::optional<std::string> GetData() override { return _dataStorage->ExternalSaveData(true); }
    Saving::SaveRead LoadData(const std::string& serializedData) override { return _dataStorage->ReplaceData(serializedData); }
    void Reset() override { _dataStorage->Clear(); }
    void RegisterOnChangedHandler() override;

private:
    void OnSaved() { Notice(_dataStorage->IsClockwork(), Saving::DirtyFlag::OnEndOfFrame); }

    Engine::Ref<Saving::AJsonDocDataStorageDirty> _dataStorage;
};

}  // namespace Orvo::CloudSave
