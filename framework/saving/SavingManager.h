#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/game/IApplicationQuitHandler.h"
#include "framework/core/game/IOnEndOfFrameHandler.h"
#include "framework/core/game/IService.h"
#include "framework/core/game/IUpdateHandler.h"
#include "framework/saving/ADataStorage.h"
#include "framework/saving/DirtyFlag.h"

namespace Orvo::Saving {

// Defines when a storage is saved automatically.
enum class SavingTime { None = 0, ApplicationPaused = 1, OneSecond = 2, EndOfFrame = 3 };

// A storage that is saved automatically according to the dirty flag of its save object.
class AJsonDocDataStorageDirty : public AJsonDocDataStorage, public IDirtyFlag {
public:
    void SetDirty(DirtyFlag flag = DirtyFlag::OnApplicationPause) override { DirtyObject().SetDirty(flag); }
    void ClearDirty() override { DirtyObject().ClearDirty(); }
    DirtyFlag DirtyFlagValue() const override { return DirtyObject().DirtyFlagValue(); }

    SavingTime CurrentSavingTime() const;
    // Time of the next save, in seconds of real time since the start of the program; only used for SavingTime::OneSecond.
    double DueAt() const { return _dueAt; }
    bool ServerSync() const { return _serverSync; }
    // Returns true if the file doesn't contain the current state yet.
    bool HasChanges() { return IsBusy() || IsDirty(); }
    // Saves all changes before it returns.
    void SaveChanges();
    void Dispose() override;

protected:
    AJsonDocDataStorageDirty(std::string saveID, const Options& options);
    void InitializeDirty(bool autoLoad);
    void OnWritten() override { ClearDirty(); }
    void OnWriteFailed() override { SetDirty(DirtyFlag::WithinOneSecond); }
    virtual ASaveObjectDirty& DirtyObject() const = 0;

private:
    friend class SavingManager;
    void OnDirtyFlagChange(ASaveObjectDirty& saveObject, DirtyFlag previous);
    // Saves the storage. If that fails, throws and tries again after one second.
    void SaveOrRetry(bool inBackground);

    bool _isInitialized = false;
    bool _serverSync;
    double _dueAt = 0;
};

template <class T>
class JsonDocDataStorageDirty : public AJsonDocDataStorageDirty {
public:
    explicit JsonDocDataStorageDirty(std::string saveID, const Options& options = {}) : AJsonDocDataStorageDirty(std::move(saveID), options) {
        InitializeDirty(options.autoLoad);
    }
    ~JsonDocDataStorageDirty() override { Dispose(); }

    T& Data() { return _data; }
    ASaveObject& BaseSaveObject() const override { return _data; }

private:
    ASaveObjectDirty& DirtyObject() const override { return _data; }
    mutable T _data;
};

// Saves each storage at the time that it requires: one second after a change, at the end of a frame, when the game is paused or when it ends. If a
// storage can't be saved, it is tried again later, and the others are still saved.
class SavingManager : public Core::AEndOfFrameHandler,
                      public virtual Core::IService,
                      public Core::IUpdateHandler,
                      public Core::IApplicationPauseHandler,
                      public Core::IApplicationQuitHandler {
public:
    static SavingManager& Instance();

    // If true, saves during the game are written on another thread, so that frames don't wait for the disk. Disabled in tests, which expect
    // the file at the end of the frame.
    static inline bool WritesInBackground = false;

    std::vector<AJsonDocDataStorageDirty*> DataStorages() const;
    // Returns true if any storage is saved at the end of this frame.
    bool IsSavingSoon() const;
    // Returns true if the last save of any storage has failed, so that progress would be lost if the game ended now.
    bool HasFailedSave() const;
    // Resets all storages to their defaults, for a player who deletes the local save.
    void ClearDataStorages();
    // Deletes all save files, including those that weren't read in this run, before another player uses the device. Pass the storage that contains
    // the ID of their owner as `last`. It is deleted after all others, so that the remaining files still belong to the old player if the device loses
    // power in the meantime. If the game continues afterwards, set WritesNothing.
    void DeleteSaves(AJsonDocDataStorageDirty* last = nullptr);

    Engine::Signal<AJsonDocDataStorageDirty&> OnDataStorageAdded;
    Engine::Signal<AJsonDocDataStorageDirty&> OnDataStorageRemoved;

    void OnUpdate() override;
    void OnEndOfFrame() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

private:
    friend class AJsonDocDataStorageDirty;
    SavingManager();
    void Add(AJsonDocDataStorageDirty& storage);
    void Remove(AJsonDocDataStorageDirty& storage);
    // Registers the manager as a service again after each soft reboot.
    void JoinGame();
    void ForEach(const std::function<void(AJsonDocDataStorageDirty&)>& visit);
    using IsDue = std::function<bool(const AJsonDocDataStorageDirty&)>;
    // Saves all storages for which isDue returns true. Returns true if at least one storage was saved.
    bool SaveDue(const IsDue& isDue, bool inBackground);

    std::vector<AJsonDocDataStorageDirty*> _dataStorages;  // each storage removes itself before it is destroyed
};

}  // namespace Orvo::Saving
