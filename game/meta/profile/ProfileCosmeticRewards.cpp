/*
 * Lets a cosmetic be given as a reward. A preset creates a reward instance that points to the
 * cosmetic's definition, the claimer unlocks that cosmetic through its module, and the display
 * shows it in reward views. The instance holds no unlock state of its own: ownership is read from
 * the definition, so it changes as soon as the cosmetic is unlocked elsewhere.
 */
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/displays/RewardDisplays.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/ui/window/VisualInfoBubbles.h"
#include "game/meta/profile/ProfileCosmeticViews.h"
#include "game/meta/profile/ProfileCosmetics.h"

// Profile cosmetics as rewards.
namespace Entities::Profile {

class ProfileCosmeticRewardInstance : public Orvo::Rewards::ARewardInstance,
                                      public Orvo::Rewards::IRewardComparable,
                                      public Orvo::Rewards::IOwnableReward {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticRewardInstance>& type) {
        // The former name keeps rewards readable that were saved as avatars, before the type
        // covered other cosmetics.
        type.SaveName("RewInst_Cosmetic").FormerName("RewInst_Avatar").Base<ARewardInstance>();
        // The same member has two keys, "cosmetic" as a field and "definition" in saves. Changing
        // the second would lose the cosmetic of saved rewards.
        type.Field("cosmetic", &ProfileCosmeticRewardInstance::_cosmeticDefinition);
        type.Saved("definition", &ProfileCosmeticRewardInstance::_cosmeticDefinition);
    }
    // The cosmetic may be null, so the methods below check it before they use it.
    explicit ProfileCosmeticRewardInstance(AProfileCosmeticDefinition* cosmetic = nullptr) : _cosmeticDefinition(cosmetic) {}
    AProfileCosmeticDefinition* CosmeticDefinition() const { return _cosmeticDefinition.Get(); }
    Orvo::Rewards::Reward GetCopy() const override { return std::make_shared<ProfileCosmeticRewardInstance>(*this); }
    void PopulateAnalyticsRewardData(std::vector<Orvo::Rewards::AnalyticsRewardData>& list) const override {
        // The amount is always 1, because a cosmetic is either unlocked or not.
        if (_cosmeticDefinition) list.push_back({_cosmeticDefinition->UniqueID(), 1});
    }
    bool RewardEquals(const Orvo::Rewards::IRewardInstance& other) const override {
        // A reward of another type gives null here and is unequal. Two rewards are equal if they
        // point to the same definition, and also if both have none.
        auto* same = Engine::As<const ProfileCosmeticRewardInstance>(&other);
        return same && same->CosmeticDefinition() == CosmeticDefinition();
    }
    bool IsOwned() const override { return _cosmeticDefinition && _cosmeticDefinition->IsUnlocked(); }

private:
    Engine::Ref<AProfileCosmeticDefinition> _cosmeticDefinition;
};

class ProfileCosmeticRewardPreset : public Orvo::Rewards::ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticRewardPreset>& type) {
        type.SaveName("CosmeticRewPres").FormerName("AvatarRewPres");
        type.Field("cosmetic", &ProfileCosmeticRewardPreset::_cosmeticDefinition).Needed();
        type.Saved("CosmeticDef", &ProfileCosmeticRewardPreset::_cosmeticDefinition);
    }
    // Ignores both arguments and creates a new instance on each call, even if the player already
    // owns the cosmetic.
    Orvo::Rewards::Reward TryGenerateReward(bool, const Orvo::Rewards::IRewardGeneratorContext*) const override {
        return std::make_shared<ProfileCosmeticRewardInstance>(_cosmeticDefinition.Get());
    }

private:
    Engine::Ref<AProfileCosmeticDefinition> _cosmeticDefinition;  // the picture or frame
};

class ProfileCosmeticRewardClaimer : public Orvo::Rewards::ARewardClaimer<ProfileCosmeticRewardInstance> {
protected:
    // Returns false if the cosmetic's module isn't loaded.
    bool CanClaim(const ProfileCosmeticRewardInstance& reward) const override {
        // The definition is checked first, because it is needed to ask for the module.
        return reward.CosmeticDefinition() && reward.CosmeticDefinition()->OwnerModule();
    }
    bool Claim(ProfileCosmeticRewardInstance& reward, Orvo::Rewards::ClaimResultContext&) override {
        auto* cosmetic = reward.CosmeticDefinition();
        // Checks again in case Claim is called without CanClaim. A missing definition also ends
        // here, which is why the message allows for null.
        if (!CanClaim(reward)) {
            Debug::LogError(fmt::format("[ProfileCosmeticRewardClaimer] Cosmetic {} has no owner module.", cosmetic ? cosmetic->Name() : ""),
                            cosmetic);
            return false;
        }
        cosmetic->Unlock(true);
        return true;
    }
};

class ProfileCosmeticRewardInstanceDisplay : public Orvo::Rewards::ABaseRewardInstanceDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticRewardInstanceDisplay>& type) {
        type.Base<ABaseRewardInstanceDisplay>();
        type.Field<&ProfileCosmeticRewardInstanceDisplay::_display>().Needed();
    }
    bool CanDisplay(const Orvo::Rewards::IRewardInstance& reward) const override { return Engine::Is<const ProfileCosmeticRewardInstance>(&reward); }

protected:
    void DisplayRewardInstance(const Orvo::Rewards::Reward& reward) override {
        // This is the reward instance, not the definition. It is null for rewards of another type,
        // which are then left undisplayed.
        auto* cosmetic = Engine::As<ProfileCosmeticRewardInstance>(reward.get());
        if (!cosmetic || !cosmetic->CosmeticDefinition()) return;
        // Gives the info bubble on this object the same visuals as the display below.
        Orvo::InfoBubbles::VisualInfoBubbleButton::SetVisuals(GetObject(), {&cosmetic->CosmeticDefinition()->Visuals()});
        if (_display) _display->SetCosmetic(cosmetic->CosmeticDefinition());
    }

private:
    Engine::Ref<ProfileCosmeticDisplay> _display;
};

static const Engine::Described<ProfileCosmeticRewardClaimer> described;

}  // namespace Entities::Profile
