#pragma once

#include <thread>

#include "engine/json/Json.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/saving/ASaveObject.h"
#include "framework/saving/Crypt.h"
#include "framework/saving/PersistenceProvider.h"
#include "framework/saving/SaveSerializer.h"

namespace Orvo::Saving {

// Keeps one save object in memory and in its file, encrypted when there is a password. It is usable as soon as it is made.
class AJsonDocDataStorage : public Engine::Tracked {
public:
    struct Options {
        std::string password;
        bool autoLoad = true;
        bool serverSync = false;  // takes part in the cloud save
        std::string extension = "dat";
        std::shared_ptr<IPersistenceProvider> provider;  // that of the file system where there is none
        std::shared_ptr<Engine::JsonSerializer> serializer;  // the one of all saves where there is none
    };

    ~AJsonDocDataStorage() override;

    // The player's saves are gone, and what this run still changes isn't written, until the game starts anew.
    static inline bool WritesNothing = false;

    const std::string& SaveID() const { return _saveID; }
    bool IsLocked() const { return _crypt.has_value(); }
    bool IsLoaded() const { return _isLoaded; }
    bool SaveFileExists() const { return _saveFileExists; }
    // Its file was damaged, and so was the one before it. Both are kept aside.
    bool IsLost() const { return _isLost; }
    // The device doesn't take it, mostly since it is full: what has changed since its last save would be gone with the next start.
    bool CantBeWritten() const { return _cantBeWritten; }
    bool IsDisposed() const { return !_provider; }
    // An asynchronous save or load is under way.
    bool IsBusy();
    // Waits for it. What follows from its work is done here, on the main thread. False when that was the end of the storage.
    bool Finish();
    virtual ASaveObject& BaseSaveObject() const = 0;

    // Fills the save object from its file; it keeps its defaults where there is none, or none that can be read.
    void Load();
    // False once it is disposed. An error leaves the last save as it was.
    bool Save();
    // The state of this moment is written on another thread. The callbacks come on the main thread, when it went well. False
    // while another one is under way.
    bool SaveAsync(ASaveObject::SavedCallback callback = {});
    bool LoadAsync(ASaveObject::SavedCallback callback = {});

    // Back to the defaults, in the file too.
    void Clear();
    // The file goes, and the save object has its defaults. What was still to be written is forgotten.
    void DeleteData();
    // False when that was the end of the storage.
    bool WriteDefaults();

    std::string GetIndentedJsonString() const;
    // The text that Save would write.
    std::string ExternalSaveData(bool disableEncryption = false, bool indented = false) const;
    // False when it can't be decrypted; the save object is as it was then.
    bool ExternalLoadData(std::string_view data, bool disableEncryption = false);
    // Takes another state in place of its own, such as that of the cloud, and saves it. What can't be read of it stays as it was.
    SaveRead ReplaceData(std::string_view json);
    // The value of a text member somewhere in the file, without touching the save object.
    std::optional<std::string> PreloadStringValue(std::string_view memberName) const;

    virtual void Dispose();

    Utils::SafeSignal<> OnSaved;
    Utils::SafeSignal<AJsonDocDataStorage&> OnDisposed;

    static std::filesystem::path GetFilePath(std::string_view saveID, std::string_view extension = "dat");

protected:
    // Returns the decrypted text of the save before the one that was loaded, or null if there is none or it is damaged.
    std::optional<std::string> PreviousSave() const;
    AJsonDocDataStorage(std::string saveID, Options options);
    void Initialize(bool autoLoad);
    // Before the text of a save is made.
    virtual void OnWriting() {}
    // What has changed until now is in the text. With an asynchronous save that is before it is in the file.
    virtual void OnWritten() {}
    // And this is when it never got there.
    virtual void OnWriteFailed() {}
    // All that there was is to be forgotten, and then it is.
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
    // Leaves out what can't be read, with an error in the log, and says whether that was nothing.
    bool Populate(const Engine::Json& tree);
    Engine::JsonSerializer& Serializer() const;
    bool MayStart(std::string_view operation);
    // If the device has no thread left, does the work before it returns.
    void StartThread(std::function<void()> work, std::function<void(bool hasWorked)> finish);
    void AnnounceSaved();

    std::string _saveID;
    std::shared_ptr<IPersistenceProvider> _provider;
    std::shared_ptr<Engine::JsonSerializer> _serializer;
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
