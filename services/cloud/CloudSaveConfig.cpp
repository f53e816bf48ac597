#include "services/cloud/CloudSaveConfig.h"

#include "engine/types/Type.h"

namespace Orvo::CloudSave {

void CloudSaveConfig::Describe(Engine::TypeBuilder<CloudSaveConfig>& type) {
    type.Fields<&CloudSaveConfig::_syncTriggers, &CloudSaveConfig::_metadataVariable, &CloudSaveConfig::_variablesToSyncWithServer>();
    type.Saved<&CloudSaveConfig::_syncTriggers>().Replace();
}
void CloudSaveGlobalData::Describe(Engine::TypeBuilder<CloudSaveGlobalData>& type) { type.Field<&CloudSaveGlobalData::_config>(); }
static const Engine::Described<CloudSaveConfig> described;
static const Engine::Described<CloudSaveGlobalData> describedGlobalData;

}  // namespace Orvo::CloudSave
