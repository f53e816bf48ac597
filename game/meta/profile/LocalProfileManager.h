/*
 * Declares the profile service and the events for its levels and rewards. One object serves two
 * interfaces, one for the name and one for the level, and both read and write the same saved
 * profile through Data(). The definitions, prices and free changes are configuration, while
 * progress lives in the save. Consumers listen to the signals, which also fire after a save was
 * replaced, except for the level signal.
 */
#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/Fwd.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"
#include "game/meta/profile/CosmeticModules.h"
#include "game/meta/profile/IProfileManager.h"
#include "game/meta/profile/LocalProfileSO.h"
#include "game/meta/profile/ProfileLeveling.h"

namespace Entities::Profile {

// Sent with the new level. Sent only once if the player gains several levels together.
struct ProfileLvlUpEvent : Orvo::Core::IEvent {
    explicit ProfileLvlUpEvent(int level) : Level(level) {}
    int Level;
};
// Sent after the claim has succeeded, with the reward that was handed out.
struct ProfileLvlUpRewardClaimedEvent : Orvo::Core::IEvent {
    ProfileLvlUpRewardClaimedEvent(int level, Orvo::Rewards::Reward reward) : Level(level), Reward(std::move(reward)) {}
    int Level;
    Orvo::Rewards::Reward Reward;
};

// The local player's profile: the name, the cosmetics, and the level with its rewards. The player gains a level as soon as the displayed experience
// is enough.
class LocalProfileManager : public Orvo::Loader::ALoadableServiceManager<LocalProfileManager, Orvo::Currencies::ICurrencyManager>,
                            public Level::ILevelableProfileManager,
                            public IProfileManager {
public:
    static void Describe(Engine::TypeBuilder<LocalProfileManager>& type);
    // Asks the variable each time, because the save can be replaced. Don't keep the reference
    // across frames or waits. The variable must be set.
    LocalProfileSO& Data() const { return *_profileVariable->GetValue(); }
    const std::vector<Engine::Ref<AProfileCosmeticModuleDefinition>>& CosmeticModules() const { return _cosmeticModules; }

    Engine::Task<NameChangeResult> TryChangeName(std::string newName) override;
    const std::string& GetName() const override { return Data().Name(); }
    Engine::Signal<>& OnNameChanged() override { return _nameChanged; }
    int NameChangeCount() const override { return Data().NameChangeCount(); }
    // With 1 free change, the first is free at count 0, and from count 1 on the price applies.
    bool IsNameChangeFree() const override { return NameChangeCount() < _freeNameChanges; }
    bool TrySpendNameChangeCost(const std::string& newName) override;
    const Orvo::Currencies::CurrencyAmount& NameChangeCost() const override { return _nameChangeCost; }

    Orvo::Currencies::CurrencyDefinitionInt* ExperienceCurrency() const override { return _experienceCurrency.Get(); }
    int Level() const override { return Data().ProfileLevel(); }
    int CurrentExperience() const override;
    // The price of the level after the current one: at level 3 this is GetPrice(4). Returns 0
    // without a pricing definition, which stops levelling.
    int NextLevelRequiredExperience() const override { return _levelablePricingDefinition ? _levelablePricingDefinition->GetPrice(Level() + 1) : 0; }
    Engine::Signal<>& OnExperienceChanged() override { return _experienceChanged; }
    Engine::Signal<int>& OnLevelChanged() override { return _levelChanged; }

    // The highest claimed level. It is a single number, so claiming level 5 also marks all lower
    // levels as claimed.
    int MaxLvlUpClaimedLevel() const override { return Data().MaxClaimedLvlUpReward(); }
    void ClaimLvlUpReward(int level, Orvo::Rewards::ClaimMetaData metaData) override;
    Orvo::Rewards::Reward GetRewardForLevelUp(int level) const override;

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    void SendPaidName();
    Orvo::Currencies::CurrencyPocket* ExperiencePocket() const;
    void OnExperienceShown();
    void OnSaveReplaced();
    void LoadCosmetics();
    void MoveOldAvatars(CosmeticSystemSaveData& data);
    bool TryLevelUp();
    void SetLvlUpClaimed(int level);
    void RefreshNotification();

    Engine::Ref<LocalProfileVariable> _profileVariable;
    // Optional. Without it no cosmetics are loaded or migrated.
    Engine::Ref<CosmeticDataVariable> _cosmeticDataVariable;
    // Entries may be empty and are skipped while loading. The first avatar module in the list
    // receives the old avatars.
    std::vector<Engine::Ref<AProfileCosmeticModuleDefinition>> _cosmeticModules;
    int _freeNameChanges = 1;
    Orvo::Currencies::CurrencyAmount _nameChangeCost;
    Engine::Ref<ProfileLvlUpCost> _levelablePricingDefinition;
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _experienceCurrency;
    Engine::Ref<ProfileLvlUpRewardsConfig> _lvlUpRewardsConfig;
    Engine::Ref<Orvo::NotificationIcons::GlobalNotificationHolder> _isLvlUpRewardAvailableNotification;

    // True while OnExperienceShown spends experience, so that its own changes don't call it again.
    bool _isLevelingUp = false;
    Orvo::Utils::SafeSignal<> _nameChanged;
    Orvo::Utils::SafeSignal<> _experienceChanged;
    // Carries the final level after one or more level-ups. Levels gained during loading aren't
    // sent.
    Orvo::Utils::SafeSignal<int> _levelChanged;
};

}  // namespace Entities::Profile
