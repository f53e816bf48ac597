/*
 * Reports the profile to analytics: the level once the profile service is available, and each
 * claimed level reward as an economy gain together with its level.
 */
#include "game/meta/profile/LocalProfileManager.h"
#include "services/analytics/AAnalyticsModule.h"

namespace Entities::Profile {

using namespace Orvo::Analytics;

// Logs the player's level and the claimed level rewards.
class ProfileAnalyticsModule : public AAnalyticsModule {
    void RegisterListeners() override {
        // The service may appear after this module, so the first report waits for it.
        Orvo::Core::AGame::WhenService<Level::ILevelableProfileManager>().Then({this, &ProfileAnalyticsModule::OnProfile});
        On<ProfileLvlUpRewardClaimedEvent>([this](const ProfileLvlUpRewardClaimedEvent& event) {
            SetPlayerLevel(event.Level);
            // The level is the source ID, so gains can be told apart by level.
            LogEconomyEarn(Analytics(), "level_up", ClaimMethod::Free).SourceId(std::to_string(event.Level)).ParamReward(event.Reward);
        });
    }
    void OnProfile(Level::ILevelableProfileManager& profile) { SetPlayerLevel(profile.Level()); }
    void SetPlayerLevel(int level) { Analytics().SetUserProperty("player_level", std::to_string(level)); }
};
static const Engine::Described<ProfileAnalyticsModule> described;

}  // namespace Entities::Profile
