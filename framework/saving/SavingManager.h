#pragma once

#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/game/IApplicationQuitHandler.h"
#include "framework/core/game/IOnEndOfFrameHandler.h"
#include "framework/core/game/IService.h"
#include "framework/core/game/IUpdateHandler.h"
#include "framework/saving/ADataStorage.h"
#include "framework/saving/DirtyFlag.h"

namespace Orvo::Saving {

// When a storage is due to be written by itself.
enum class SavingTime { None = 0, ApplicationPaused = 1, OneSecond = 2, EndOfFrame = 3 };

// A storage whose save object says by its dirty flag how soon it must be written.
class AJsonDocDataStorageDirty : public AJsonDocDataStorage, public IDirtyFlag {
public:
    void SetDirty(DirtyFlag flag = DirtyFlag::OnApplicationPause) override { DirtyObject().SetDirty(flag); }
    void ClearDirty() override { DirtyObject().ClearDirty(); }
    DirtyFlag DirtyFlagValue() const override { return DirtyObject().DirtyFlagValue(); }

    SavingTime CurrentSavingTime() const { return _savingTime; }
    double DueAt() const { return _dueAt; }  // by the real clock, while it waits for its second
    bool ServerSync() const { return _serverSync; }
    // Whether there is anything that the file doesn't hold yet.
    bool HasChanges() { return IsBusy() || IsDirty(); }
    // Returns when the file holds everything.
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
    void SetSavingTime(SavingTime time);
    // It stays pending when that fails, and has another turn in a second.
    void SaveOrRetry(bool inBackground);

    bool _isInitialized = false;
    bool _serverSync;
    SavingTime _savingTime = SavingTime::None;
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

// Writes each storage at the moment that it asks for, from the game's frame, its pause and its end. One that can't be
// written stays pending and disturbs no other.
class SavingManager : public Core::AEndOfFrameHandler,
                      public virtual Core::IService,
                      public Core::IUpdateHandler,
                      public Core::IApplicationPauseHandler,
                      public Core::IApplicationQuitHandler {
public:
    static SavingManager& Instance();

    // What becomes due during the game is written on another thread, so that no frame waits for the disk. For the real game;
    // tests like to find the file when the frame is over.
    static inline bool WritesInBackground = false;

    std::vector<AJsonDocDataStorageDirty*> DataStorages() const;
    // Whether something that the player did would be gone with the next start, since the device doesn't take it.
    bool KeepsNothing() const;
    // For the player who deletes the local save.
    void ClearDataStorages();
    // For another player, or none: with the files that nobody has read in this run. Whoever plays on sets WritesNothing too. The one that says
    // whose they are goes last, or what is left when somebody pulls the plug would be the next player's.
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
    void OnSavingTimeChange(AJsonDocDataStorageDirty& storage);
    // Every soft reboot brings another root, while the storages stay.
    void JoinGame();
    void ForEach(const std::function<void(AJsonDocDataStorageDirty&)>& visit);
    using IsDue = std::function<bool(const AJsonDocDataStorageDirty&)>;
    // Whether anything was written.
    bool SaveDue(const IsDue& isDue, bool inBackground);

    std::vector<AJsonDocDataStorageDirty*> _dataStorages;  // each leaves before it ends
};

}  // namespace Orvo::Saving
