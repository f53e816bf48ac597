#pragma once

#include "framework/saving/GlobalData.h"
#include "services/cloud/ASyncTrigger.h"
#include "services/cloud/CloudCopy.h"
#include "services/cloud/CloudSaveVariable.h"

namespace Orvo::CloudSave {

// Defines which parts of the save are uploaded, and when. Uploads the listed variables and all storages that are marked with ServerSync. Remote data
// can replace the list of triggers.
class CloudSaveConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<CloudSaveConfig>& type);
    using Triggers = std::vector<std::unique_ptr<ASyncTrigger>>;

    const Triggers& SyncTriggers() const { return _syncTriggers; }
    void SetSyncTriggers(Triggers triggers) { _syncTriggers = std::move(triggers); }
    CloudSaveVariable* MetadataVariable() const { return _metadataVariable.Get(); }
    const std::vector<Engine::Ref<DataStructures::AVariable<>>>& VariablesToSyncWithServer() const { return _variablesToSyncWithServer; }
    // Describes the player's progress in a save. `texts` contains the saved objects by ID.
    Progress ProgressIn(const CloudCopy::TextsById& texts) const;
    // Describes the progress in the files on the disk. They are older than the current save if the device is full.
    Progress ProgressInFiles() const;

private:
    Triggers _syncTriggers;
    Engine::Ref<CloudSaveVariable> _metadataVariable;
    std::vector<Engine::Ref<DataStructures::AVariable<>>> _variablesToSyncWithServer;
    std::vector<ProgressPart> _progress;
};

class CloudSaveGlobalData : public Data::AGlobalDataObject<CloudSaveGlobalData> {
public:
    static void Describe(Engine::TypeBuilder<CloudSaveGlobalData>& type);
    CloudSaveConfig* Config() const { return _config.Get(); }

private:
    Engine::Ref<CloudSaveConfig> _config;
};

}  // namespace Orvo::CloudSave
