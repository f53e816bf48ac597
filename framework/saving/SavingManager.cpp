/*
 * Saves storages when the dirty flag of their save object demands it. A change of the flag reaches
 * the storage through a listener, which saves at once for Immediate or notes a due time for
 * WithinOneSecond. For the other times, SavingManager polls its list of storages from the update,
 * end of frame, pause and quit events of the game. A storage joins that list at the end of its
 * initialization and leaves it in Dispose, which first writes pending changes. Failed saves are
 * marked dirty again and retried.
 */
#include "framework/saving/SavingManager.h"

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/AssetLoading.h"
#include "framework/core/files/StandardPaths.h"
#include "framework/core/game/AGame.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Saving {

// Only raises the flag, so a weaker request can't delay a save that is already due earlier.
void ASaveObjectDirty::SetDirty(DirtyFlag flag) {
    if (flag > _dirtyFlag) Change(flag);
}

void ASaveObjectDirty::ClearDirty() {
    if (IsDirty()) Change(DirtyFlag::NoChange);
}

void ASaveObjectDirty::Change(DirtyFlag flag) {
    // The new value is set before listeners run, because they read it from the object. A listener
    // may also change the flag again: an Immediate save that succeeds clears it through OnWritten
    // during this call.
    DirtyFlag previous = std::exchange(_dirtyFlag, flag);
    _listeners.Call(*this, previous);
}

AJsonDocDataStorageDirty::AJsonDocDataStorageDirty(std::string saveID, const Options& options)
    : AJsonDocDataStorage(std::move(saveID), options), _serverSync(options.serverSync) {}

// Must be called from the constructor of the derived class, because DirtyObject is still pure
// virtual in the constructor of this one. The listener is added before Initialize, so that a flag
// set too early throws instead of being missed.
void AJsonDocDataStorageDirty::InitializeDirty(bool autoLoad) {
    DirtyObject().AddDirtyFlagChangeListener({this, &AJsonDocDataStorageDirty::OnDirtyFlagChange});
    Initialize(autoLoad);
    SavingManager::Instance().Add(*this);
    _isInitialized = true;
}

void AJsonDocDataStorageDirty::Dispose() {
    if (IsDisposed()) return;
    // Saves pending changes now, because a disposed storage can't be saved later.
    Engine::ObjectId self = Id();
    Engine::Guarded(LogInfo() + "Writing the last changes", [this] {
        // Changes marked Manual aren't written here, since their saving time is None.
        if (Finish() && CurrentSavingTime() != SavingTime::None) Save();
    });
    // Saving may have ended this object, and then its members must not be touched.
    if (self.HasEnded()) return;
    SavingManager::Instance().Remove(*this);
    DirtyObject().RemoveDirtyFlagChangeListener({this, &AJsonDocDataStorageDirty::OnDirtyFlagChange});
    AJsonDocDataStorage::Dispose();
}

void AJsonDocDataStorageDirty::OnDirtyFlagChange(ASaveObjectDirty& saveObject, DirtyFlag) {
    if (!_isInitialized) {
        throw std::logic_error("[JsonDocDataStorageDirty] Setting dirty flag before data storage is fully initialized. Perhaps SetDirty was called "
                               "in WriteDefaults() of the "
                               "SaveObject?");
    }
    // A second change within that second doesn't move the time, because SetDirty ignores an equal
    // flag. Changes at 12.0 and 12.8 seconds are both saved soon after 13.0.
    if (saveObject.DirtyFlagValue() == DirtyFlag::WithinOneSecond) _dueAt = Engine::Time::RealSinceStart() + 1;
    // Runs inside the SetDirty call, so its caller waits for the file and receives the exception
    // if saving fails.
    if (saveObject.DirtyFlagValue() == DirtyFlag::Immediate) SaveOrRetry(false);
}

SavingTime AJsonDocDataStorageDirty::CurrentSavingTime() const {
    switch (DirtyFlagValue()) {
        case DirtyFlag::NoChange:
        case DirtyFlag::Manual: return SavingTime::None;
        case DirtyFlag::OnApplicationPause: return SavingTime::ApplicationPaused;
        case DirtyFlag::WithinOneSecond: return SavingTime::OneSecond;
        default: return SavingTime::EndOfFrame;
    }
}

void AJsonDocDataStorageDirty::SaveOrRetry(bool inBackground) {
    // If the last save is still being written, waits for the next frame. All changes until then are written together.
    if (inBackground && IsBusy()) return;
    try {
        inBackground ? SaveAsync() : Save();
    } catch (...) {
        // Without this, a flag that is already WithinOneSecond would keep its past due time, and
        // the save would be retried at every update.
        ClearDirty();  // resets the flag, because SetDirty ignores flags that aren't higher than the current one
        SetDirty(DirtyFlag::WithinOneSecond);
        throw;
    }
}

void AJsonDocDataStorageDirty::SaveChanges() {
    // The flag is checked after Finish, because the end of a write changes it through OnWritten or
    // OnWriteFailed.
    if (Finish() && IsDirty()) Save();
}

SavingManager& SavingManager::Instance() {
    static auto& instance = *new SavingManager;  // never destroyed, since static storages may be destroyed later
    return instance;
}

SavingManager::SavingManager() {
    Core::AGame::GameBootingStarted().AddListener({this, &SavingManager::JoinGame});
    // Covers a manager that is first used when the game already exists and the event may have
    // passed.
    JoinGame();
}

// Saves changes that were made while managers were destroyed, because there are no updates until the next game root is created.
static void SaveOnReboot() { SavingManager::Instance().OnApplicationPause(true); }
static const Core::ExecuteOnReboot saveOnReboot(Core::RebootPhase::SaveDataClear + 1, SaveOnReboot);

