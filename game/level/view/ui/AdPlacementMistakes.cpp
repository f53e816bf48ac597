/*
 * Registers a review for each of three config types through static objects, so it takes effect at
 * program start without a call from elsewhere. Each review passes the placement ID of its config,
 * with the name of the field, to ReviewPlacement, which reports an ID that MonetizationManager
 * can't find.
 */
#include "engine/content/AssetReview.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/view/ui/MagicButton.h"
#include "game/level/view/ui/Revive.h"
#include "services/ads/placements/MonetizationManager.h"

// Finds IDs of ad placements that don't exist. A video ad at an unknown place would pay without a limit.
namespace Entities::Level {

static void ReviewPlacement(const std::string& id, std::string_view path, const Engine::AssetReview& review) {
    // An empty ID passes without a report, so a config may leave its placement unset.
    if (!id.empty() && !Monetization::MonetizationManager::Find(id))
        review.Report(fmt::format("There is no ad placement '{}'. Set the uniqueID of one in data/ads/placements.", id), path);
}

static const Engine::Reviewed<ReviveConfig> reviewedRevive([](const ReviveConfig& config, Engine::AssetReview& review) {
    ReviewPlacement(config.ReviveAdPlacement, "ReviveAdPlacement", review);
});
static const Engine::Reviewed<MagicButtonConfig> reviewedMagicButton([](const MagicButtonConfig& config, Engine::AssetReview& review) {
    ReviewPlacement(config.AdPlacement, "AdPlacement", review);
});
static const Engine::Reviewed<SkillConfig> reviewedSkills([](const SkillConfig& config, Engine::AssetReview& review) {
    ReviewPlacement(config.EliteSkillChoiceUnlockForAdPlacement, "eliteSkillChoiceForAdPlacement", review);
});

}  // namespace Entities::Level
