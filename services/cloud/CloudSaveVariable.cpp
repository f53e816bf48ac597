#include "services/cloud/CloudSaveVariable.h"

#include "engine/types/Type.h"

namespace Orvo::CloudSave {

using Saving::DirtyFlag;

template <class T>
static std::optional<T> Find(const std::map<std::string, T>& map, const std::string& key) {
    auto found = map.find(key);
    return found == map.end() ? std::nullopt : std::optional(found->second);
}

std::optional<DateTime> CloudSaveSO::TryGetLocalSaveTimestamp(const std::string& saveId) const {
    std::optional<UDateTime> time = Find(_localSavesChanged, saveId);
    return time ? std::optional(time->UTC()) : std::nullopt;
}

void CloudSaveSO::TrySetLocalSaveTimestamp(const std::string& saveId, DirtyFlag changeFlag) {
    std::optional<SyncData> lastSync = TryGetCloudSaveTriggeredTimestamp(saveId);
    DateTime afterSync = lastSync ? lastSync->SyncCompleted.UTC() + std::chrono::milliseconds(1) : DateTime();
    _localSavesChanged[saveId] = std::max(DateTime::UtcNow(), afterSync);
    SetDirty(std::max(changeFlag, DirtyFlag::WithinOneSecond));
}

std::optional<CloudSaveSO::SyncData> CloudSaveSO::TryGetCloudSaveTriggeredTimestamp(const std::string& saveId) const {
    return Find(_cloudSaveTriggered, saveId);
}

void CloudSaveSO::TrySetCloudSaveTriggeredTimestamp(const std::string& saveId, const DateTime& triggered, const DateTime& completed) {
    _cloudSaveTriggered[saveId] = {triggered, completed};
    SetDirty(DirtyFlag::WithinOneSecond);
}

void CloudSaveSO::ClearData() {
    _localSavesChanged.clear();
    _cloudSaveTriggered.clear();
    SetDirty(DirtyFlag::Immediate);
}

void CloudSaveSO::SyncData::Describe(Engine::TypeBuilder<SyncData>& type) {
    type.Saved("trig", &SyncData::SyncTriggered);
    type.Saved("completed", &SyncData::SyncCompleted);
}
void CloudSaveSO::Describe(Engine::TypeBuilder<CloudSaveSO>& type) {
    type.Saved("localChangedTS", &CloudSaveSO::_localSavesChanged);
    type.Saved("cloudSaveTriggeredTS", &CloudSaveSO::_cloudSaveTriggered);
}
static const Engine::Described<CloudSaveSO> described;
static const Engine::Described<CloudSaveVariable> describedVariable;

}  // namespace Orvo::CloudSave
