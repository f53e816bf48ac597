#pragma once

#include "framework/saving/GlobalData.h"
#include "services/cloud/ASyncTrigger.h"
#include "services/cloud/CloudCopy.h"
#include "services/cloud/CloudSaveVariable.h"

namespace Orvo::CloudSave {

// Defines which variables are uploaded and when. Storages that are marked with ServerSync are uploaded as well. Remote data can replace the triggers.
class CloudSaveConfig : public Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<CloudSaveConfig>& type);
    using Triggers = std::vector<std::unique_ptr<ASyncTrigger>>;

    const Triggers& SyncTriggers() const { return _syncTriggers; }
    void SetSyncTriggers(Triggers triggers) { _syncTriggers = std::move(triggers); }
    CloudSaveVariable* MetadataVariable() const { return _metadataVariable.Get(); }
    const std::vector<Engine::Ref<DataStructures::AVariable<>>>& VariablesToSyncWithServer() const { return _variablesToSyncWithServer; }
    // Returns the progress in these texts that the player shouldn't lose.
    Progress ProgressIn(const CloudCopy::TextsById& texts) const;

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
