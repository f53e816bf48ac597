#include "services/cloud/CloudSaveConfig.h"

#include "engine/types/Type.h"

namespace Orvo::CloudSave {

void CloudSaveConfig::Describe(Engine::TypeBuilder<CloudSaveConfig>& type) {
    type.Field("syncTriggers", &CloudSaveConfig::_syncTriggers);
    type.Field("metadataVariable", &CloudSaveConfig::_metadataVariable);
    type.Field("variablesToSyncWithServer", &CloudSaveConfig::_variablesToSyncWithServer);
    type.Saved("syncTriggers", &CloudSaveConfig::_syncTriggers).Replace();
}
void CloudSaveGlobalData::Describe(Engine::TypeBuilder<CloudSaveGlobalData>& type) { type.Field("config", &CloudSaveGlobalData::_config); }
static const Engine::Described<CloudSaveConfig> described;
static const Engine::Described<CloudSaveGlobalData> describedGlobalData;

}  // namespace Orvo::CloudSave
