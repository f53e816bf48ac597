/*
 * Describes the player's progress in a save, based on the parts that the config lists. ProgressIn
 * works on texts in memory. ProgressInFiles reads the same objects from the disk and hands them to
 * ProgressIn, so both results follow the same rules and can be compared. A check of the config
 * asset also finds mistakes in the list of variables to upload.
 */
#include "services/cloud/CloudSaveConfig.h"

#include "engine/Log.h"
#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/saving/containers/DataContainerStorage.h"

namespace Orvo::CloudSave {

Progress CloudSaveConfig::ProgressIn(const CloudCopy::TextsById& texts) const {
    Progress parts;
    for (const ProgressPart& part : _progress) {
        // A variable may be listed several times with different filters, and then adds one part
        // for each entry.
        if (part.Variable) parts.AddPart(part.Variable->SaveID(), part.Only, part.Without, part.IsSum);
    }
    return Progress(parts, texts);
}

Progress CloudSaveConfig::ProgressInFiles() const {
    CloudCopy::TextsById texts;
    for (const ProgressPart& part : _progress) {
        auto* variable = Engine::As<Saving::APersistentDataContainer>(part.Variable);
        // Variables without a container have no file to read. One that several parts share is read
        // once, because its text serves them all.
        if (!variable || !variable->ContainerDefinition() || texts.contains(variable->SaveID())) continue;
        std::optional<std::string> text;
        Engine::Guarded("Reading the saved " + variable->SaveID(),
                        [&] { text = variable->ContainerDefinition()->Storage().PreloadStringValue(variable->SaveID()); });
        // If no text was found, the object stays out of `texts` instead of appearing with an empty
        // text.
        if (text) texts[variable->SaveID()] = std::move(*text);
    }
    return ProgressIn(texts);
}

// Reports listed variables that can't be uploaded.
static const Engine::Reviewed<CloudSaveConfig> reviewed([](const CloudSaveConfig& config, Engine::AssetReview& review) {
    std::set<std::string> saveIDs;
    int number = 0;
    for (const auto& variable : config.VariablesToSyncWithServer()) {
        // The number also advances for empty entries, so that the reported location matches the
        // position in the list.
        const std::string location = fmt::format("variablesToSyncWithServer[{}]", number++);
        auto* saved = Engine::As<Saving::APersistentDataContainer>(variable);
        // An empty entry passes both checks without a report. A variable that isn't saved in a
        // file gets this report, and is left out of the search for duplicates.
        if (variable && !saved) review.Report("This variable stays on the device. Only list variables that are saved in a file.", location);
        // insert fails for an ID that is already in the set, so the first entry is accepted and
        // the later ones are reported.
        if (saved && !saveIDs.insert(saved->SaveID()).second)
            review.Report(fmt::format("A variable with the saveID '{}' is already listed. Remove one.", saved->SaveID()), location);
    }
});

void CloudSaveConfig::Describe(Engine::TypeBuilder<CloudSaveConfig>& type) {
    type.Fields<&CloudSaveConfig::_syncTriggers, &CloudSaveConfig::_metadataVariable, &CloudSaveConfig::_variablesToSyncWithServer,
                &CloudSaveConfig::_progress>();
    type.Saved<&CloudSaveConfig::_syncTriggers>().Replace();
}
void CloudSaveGlobalData::Describe(Engine::TypeBuilder<CloudSaveGlobalData>& type) { type.Field<&CloudSaveGlobalData::_config>(); }

}  // namespace Orvo::CloudSave