static void WriteAgain() { AJsonDocDataStorage::WritesNothing = false; }
// Runs one phase after saveOnReboot, so that WritesNothing still applies to the save made there.
static const Core::ExecuteOnReboot writeAgain(Core::RebootPhase::SaveDataClear + 2, WriteAgain);

void SavingManager::JoinGame() {
    // The check is needed because both the constructor and the boot event can call this for the
    // same game.
    if (Core::AGame::HasInstance() && !Core::AGame::IsServiceRegisteredWith<SavingManager>(this)) Core::AGame::RegisterService<SavingManager>(this);
}

void SavingManager::Add(AJsonDocDataStorageDirty& storage) {
    _dataStorages.push_back(&storage);
    OnDataStorageAdded.Dispatch(storage);
}

void SavingManager::Remove(AJsonDocDataStorageDirty& storage) {
    // Signals only if the storage was in the list, so a repeated call has no effect.
    if (std::erase(_dataStorages, &storage) > 0) OnDataStorageRemoved.Dispatch(storage);
}

std::vector<AJsonDocDataStorageDirty*> SavingManager::DataStorages() const { return _dataStorages; }

bool SavingManager::IsSavingSoon() const {
    return std::ranges::any_of(_dataStorages, [](const auto* storage) { return storage->CurrentSavingTime() == SavingTime::EndOfFrame; });
}

bool SavingManager::HasFailedSave() const { return std::ranges::any_of(_dataStorages, &AJsonDocDataStorage::CantBeWritten); }

void SavingManager::ForEach(const std::function<void(AJsonDocDataStorageDirty&)>& visit) {
    // DataStorages returns a copy, so listeners can add or remove storages during the loop. Added
    // ones are visited at the next call.
    for (AJsonDocDataStorageDirty* storage : DataStorages()) {
        // Skips a storage that was removed by a listener while an earlier storage was visited.
        if (std::find(_dataStorages.begin(), _dataStorages.end(), storage) != _dataStorages.end()) visit(*storage);
    }
}

void SavingManager::ClearDataStorages() {
    ForEach([](AJsonDocDataStorageDirty& storage) { storage.Clear(); });
}

void SavingManager::DeleteSaves(AJsonDocDataStorageDirty* last) {
    auto deleteData = [](AJsonDocDataStorageDirty& storage) {
        // An exception for one storage is caught here, so the others are still deleted.
        Engine::Guarded("Deleting the save " + storage.SaveID(), [&] { storage.DeleteData(); });
    };
    ForEach([&](AJsonDocDataStorageDirty& storage) {
        if (&storage != last) deleteData(storage);
    });
    // Paths are collected before any file is removed, because changing a directory while iterating
    // over it gives unspecified results.
    std::vector<std::filesystem::path> leftovers;
    for (const auto& file : std::filesystem::directory_iterator(Utils::StandardPaths::SaveDataDirectory())) {
        std::filesystem::path kind = file.path().extension();
        // A ".new" file remains if the game was killed while saving.
        if (file.is_regular_file() && (kind == ".dat" || kind == ".old" || kind == ".bkp" || kind == ".new")) leftovers.push_back(file.path());
    }
    // Moves the files of `last` to the end. If its ID is "player", "town.old" is removed before
    // "player.old".
    std::ranges::partition(leftovers, [&](const auto& file) { return !last || file.stem() != last->SaveID(); });
    for (const auto& file : leftovers) std::filesystem::remove(file);
    if (last) deleteData(*last);
}

bool SavingManager::SaveDue(const IsDue& isDue, bool inBackground) {
    // Avoids copying the list in the many frames in which nothing is due.
    if (std::none_of(_dataStorages.begin(), _dataStorages.end(), [&](AJsonDocDataStorageDirty* storage) { return isDue(*storage); })) return false;
    bool anySaved = false;
    ForEach([&](AJsonDocDataStorageDirty& storage) {
        // Asks isDue again, because saving an earlier storage can change the flag of this one.
        if (isDue(storage)) anySaved |= Engine::Guarded("Writing the save " + storage.SaveID(), [&] { storage.SaveOrRetry(inBackground); });
    });
    if (inBackground && anySaved) Engine::LoadingTime::SpendAll();  // a phone can't save and load between two pictures without a visible delay
    return anySaved;
}

void SavingManager::OnUpdate() {
    double now = Engine::Time::RealSinceStart();
    SaveDue([now](const AJsonDocDataStorageDirty& storage) { return storage.CurrentSavingTime() == SavingTime::OneSecond && storage.DueAt() < now; },
            WritesInBackground);
}

void SavingManager::OnEndOfFrame() {
    SaveDue([](const AJsonDocDataStorageDirty& storage) { return storage.CurrentSavingTime() == SavingTime::EndOfFrame; }, WritesInBackground);
}

void SavingManager::OnApplicationPause(bool paused) {
    if (!paused) return;
    ForEach([](AJsonDocDataStorageDirty& storage) { storage.Finish(); });
    // Repeats up to 10 times, because saving one file can change another. The limit prevents an endless loop.
    auto isPending = [](const AJsonDocDataStorageDirty& storage) { return storage.CurrentSavingTime() != SavingTime::None; };
    // Writes on this thread, because the program may not continue after the pause. A round in
    // which nothing could be saved ends the loop, so a storage that keeps failing alone isn't
    // tried ten times.
    for (int round = 0; round < 10 && SaveDue(isPending, false); ++round) {
    }
}

void SavingManager::OnApplicationQuit() {
    OnApplicationPause(true);
    // Asked before the storages are disposed, because they leave the list then and their failures
    // would no longer be found.
    if (HasFailedSave()) Engine::Application::ExitStatus = 1;
    while (!_dataStorages.empty()) _dataStorages.back()->Dispose();
}

}  // namespace Orvo::Saving
