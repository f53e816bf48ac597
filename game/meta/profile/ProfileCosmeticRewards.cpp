#include "game/meta/profile/ProfileCosmeticRewards.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Entities::Profile {

bool ProfileCosmeticRewardInstance::RewardEquals(const Orvo::Rewards::IRewardInstance& other) const {
    auto* same = Engine::As<const ProfileCosmeticRewardInstance>(&other);
    return same && same->CosmeticDefinition() == CosmeticDefinition();
}

void ProfileCosmeticRewardInstance::PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const {
    if (_cosmeticDefinition) list.push_back({_cosmeticDefinition->UniqueID(), 1});
}

Orvo::Rewards::Reward ProfileCosmeticRewardPreset::TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const {
    return std::make_shared<ProfileCosmeticRewardInstance>(_cosmeticDefinition.Get());
}

bool ProfileCosmeticRewardClaimer::CanClaim(const ProfileCosmeticRewardInstance& reward) const {
    return reward.CosmeticDefinition() && reward.CosmeticDefinition()->OwnerModule();
}

bool ProfileCosmeticRewardClaimer::Claim(ProfileCosmeticRewardInstance& reward, Orvo::Rewards::ClaimResultContext&) {
    auto* cosmetic = reward.CosmeticDefinition();
    if (!CanClaim(reward)) {
        Debug::LogError(fmt::format("[ProfileCosmeticRewardClaimer] Cosmetic {} has no owner module.", cosmetic ? cosmetic->Name() : ""), cosmetic);
        return false;
    }
    cosmetic->Unlock(true);
    return true;
}

void ProfileCosmeticRewardInstanceDisplay::DisplayRewardInstance(const Orvo::Rewards::Reward& reward) {
    auto* cosmetic = Engine::As<ProfileCosmeticRewardInstance>(reward.get());
    if (!cosmetic) return;
    if (_display) _display->SetCosmetic(cosmetic->CosmeticDefinition());
    else Debug::LogError("[ProfileCosmeticRewardInstanceDisplay] _Display is not assigned!", this);
}

void ProfileCosmeticRewardInstance::Describe(Engine::TypeBuilder<ProfileCosmeticRewardInstance>& type) {
    type.SaveName("RewInst_Cosmetic").FormerName("RewInst_Avatar").Base<ARewardInstance>();
    type.Field("cosmetic", &ProfileCosmeticRewardInstance::_cosmeticDefinition);
    type.Saved("definition", &ProfileCosmeticRewardInstance::_cosmeticDefinition);
}
void ProfileCosmeticRewardPreset::Describe(Engine::TypeBuilder<ProfileCosmeticRewardPreset>& type) {
    type.SaveName("CosmeticRewPres").FormerName("AvatarRewPres");
    type.Field("cosmetic", &ProfileCosmeticRewardPreset::_cosmeticDefinition);
    type.Saved("CosmeticDef", &ProfileCosmeticRewardPreset::_cosmeticDefinition);
}
void ProfileCosmeticRewardInstanceDisplay::Describe(Engine::TypeBuilder<ProfileCosmeticRewardInstanceDisplay>& type) {
    type.Base<ABaseRewardInstanceDisplay>();
    type.Field<&ProfileCosmeticRewardInstanceDisplay::_display>();
}
static const Engine::Described<ProfileCosmeticRewardInstance> reward;
static const Engine::Described<ProfileCosmeticRewardPreset> preset;
static const Engine::Described<ProfileCosmeticRewardClaimer> claimer;
static const Engine::Described<ProfileCosmeticRewardInstanceDisplay> display;

}  // namespace Entities::Profile
