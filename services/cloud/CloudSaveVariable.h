#pragma once

#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::CloudSave {

// When this device changed what it mirrors in the cloud, and when both were last the same: by these the next boot tells which
// side is newer. All times are UTC.
class CloudSaveSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<CloudSaveSO>& type);
    using UDateTime = DataStructures::UDateTime;

    struct SyncData {
        static void Describe(Engine::TypeBuilder<SyncData>& type);
        bool IsDuringThisSync(const DateTime& time) const { return SyncTriggered.UTC() < time && time < SyncCompleted.UTC(); }

        UDateTime SyncTriggered;
        UDateTime SyncCompleted;
    };

    std::optional<DateTime> TryGetLocalSaveTimestamp(const std::string& saveId) const;
    // Now, and after the last sync even if the clock was set back since. It must reach the disk as soon as the change itself.
    void TrySetLocalSaveTimestamp(const std::string& saveId, Saving::DirtyFlag changeFlag = Saving::DirtyFlag::WithinOneSecond);
    std::optional<SyncData> TryGetCloudSaveTriggeredTimestamp(const std::string& saveId) const;
    void TrySetCloudSaveTriggeredTimestamp(const std::string& saveId, const DateTime& triggered, const DateTime& completed);
    void ClearData();

private:
    std::map<std::string, UDateTime> _localSavesChanged;
    std::map<std::string, SyncData> _cloudSaveTriggered;
};

class CloudSaveVariable : public Saving::APersistentVariableDirty<CloudSaveSO> {};

}  // namespace Orvo::CloudSave
