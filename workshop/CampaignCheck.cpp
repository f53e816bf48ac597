#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "engine/content/Assets.h"
#include "game/level/fight/attributes/StatModifiers.h"
#include "game/level/fight/flow/LevelDifficultyScaling.h"
#include "game/meta/world/StageDefinitions.h"
#include "workshop/Checks.h"

namespace App {

using namespace Engine;
using Entities::Level::AStageDefinition;
using Entities::Level::WorldLevelDifficultyScalingPreset;
using Entities::WorldProgress::CampaignStageDefinition;
using Entities::WorldProgress::StageGroup;

namespace {

constexpr int LastNight = 300;

// Returns the health of the enemies in the first wave, in percent of their own.
float HealthIn(int night, const AStageDefinition& stage, const WorldLevelDifficultyScalingPreset& difficulty) {
    const auto scaling = difficulty.CreateForRun(night, stage.Flow(), 0);
    scaling->SetWave(0);
    float percent = 100;
    for (const auto& modifier : scaling->GetCurrentModifiers()) {
        auto* health = As<const Entities::Level::MaxHealthModifier>(modifier.get());
        if (health && health->Type() == Orvo::ValueScalingType::AdditivePercentage) percent += health->Value();
    }
    return percent;
}

// Reports stages whose healthWeights leave the enemies without health.
void CheckHealth(const CheckedContent& content, const StageGroup& campaign, ReportMistakeIn report) {
    constexpr float Least = 10;
    std::set<const AStageDefinition*> reported;
    for (const auto& [asset, id] : content.names) {
        auto* difficulty = AssetAs<WorldLevelDifficultyScalingPreset>(asset);
        if (!difficulty || difficulty->NeededTowerLevel(LastNight) == 0) continue;  // belongs to a challenge
        for (int night = 0; night < LastNight && campaign.HasStage(night); ++night) {
            const AStageDefinition* stage = campaign.GetStageDefinition(night);
            const float percent = stage && stage->Flow() ? HealthIn(night, *stage, *difficulty) : 100;
            if (percent >= Least || !reported.insert(stage).second) continue;
            report(content.names.at(const_cast<AStageDefinition*>(stage)),
                   fmt::format("In night {}, the first enemies have only {:.0f}% of their health, because '{}' reduces it, too. Set a higher weight.",
                               night + 1, std::max(percent, 0.0f), id),
                   "flow.healthWeights");
        }
    }
}

// Reports features that announce a place, but don't open exactly when the player reaches it. This happens if a stage is added before them.
void CheckPlaces(const CheckedContent& content, const Json& campaign, ReportMistakeIn report) {
    std::map<std::string, int> firstNights;  // by biome; 0 is the first night
    int night = 0;
    for (const char* part : {"stages", "loop"}) {
        for (const Json& stage : Member(campaign, part)) firstNights.emplace(TextOf(Member(content.File(TextOf(stage)), "biome")), night++);
    }
    if (firstNights.contains("")) return;       // a stage can't be read
    std::map<std::string, std::string> biomes;  // by the name that players read
    for (const auto& [id, data] : content.files) {
        if (TextOf(Member(data, "$type")) != "BiomeDefinition") continue;
        ForEachPart(data, "", [&](const Json& part, const std::string&) {
            if (TextOf(Member(part, "id")) == "data/world/visuals/place") biomes.emplace(TextOf(Member(part, "value")), id);
        });
    }
    for (const auto& [id, data] : content.files) {
        auto place = TextOf(Member(data, "$type")) == "FeatureDefinition" ? biomes.find(TextOf(Member(data, "name"))) : biomes.end();
        auto first = place == biomes.end() ? firstNights.end() : firstNights.find(place->second);
        const Json wonNights = Member(Member(data, "unlockCondition"), "activationVal");
        if (first != firstNights.end() && wonNights.is_number() && wonNights != first->second)
            report(id, fmt::format("Night {} is the first one in '{}'. Set {}.", first->second + 1, place->second, first->second),
                   "unlockCondition.activationVal");
    }
}

}  // namespace

void CheckCampaign(const CheckedContent& content, ReportMistakeIn report) {
    for (const auto& [asset, id] : content.names) {
        auto* campaign = AssetAs<StageGroup>(asset);
        if (!campaign || !campaign->HasStage(0) || !Is<CampaignStageDefinition>(campaign->GetStageDefinition(0))) continue;
        CheckHealth(content, *campaign, report);
        CheckPlaces(content, content.File(id), report);
    }
}

}  // namespace App
