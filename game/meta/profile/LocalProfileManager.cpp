#include "game/meta/profile/LocalProfileManager.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "services/account/IPlayerAccount.h"

namespace Entities::Profile {

using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyPocket;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Rewards::Reward;

void LocalProfileManager::PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    dependencies.insert(typeid(ICurrencyManager));
}

Engine::Task<> LocalProfileManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    if (GetName().empty()) Data().SetName(LocalProfileSO::DefaultName);
    LoadCosmetics();
    if (_cosmeticDataVariable) _cosmeticDataVariable->Replaced.AddListener({this, &LocalProfileManager::LoadCosmetics});
    // The game may have ended after a run was paid and before the player saw it arrive.
    while (TryLevelUp()) {}
    if (CurrencyPocket* pocket = ExperiencePocket())
        pocket->SignalOnCurrencyDisplayValueChange.AddListener({this, &LocalProfileManager::OnExperienceShown});
    RefreshNotification();
    co_return;
}

void LocalProfileManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<ILevelableProfileManager>();
    RegisterAs<IProfileManager>();
}

void LocalProfileManager::UnregisterService() {
    UnregisterAs<IProfileManager>();
    UnregisterAs<ILevelableProfileManager>();
    ALoadableServiceManager::UnregisterService();
}

void LocalProfileManager::OnDestroy() {
    ALoadableServiceManager::OnDestroy();
    if (CurrencyPocket* pocket = ExperiencePocket())
        pocket->SignalOnCurrencyDisplayValueChange.RemoveListener({this, &LocalProfileManager::OnExperienceShown});
}

void LocalProfileManager::LoadCosmetics() {
    for (const auto& module : _cosmeticModules) {
        if (module && _cosmeticDataVariable) module->Load(*_cosmeticDataVariable->GetValue());
    }
}

// Name

Engine::Task<NameChangeResult> LocalProfileManager::TryChangeName(std::string newName) {
    Engine::Ref<LocalProfileManager> self(this);
    auto* account = AGame::Service<Orvo::Accounts::IPlayerAccount>();
    if (account && !co_await account->ChangePlayerName(newName)) co_return NameChangeResult{false, self ? GetName() : ""};
    if (!self) co_return NameChangeResult{};
    Data().SetName(newName);
    Data().SetNameChangeCount(NameChangeCount() + 1);
    _nameChanged.Dispatch();
    co_return NameChangeResult{true, std::move(newName)};
}

bool LocalProfileManager::TrySpendNameChangeCost() {
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (IsNameChangeFree() || !_nameChangeCost.Definition()) return true;
    if (currencies && currencies->TrySpendCurrency(_nameChangeCost)) return true;
    Orvo::Currencies::IShopping::TryOpenShop(_nameChangeCost.Definition());
    return false;
}

// Experience

CurrencyPocket* LocalProfileManager::ExperiencePocket() const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    return currencies && _experienceCurrency ? currencies->GetCurrencyPocket(_experienceCurrency.Get()) : nullptr;
}

int LocalProfileManager::CurrentExperience() const {
    CurrencyPocket* pocket = ExperiencePocket();
    return pocket ? pocket->DisplayValue() : 0;
}

bool LocalProfileManager::TryLevelUp() {
    int price = NextLevelRequiredExperience();
    auto* currencies = AGame::Service<ICurrencyManager>();
    if (price < 1 || !currencies || !currencies->TrySpendCurrency({_experienceCurrency.Get(), static_cast<double>(price)})) return false;
    Data().SetProfileLevel(Level() + 1);
    return true;
}

void LocalProfileManager::OnExperienceShown(CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) {
    if (_isLevelingUp) return;  // it is what a level costs
    int before = Level();
    for (Engine::Busy busy(_isLevelingUp); TryLevelUp();) {}
    _experienceChanged.Dispatch();
    if (Level() > before) {
        _levelChanged.Dispatch(Level());
        Orvo::Core::Announce("The player has a new level", ProfileLvlUpEvent(Level()));
    }
    RefreshNotification();
}

// Rewards

Reward LocalProfileManager::GetRewardForLevelUp(int level) const {
    return _lvlUpRewardsConfig ? _lvlUpRewardsConfig->GenerateRewards(level) : std::make_shared<Orvo::Rewards::MultiRewardInstance>();
}

void LocalProfileManager::ClaimLvlUpReward(int level, Orvo::Rewards::ClaimMetaData metaData) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    if (!claimer || !IsLvlUpRewardClaimable(level)) return;
    Reward reward = GetRewardForLevelUp(level);
    // Marked first, since whoever hears of the reward may ask for it once more.
    SetLvlUpClaimed(level);
    if (!claimer->TryClaim(reward, std::move(metaData))) return SetLvlUpClaimed(level - 1);
    Orvo::Core::Announce("A level's reward was taken", ProfileLvlUpRewardClaimedEvent(level, reward));
}

void LocalProfileManager::SetLvlUpClaimed(int level) {
    Data().SetMaxClaimedLvlUpReward(level);
    RefreshNotification();
}

void LocalProfileManager::RefreshNotification() {
    if (_isLvlUpRewardAvailableNotification) _isLvlUpRewardAvailableNotification->SetOwnNotificationEnabled(MaxLvlUpClaimedLevel() < Level());
}

void LocalProfileManager::Describe(Engine::TypeBuilder<LocalProfileManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("profile", &LocalProfileManager::_profileVariable);
    type.Field("cosmetics", &LocalProfileManager::_cosmeticDataVariable);
    type.Field("cosmeticModules", &LocalProfileManager::_cosmeticModules);
    type.Field("freeNameChanges", &LocalProfileManager::_freeNameChanges).AtLeast(0);
    type.Field("nameChangeCost", &LocalProfileManager::_nameChangeCost);
    type.Field("levelPricing", &LocalProfileManager::_levelablePricingDefinition);
    type.Field("experienceCurrency", &LocalProfileManager::_experienceCurrency);
    type.Field("levelRewards", &LocalProfileManager::_lvlUpRewardsConfig);
    type.Field("rewardNotification", &LocalProfileManager::_isLvlUpRewardAvailableNotification);
}
static const Engine::Described<LocalProfileManager> manager;

}  // namespace Entities::Profile
