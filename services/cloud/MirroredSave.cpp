#include "services/cloud/MirroredSave.h"

#include <sys/utsname.h>

#include "framework/core/text/Debug.h"

namespace Orvo::CloudSave {

using Saving::SavingManager;

MirroredSave::MirroredSave(const CloudSaveConfig& config, std::string revision, const CloudSave::Progress& before) : _isFirstRead(!revision.empty()) {
    _copy.Revision = std::move(revision);
    for (const auto& variable : config.VariablesToSyncWithServer()) {
        auto* container = Engine::As<Saving::APersistentDataContainer>(variable);
        if (container) _syncObjects.push_back(std::make_unique<PersistentVariableContainerSyncObject>(*container));
    }
    for (Saving::AJsonDocDataStorageDirty* storage : SavingManager::Instance().DataStorages()) {
        if (storage->ServerSync()) _syncObjects.push_back(std::make_unique<DataStorageSyncObject>(*storage));
    }
    // Objects without data on this device aren't read, because the cloud may know more about them.
    for (const auto& object : _syncObjects) {
        auto text = object->HasData() ? object->GetData() : std::nullopt;
        if (text) _copy.Texts[object->SaveId()] = std::move(*text);
    }
    _progress = config.ProgressIn(_copy.Texts);
    _progress.Resume(before);
}

void MirroredSave::ReplaceWith(CloudCopy inCloud, bool hasPlayedHere) {
    _takeover = Takeover{.HasPlayedHere = hasPlayedHere, .Taken = {}};
    _copy = std::move(inCloud);
    _progress = CloudSave::Progress(_progress, _copy.Texts, _copy.LastProgressIDs);
}

std::optional<DateTime> MirroredSave::UnsentSince(bool hasNewGrants) {
    CloudSaveGlobalData* data = CloudSaveGlobalData::Instance();
    if (!data || !data->Config()) return std::nullopt;
    const CloudSaveSO& localSave = *data->Config()->MetadataVariable()->GetValue();
    const SharedSave& last = localSave.Last();
    MirroredSave save(*data->Config(), last.Revision, localSave.Progress());
    if (!localSave.Played() || (!hasNewGrants && save.Progress().SaveIDsWithNewProgress(last.Progress).empty())) return std::nullopt;
    bool isKnown = last.Played > DataStructures::UDateTime();  // the last shared save can be older than the player's first progress
    return isKnown ? last.Played.UTC() : localSave.Played()->UTC();
}

// Continues the save on this device. Keeps those parts of the cloud's save that only a newer version of the game knows.
void MirroredSave::KeepInsteadOf(CloudCopy inCloud, bool isFromOtherDevice) {
    if (isFromOtherDevice) {
        for (const auto& object : _syncObjects) inCloud.Texts.erase(object->SaveId());
    }
    std::size_t ownTexts = _copy.Texts.size();
    _copy.Texts.merge(inCloud.Texts);
    // The parts that this device hasn't stored itself mustn't count as new when they are read.
    if (_copy.Texts.size() > ownTexts) _progress = CloudSave::Progress(_progress, _copy.Texts, _progress.LastProgressIDs());
    _copy.Unread.merge(inCloud.Unread);
    _copy.Devices = std::move(inCloud.Devices);
    _copy.History = std::move(inCloud.History);
    _copy.PlayedIn = std::move(inCloud.PlayedIn);
    _copy.LastRevisions = std::move(inCloud.LastRevisions);
    if (CloudCopy::NumberOf(inCloud.Revision) > CloudCopy::NumberOf(_copy.Revision)) _copy.Revision = std::move(inCloud.Revision);
    _isSent = false;
}

void MirroredSave::StartTracking() {
    for (const auto& object : _syncObjects) StartTracking(*object);
    SavingManager::Instance().OnDataStorageAdded.AddListener({this, &MirroredSave::OnDataStorageLoaded});
    SavingManager::Instance().OnDataStorageRemoved.AddListener({this, &MirroredSave::OnDataStorageRemoved});
}

void MirroredSave::StartTracking(ADataContainerSyncObject& object) {
    bool isReplaced = _takeover && _takeover->Taken.insert(object.SaveId()).second;
    // The cloud's save can contain this object even if this device has no data for it: an older version of the game kept the text, but didn't know
    // the object.
    bool isOnlyInCloud = !_takeover && !object.HasData() && _copy.Texts.contains(object.SaveId());
    if (isReplaced || isOnlyInCloud) LoadFromCloud(object);
    else object.SetDirty();
    object.RegisterOnChangedHandler();
}

void MirroredSave::LoadFromCloud(ADataContainerSyncObject& object) {
    auto found = _copy.Texts.find(object.SaveId());
    if (found == _copy.Texts.end()) return object.Reset();
    const std::string& value = found->second;
    Saving::SaveRead result = Saving::SaveRead::Nothing;
    Engine::Guarded("Reading data from the cloud", [&] { result = object.LoadData(value); });
    if (result == Saving::SaveRead::Whole) return object.SetDirty();
    Debug::LogError(fmt::format("[CloudSave] Couldn't update {} of data \"{}\" with value \"{}\" from server",
                                result == Saving::SaveRead::Partly ? "all" : "anything", object.SaveId(),
                                value.size() > 100 ? value.substr(0, 100) + "..." : value));
    _copy.Unread[object.SaveId()] = value;
    // The text from the cloud can't be read. If the player has played on this device, uploads the local data instead. Otherwise leaves the cloud's
    // text as it is, because the local data contains no progress.
    if (result == Saving::SaveRead::Nothing && _takeover && _takeover->HasPlayedHere) object.SetDirty();
}

void MirroredSave::OnDataStorageLoaded(Saving::AJsonDocDataStorageDirty& storage) {
    if (storage.ServerSync()) StartTracking(*_syncObjects.emplace_back(std::make_unique<DataStorageSyncObject>(storage)));
}

void MirroredSave::OnDataStorageRemoved(Saving::AJsonDocDataStorageDirty& storage) {
    if (!storage.ServerSync()) return;
    std::erase_if(_syncObjects,
                  [&](const auto& object) { return dynamic_cast<DataStorageSyncObject*>(object.get()) && object->SaveId() == storage.SaveID(); });
}

bool MirroredSave::ReadChanges(bool isAutomatic) {
    bool hasPlayed = false;
    for (const auto& object : _syncObjects) {
        if (!object->IsDirty() && !object->IsUnwritten()) continue;
        std::optional<std::string> text = object->GetData();
        if (!text) continue;  // the object can't be serialized now; the cloud keeps its old text, and the next upload tries again
        object->SetDirty(object->IsUnwritten());
        std::string saveID = object->SaveId();
        auto found = _copy.Texts.find(saveID);
        if (found != _copy.Texts.end() && found->second == *text) continue;
        bool isBeginning = _isFirstRead && found == _copy.Texts.end();  // the initial data of a new object isn't progress
        bool isPlayed = !isAutomatic && !isBeginning;
        hasPlayed |= _progress.Mark(saveID, *text, isPlayed) && isPlayed;
        _copy.Replace(saveID, std::move(*text));
        _isSent = false;
    }
    _isFirstRead = false;
    if (hasPlayed) _copy.PlayedIn = _copy.History;
    return hasPlayed;
}

static std::string DeviceName() {
    utsname system{};
    uname(&system);
    std::string name = system.nodename;
    return name == "localhost" ? "" : name;  // phones report "localhost", which doesn't identify the device
}

SharedSave MirroredSave::PrepareUpload(CloudSaveSO& metadata, const DateTime& now) {
    _copy.Revision = CloudCopy::RevisionAfter(_copy.Revision);
    if (metadata.Played()) _copy.Played = metadata.Played()->UTC();
    if (!_copy.History.empty()) _copy.LastRevisions[_copy.History] = _copy.Revision;
    _copy.LastProgressIDs = _progress.LastProgressIDs();
    _copy.SentBy = metadata.Device();
    // If the player hasn't made progress here yet, the current time is used, because the device is in use.
    _copy.Devices[_copy.SentBy] = {DeviceName(), metadata.Played() ? _copy.Played : now, _copy.Revision};
    _isSent = true;
    return {_copy.Revision, _copy.History, _copy.Played, _progress};
}

void MirroredSave::OnUploadEnded(bool hasSucceeded) {
    if (hasSucceeded) _copy.Unread.erase(CloudCopy::Key);
    else _isSent = false;
}

}  // namespace Orvo::CloudSave
