#pragma once

#include <thread>

#include "engine/json/Json.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/saving/ASaveObject.h"
#include "framework/saving/Crypt.h"
#include "framework/saving/PersistenceProvider.h"
#include "framework/saving/SaveSerializer.h"

namespace Orvo::Saving {

// Keeps one save object in memory and in its file. The file is encrypted if there is a password. The constructor loads the file, unless
// autoLoad is false.
class AJsonDocDataStorage : public Engine::Tracked {
public:
    struct Options {
        std::string password;
        bool autoLoad = true;
        bool serverSync = false;  // if true, the data is also stored in the cloud save
        std::string extension = "dat";
        std::shared_ptr<IPersistenceProvider> provider;         // stores the text; if null, it is stored in a file in the folder of saves
        std::shared_ptr<Engine::JsonSerializer> serializer;     // if null, SaveSerializer::Global() is used
        std::shared_ptr<const DataSheetDictionary> dataSheets;  // the data sheets to which the save can refer, except definitions
    };

    ~AJsonDocDataStorage() override;

    // If true, Save does nothing until the next soft reboot (a restart of the game without ending the program). Set after the player's saves were
    // deleted, so that the game doesn't write them again.
    static inline bool WritesNothing = false;

    const std::string& SaveID() const { return _saveID; }
    bool IsLocked() const { return _crypt.has_value(); }
    bool IsLoaded() const { return _isLoaded; }
    bool SaveFileExists() const { return _saveFileExists; }
    // Returns true if the last load found a damaged file and no readable previous save, and the data wasn't replaced or deleted since. The damaged
    // file is kept as a backup.
    bool IsLost() const { return _isLost; }
    // Returns true if the last save failed, usually because the device is full. Changes since the last successful save would be lost if the
    // game ended now.
    bool CantBeWritten() const { return _cantBeWritten; }
    bool IsDisposed() const { return !_provider; }
    // Returns true while an asynchronous save or load is running. If it has just ended, calls its callbacks, which can destroy the storage.
    bool IsBusy();
    // Waits for the asynchronous save or load, and then calls its callbacks on this thread. Returns false if a callback destroyed the storage.
    bool Finish();
    virtual ASaveObject& BaseSaveObject() const = 0;

    // Reads the file into the save object. If the file is missing or damaged, reads the previous save instead. Members that can't be read have their
    // defaults.
    void Load();
    // Writes the save object to the file. Returns false if the storage is disposed. If writing fails, throws and keeps the last save.
    bool Save();
    // Writes the current state on another thread. If that succeeds, the callback is called on the main thread. Returns false if another operation is
    // still running or the storage is disposed.
    bool SaveAsync(ASaveObject::SavedCallback callback = {});
    bool LoadAsync(ASaveObject::SavedCallback callback = {});

    // Resets the save object and its file to the defaults.
    void Clear();
    // Deletes the file and resets the save object to its defaults. Pending changes aren't written.
    void DeleteData();
    // Resets the save object to its defaults, but not the file. Returns false if a callback destroyed the storage.
    bool WriteDefaults();

    std::string GetIndentedJsonString() const;
    // Returns the text that Save would write.
    std::string ExternalSaveData(bool disableEncryption = false, bool indented = false) const;
    // Reads a text into the save object. If it can't be decrypted or isn't JSON, returns false and changes nothing.
    bool ExternalLoadData(std::string_view data, bool disableEncryption = false);
    // Replaces the data by another save, such as the one from the cloud, and saves it. Members that can't be read keep their current values.
    SaveRead ReplaceData(std::string_view json);
    // Reads a single string member from the file, without changing the save object. The member can be at any depth. Returns nullopt if it isn't
    // found.
    std::optional<std::string> PreloadStringValue(std::string_view memberName) const;

    virtual void Dispose();

    Utils::SafeSignal<> OnSaved;
    Utils::SafeSignal<AJsonDocDataStorage&> OnDisposed;

    static std::filesystem::path GetFilePath(std::string_view saveID, std::string_view extension = "dat");

protected:
    // Returns the decrypted text of the save before the one that was loaded, or null if there is none or it can't be decrypted.
    std::optional<std::string> PreviousSave() const;
    AJsonDocDataStorage(std::string saveID, Options options);
    void Initialize(bool autoLoad);
    // Called before the save object is converted to text.
    virtual void OnWriting() {}
    // Called when the text contains all changes. In an asynchronous save, the text isn't in the file yet.
    virtual void OnWritten() {}
    // Called if an asynchronous save has failed after OnWritten.
    virtual void OnWriteFailed() {}
    // Called before and after the data is reset to its defaults.
    virtual void OnClearing() {}
    virtual void OnCleared() {}

    std::string LogInfo() const;

private:
    std::string ToText(bool indented) const;
    std::optional<std::string> Decrypt(std::string_view text) const;
    bool TryRead(std::string_view stored);
    void ReadBroken(std::string_view stored);
    bool ReadPrevious();
    void LoadFrom(const std::optional<std::string>& stored);
    void FinishLoading();
    // Reads the tree into the save object. Members that can't be read are skipped with an error in the log. Returns true if all members were read.
    bool Populate(const Engine::Json& tree);
    Engine::JsonSerializer Serializer() const;
    bool MayStart(std::string_view operation);
    // Runs `work` on a new thread and then calls `finish` on the main thread. If the device can't start a thread, runs `work` immediately.
    void StartThread(std::function<void()> work, std::function<void(bool hasWorked)> finish);
    void AnnounceSaved();

    std::string _saveID;
    std::shared_ptr<IPersistenceProvider> _provider;
    std::shared_ptr<Engine::JsonSerializer> _serializer;
    std::shared_ptr<const DataSheetDictionary> _dataSheets;
    std::optional<Crypt> _crypt;
    bool _isLoaded = false;
    bool _saveFileExists = false;
    bool _isLost = false;
    bool _cantBeWritten = false;
    struct Operation {
        std::thread thread;
        std::atomic<bool> isDone = false;
        std::exception_ptr failure;
        std::function<void(bool hasWorked)> finish;
    };
    std::shared_ptr<Operation> _operation;
};

template <class T>
class JsonDocDataStorage : public AJsonDocDataStorage {
public:
    explicit JsonDocDataStorage(std::string saveID, Options options = {}) : AJsonDocDataStorage(std::move(saveID), options) {
        Initialize(options.autoLoad);
    }

    T& Data() { return _data; }
    ASaveObject& BaseSaveObject() const override { return _data; }

protected:
    struct LoadLater {};
    JsonDocDataStorage(std::string saveID, const Options& options, LoadLater) : AJsonDocDataStorage(std::move(saveID), options) {}

private:
    mutable T _data;
};

}  // namespace Orvo::Saving
