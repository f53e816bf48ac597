/*
 * Moves a save object between memory and a persistence provider as JSON text, which is encrypted
 * if there is a password. Loading resets the object to its defaults and then reads the stored
 * text, or the previous save if that text is missing or damaged. One asynchronous save or load can
 * run at a time: its worker thread leaves the save object alone, and Finish joins it and runs the
 * callbacks. Callbacks can destroy the storage, so methods take an ObjectId beforehand and ask
 * HasEnded before they touch members again.
 */
#include "framework/saving/ADataStorage.h"

#include <nlohmann/json.hpp>

#include "engine/objects/Names.h"
#include "framework/core/files/StandardPaths.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/JsonDocDataStorageUtils.h"

namespace Orvo::Saving {

// Returns false while no storage is attached, which is the case before Initialize and after
// Dispose.
bool ASaveObject::Save() { return _storage && _storage->Save(); }

bool ASaveObject::SaveAsync(SavedCallback callback) {
    if (_storage) return _storage->SaveAsync(std::move(callback));
    Debug::LogError(fmt::format("[{}] Async saving is not implemented!", Engine::ShortName(typeid(*this))));
    return false;
}

std::filesystem::path AJsonDocDataStorage::GetFilePath(std::string_view saveID, std::string_view extension) {
    return Utils::StandardPaths::SaveDataDirectory() / fmt::format("{}.{}", saveID, extension);
}

AJsonDocDataStorage::AJsonDocDataStorage(std::string saveID, Options options)
    : _saveID(std::move(saveID)), _provider(std::move(options.provider)), _serializer(std::move(options.serializer)),
      _dataSheets(std::move(options.dataSheets)) {
    // With the ID "slot1" and the extension "dat", the file is "slot1.dat" in the folder of saves.
    if (!_provider) _provider = std::make_shared<FileSystemPersistenceProvider>(GetFilePath(_saveID, options.extension));
    if (!options.password.empty()) _crypt.emplace(options.password);
    Serializer();  // fails here instead of in the first Save if the global data isn't loaded yet
}

// Joins without calling the operation's finish function, so no callback sees a half-destroyed
// storage. Destroying a joinable std::thread would end the program.
AJsonDocDataStorage::~AJsonDocDataStorage() {
    if (_operation && _operation->thread.joinable()) _operation->thread.join();
}

// Must be called from the constructor of a derived class, once its save object exists.
// BaseSaveObject is pure virtual, so the base constructor can't do this itself.
void AJsonDocDataStorage::Initialize(bool autoLoad) {
    BaseSaveObject()._storage = this;
    WriteDefaults();
    if (autoLoad) Load();
    BaseSaveObject().OnInitialized();
}

std::string AJsonDocDataStorage::LogInfo() const { return fmt::format("[{}] ({}) ", Engine::ShortName(typeid(*this)), _saveID); }

Engine::JsonSerializer AJsonDocDataStorage::Serializer() const {
    return SaveSerializer::With(_dataSheets, _serializer ? *_serializer : SaveSerializer::Global());
}

// Without a password, the text is returned unchanged, so null always means that decryption failed.
std::optional<std::string> AJsonDocDataStorage::Decrypt(std::string_view text) const {
    return _crypt ? _crypt->Decrypt(text) : std::optional<std::string>(text);
}

void AJsonDocDataStorage::Load() {
    if (Finish()) LoadFrom(_provider->Load());
}

void AJsonDocDataStorage::LoadFrom(const std::optional<std::string>& stored) {
    _saveFileExists = stored.has_value();
    // The defaults come first, so that members missing from the stored text don't keep values from
    // before the load.
    if (!WriteDefaults()) return;
    if (!stored) _saveFileExists = ReadPrevious();  // DeleteData also deletes the previous save; so if there is one, the file was lost by accident
    else if (!TryRead(*stored)) ReadBroken(*stored);
    // Also reached if nothing could be read; the object then counts as loaded with its defaults.
    FinishLoading();
}

void AJsonDocDataStorage::FinishLoading() {
    _isLoaded = true;
    BaseSaveObject().OnLoaded();
}

// Reads a stored text into the save object. If the text can't be decrypted or isn't complete JSON, returns false and changes nothing.
bool AJsonDocDataStorage::TryRead(std::string_view stored) {
    std::optional<std::string> json = Decrypt(stored);
    if (!json) return false;
    Engine::JsonDocument document(*json);
    if (!document.Error().empty() || !document.Root().is_object()) return false;
    // Skipped members would be missing from the next save, so the stored data is backed up first.
    // The text still counts as read, and the previous save isn't used.
    if (!Populate(document.Root())) _provider->BackupData();
    return true;
}

void AJsonDocDataStorage::ReadBroken(std::string_view stored) {
    std::optional<std::string> json = Decrypt(stored);
    Debug::LogError(LogInfo() + (json ? "The save file is damaged: " : "Unable to Decrypt file ") + _provider->FilePath());
    // Comes before anything else can save, because a save would replace the damaged data.
    _provider->BackupData();
    _isLost = !ReadPrevious();
    if (_isLost && json) Populate(Engine::JsonDocument(*json).Root());  // keeps the members before the damaged position
}

bool AJsonDocDataStorage::ReadPrevious() {
    std::optional<std::string> previous = _provider->LoadPrevious();
    if (!previous || !TryRead(*previous)) return false;
    Debug::LogWarning(LogInfo() + "The previous save is complete and is used instead");
    return true;
}

std::optional<std::string> AJsonDocDataStorage::PreviousSave() const {
    std::optional<std::string> previous;
    Engine::Guarded(LogInfo() + "Reading the previous save", [&] { previous = _provider ? _provider->LoadPrevious() : std::nullopt; });
    return previous ? Decrypt(*previous) : std::nullopt;
}

// Returns false if the serializer reported a problem with a member or if reading as a whole
// failed. Members read until then keep their new values.
bool AJsonDocDataStorage::Populate(const Engine::Json& tree) {
    bool isWhole = true;
    Engine::JsonSerializer serializer = SaveSerializer::Tolerant(Serializer(), [&](const Engine::JsonProblem& problem) {
        Debug::LogError(fmt::format("{}A part of the save can't be read and was skipped: {}", LogInfo(), problem.error.what()));
        isWhole = false;
    });
    return Engine::Guarded(LogInfo() + "Reading the save", [&] { serializer.PopulateTree(tree, BaseSaveObject()); }) && isWhole;
}

std::string AJsonDocDataStorage::ToText(bool indented) const {
    return Serializer().Write(BaseSaveObject(), indented ? Engine::JsonLayout::Indented : Engine::JsonLayout::Compact);
}

std::string AJsonDocDataStorage::GetIndentedJsonString() const { return ToText(true); }

std::string AJsonDocDataStorage::ExternalSaveData(bool disableEncryption, bool indented) const {
    std::string text = ToText(indented);
    return _crypt && !disableEncryption ? _crypt->Encrypt(text) : text;
}

// Doesn't reset the object first, unlike LoadFrom. An empty text counts as success and changes
// nothing, and so does a text with some unreadable members, which are skipped and logged.
bool AJsonDocDataStorage::ExternalLoadData(std::string_view data, bool disableEncryption) {
    std::optional<std::string> json = disableEncryption ? std::string(data) : Decrypt(data);
    if (!json) {
        Debug::LogError(LogInfo() + "Unable to Decrypt file");
        return false;
    }
    if (json->empty()) return true;
    Engine::JsonDocument document(*json);
    if (document.Error().empty()) Populate(document.Root());
    else Debug::LogError(fmt::format("{}Failed to deserialize the JSON string: {}", LogInfo(), document.Error()));
    return document.Error().empty();
}

SaveRead AJsonDocDataStorage::ReplaceData(std::string_view json) {
    Engine::JsonDocument document(json);
    if (!document.Error().empty() || !document.Root().is_object()) {
        Debug::LogError(fmt::format("{}The new data isn't a save: {}", LogInfo(), document.Error()));
        return SaveRead::Nothing;
    }
    Engine::ObjectId self = Id();
    // ToText runs before the call, so the current data is captured as text before the callback
    // resets the object to its defaults.
    SaveRead result = SaveSerializer::ReadForeign(Serializer(), json, LogInfo(), ToText(false),
                                                  [&](std::string_view text, const Engine::JsonSerializer& serializer) {
                                                      if (!self.HasEnded() && WriteDefaults()) serializer.Populate(text, BaseSaveObject());
                                                  });
    // OnLoaded can destroy the storage, hence the second check before Save.
    if (!self.HasEnded()) FinishLoading();
    if (!self.HasEnded()) Save();
    return result;
}

bool AJsonDocDataStorage::Save() {
    // Waits for a running asynchronous save, which could otherwise overwrite the new file with an older state.
    if (IsDisposed() || !Finish()) return false;
    // Reports success and calls OnWritten as if the data had been written, but OnSaved isn't
    // dispatched.
    if (WritesNothing) return OnWritten(), true;
    OnWriting();
    _cantBeWritten = true;  // reset by AnnounceSaved if no exception is thrown
    _provider->SaveData(ExternalSaveData());
    OnWritten();
    // Must stay last, because a listener of OnSaved can destroy the storage.
    AnnounceSaved();
    return true;
}

void AJsonDocDataStorage::AnnounceSaved() {
    _saveFileExists = true;
    _cantBeWritten = false;
    OnSaved.Dispatch();
}

bool AJsonDocDataStorage::IsBusy() {
    // If Finish returns false, the storage is gone and _operation must not be read. Otherwise it
    // is read again below, because a callback may have started a new operation.
    if (_operation && _operation->isDone && !Finish()) return false;
    return _operation != nullptr;
}

bool AJsonDocDataStorage::MayStart(std::string_view operation) {
    if (IsDisposed()) return false;
    Engine::ObjectId self = Id();
    // IsBusy returns false both when idle and when a callback destroyed the storage; HasEnded
    // tells the two apart.
    if (!IsBusy()) return !self.HasEnded();
    Debug::LogWarning(fmt::format("{}Calling {}Async while another async {} is running! - Returning false without action", LogInfo(), operation,
                                  operation == "Save" ? "save" : "load"));
    return false;
}

void AJsonDocDataStorage::StartThread(std::function<void()> work, std::function<void(bool)> finish) {
    _operation = std::make_shared<Operation>();
    _operation->finish = std::move(finish);
    // Once the work is done, IsBusy sees isDone and calls Finish. If Finish was already called by
    // someone who waited, _operation is null or a newer operation, which is left alone while it
    // runs.
    Engine::Action<> notify(this, [this] { IsBusy(); });
    // The plain pointer stays valid because both Finish and the destructor join the thread before
    // the operation is released.
    auto run = [operation = _operation.get(), work = std::move(work), notify] {
        try {
            work();
        } catch (const std::exception&) {
            // An exception that leaves a thread function ends the program, so it is stored here
            // and logged by Finish.
            operation->failure = std::current_exception();
        }
        // Set after `failure`, so whoever sees isDone also sees the result of the work.
        operation->isDone = true;
        Core::AGame::CallOnMainThread(notify);
    };
    try {
        // Passes a copy, because `run` is needed again below if the thread can't be created.
        _operation->thread = std::thread(run);
    } catch (const std::system_error& error) {
        Debug::LogWarning(fmt::format("{}No thread could be started, so the game waits for the disk: {}", LogInfo(), error.what()));
        run();
    }
}

bool AJsonDocDataStorage::Finish() {
    // Detaches the operation first, so a callback that calls Save or Finish doesn't wait for it
    // again and can start a new one. The local pointer keeps the finish function alive even if the
    // callback destroys the storage.
    std::shared_ptr<Operation> operation = std::exchange(_operation, nullptr);
    if (!operation) return true;
    Engine::ObjectId self = Id();
    // Not joinable if the work ran without a thread.
    if (operation->thread.joinable()) operation->thread.join();
    if (operation->failure) Debug::LogException(operation->failure);
    operation->finish(!operation->failure);
    return !self.HasEnded();
}

bool AJsonDocDataStorage::SaveAsync(ASaveObject::SavedCallback callback) {
    if (!MayStart("Save")) return false;
    if (WritesNothing) return OnWritten(), true;
    OnWriting();
    // The object is converted to text here, on the calling thread, so later changes can't mix into
    // it. The slower encryption and writing use copies and don't need the storage.
    auto write = [provider = _provider, crypt = _crypt, text = ToText(false)] { provider->SaveData(crypt ? crypt->Encrypt(text) : text); };
    // Called before the thread starts, because changes made from now on aren't in the text.
    // OnWriteFailed reports later if the text didn't reach the file.
    OnWritten();
    StartThread(std::move(write), [=, this](bool isSaved) {
        _cantBeWritten = !isSaved;
        if (!isSaved) return OnWriteFailed();
        Engine::ObjectId self = Id();
        AnnounceSaved();
        if (!self.HasEnded()) callback(BaseSaveObject());
    });
    return true;
}

bool AJsonDocDataStorage::LoadAsync(ASaveObject::SavedCallback callback) {
    if (!MayStart("Load")) return false;
    // Shared by the worker, which fills it, and the finish function, which reads it after the
    // join.
    auto stored = std::make_shared<std::optional<std::string>>();
    auto read = [provider = _provider, stored] { *stored = provider->Load(); };
    StartThread(std::move(read), [=, this](bool isRead) {
        // If reading threw, the object keeps its current data and the callback isn't called.
        if (!isRead) return;
        Engine::ObjectId self = Id();
        LoadFrom(*stored);
        if (!self.HasEnded()) callback(BaseSaveObject());
    });
    return true;
}

bool AJsonDocDataStorage::WriteDefaults() {
    if (!Finish()) return false;  // otherwise a running save or load would bring the old data back
    Engine::ObjectId self = Id();
    _isLost = false;
    SaveSerializer::ForgetUnknownMembers(BaseSaveObject());
    BaseSaveObject().WriteDefaults();
    return !self.HasEnded();
}

void AJsonDocDataStorage::Clear() {
    OnClearing();
    if (!WriteDefaults()) return;
    // Save can destroy the storage through a listener, so the provider is held separately for the
    // next step.
    std::shared_ptr<IPersistenceProvider> provider = _provider;
    Engine::ObjectId self = Id();
    // The previous save is deleted only after the defaults were written. If it stayed,
    // ReadPrevious could bring the cleared data back once the file is lost or damaged.
    if (Save()) provider->DeletePrevious();
    if (!self.HasEnded()) OnCleared();
}

void AJsonDocDataStorage::DeleteData() {
    OnClearing();
    // Also waits for a running save, which could otherwise create the file again after it was
    // deleted.
    if (!WriteDefaults()) return;
    _provider->DeleteData();
    _saveFileExists = false;
    OnWritten();
    OnCleared();
}

// Reads what is stored, not the object in memory, so unsaved changes don't show. It doesn't fall
// back to the previous save.
std::optional<std::string> AJsonDocDataStorage::PreloadStringValue(std::string_view memberName) const {
    std::optional<std::string> stored = _provider->Load();
    std::optional<std::string> json = stored ? Decrypt(*stored) : std::nullopt;
    return json ? JsonDocDataStorageUtils::PreloadStringValue(*json, memberName) : std::nullopt;
}

void AJsonDocDataStorage::Dispose() {
    if (IsDisposed() || !Finish()) return;
    // A null provider is what marks the storage as disposed. It is set before OnDisposed, so
    // listeners already see that state, and a second Dispose does nothing.
    _provider = nullptr;
    _isLoaded = false;
    BaseSaveObject()._storage = nullptr;
    Engine::ObjectId self = Id();
    OnDisposed.Dispatch(*this);
    if (!self.HasEnded()) OnDisposed.RemoveAllListeners();
}

}  // namespace Orvo::Saving
