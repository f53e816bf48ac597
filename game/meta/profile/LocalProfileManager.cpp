/*
 * Runs the local profile on top of the save: it loads and migrates the data, changes the name,
 * turns experience into levels and hands out level rewards. A name change first stores the paid
 * name with its price, then asks the account service, and finally either applies the name or
 * returns the price. Experience is spent in a loop until the next level is too expensive. Views
 * learn of changes through signals, and the notification follows the gap between the reached and
 * the claimed level.
 */
#include "game/meta/profile/LocalProfileManager.h"

#include "engine/callbacks/Busy.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/deals/Deal.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "services/account/IPlayerAccount.h"

namespace Entities::Profile {

using Orvo::Accounts::IPlayerAccount;
using Orvo::Core::AGame;
using Orvo::Currencies::CurrencyAmount;
using Orvo::Currencies::CurrencyPocket;
using Orvo::Currencies::ICurrencyManager;
using Orvo::Rewards::Reward;

// A player can also choose the default name.
bool IProfileManager::HasChosenName() const { return NameChangeCount() > 0 || GetName() != LocalProfileSO::DefaultName; }

std::string IProfileManager::ShownName() const {
    if (HasChosenName()) return GetName();
    const std::string* text = Orvo::Localization::Locale::Find("Profile", "Nameless");
    return text ? *text : GetName();
}

Engine::Task<> LocalProfileManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // A save without a name would otherwise show an empty one, and HasChosenName would take it for
    // a chosen name.
    if (GetName().empty()) Data().SetName(LocalProfileSO::DefaultName);
    LoadCosmetics();
    if (_cosmeticDataVariable) _cosmeticDataVariable->Replaced.AddListener({this, &LocalProfileManager::LoadCosmetics});
    _profileVariable->Replaced.AddListener({this, &LocalProfileManager::OnSaveReplaced});
    // Adds levels that the player has earned, because the game may have ended before the experience of the last run was displayed.
    while (TryLevelUp()) {
    }
    // Added after the loop above, so the levels gained while loading send no signals or events
    // from OnExperienceShown.
    if (CurrencyPocket* pocket = ExperiencePocket())
        pocket->SignalOnCurrencyDisplayValueChange.AddListener({this, &LocalProfileManager::OnExperienceShown});
    RefreshNotification();
    // Waits for the account service, because without one TryChangeName accepts the name without
    // asking a backend.
    AGame::WhenService<IPlayerAccount>().Then({this, &LocalProfileManager::SendPaidName});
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

// Updates the views after the save was replaced. Doesn't send ProfileLvlUpEvent, because the player hasn't gained a level.
void LocalProfileManager::OnSaveReplaced() {
    // The new save may have another level or claimed reward, so the notification is recomputed
    // before the listeners run.
    RefreshNotification();
    _nameChanged.Dispatch();
    _experienceChanged.Dispatch();
}

// Runs while loading and again when the cosmetic save is replaced. Old avatars must be moved
// before the modules load, so that the modules receive the migrated data.
void LocalProfileManager::LoadCosmetics() {
    if (!_cosmeticDataVariable) return;
    CosmeticSystemSaveData& data = *_cosmeticDataVariable->GetValue();
    if (data.IsEmpty()) MoveOldAvatars(data);
    for (const auto& module : _cosmeticModules) {
        if (module) module->Load(data);
    }
}

void LocalProfileManager::MoveOldAvatars(CosmeticSystemSaveData& data) {
    auto avatars = std::ranges::find_if(_cosmeticModules, [](const auto& module) { return Engine::Is<AvatarCosmeticModule>(module.Get()); });
    // Leaves before TakeOldAvatars, which would remove the old avatars from the profile with no
    // place to put them.
    if (avatars == _cosmeticModules.end()) return;
    auto [oldAvatar, unlocked] = Data().TakeOldAvatars();
    // Creates the module node even if there are no old avatars. The data is then no longer empty,
    // so LoadCosmetics doesn't migrate it again.
    CosmeticModuleSaveData& moduleData = data.GetOrCreateModuleData((*avatars)->UniqueID());
    for (const auto& avatar : unlocked) {
        if (Engine::Is<AvatarDefinition>(avatar.Get())) moduleData.GetOrCreateCosmeticData(*avatar).IsUnlocked = true;
    }
    if (Engine::Is<AvatarDefinition>(oldAvatar.Get())) moduleData.SetEquippedCosmetic(oldAvatar.Get());
}

// Takes the name by value, because the coroutine still needs it after the wait, and SendPaidName
// passes a string from the very entry that is cleared below. An exception counts as a refusal.
// Without an account service the name is accepted locally.
Engine::Task<NameChangeResult> LocalProfileManager::TryChangeName(std::string newName) {
    bool isChanged = true;
    try {
        if (auto* account = AGame::Service<IPlayerAccount>()) isChanged = co_await account->ChangePlayerName(newName);
    } catch (const std::exception& error) {
        isChanged = false;
        Debug::LogException(error);
    }
    // A copy, because the next call but one clears the stored entry while its price is still
    // needed.
    auto paidName = Data().UnconfirmedName();
    CurrencyPocket* pocket = paidName ? AGame::Service<ICurrencyManager>()->GetCurrencyPocket(paidName->Price.Definition()) : nullptr;
    Data().SetUnconfirmedName({});
    if (isChanged) {
        Data().SetName(newName);
        // Raised only for an accepted name, so a refused one doesn't use up a free change.
        Data().SetNameChangeCount(NameChangeCount() + 1);
        // The spending is counted only now that a refund is ruled out.
        if (pocket) pocket->CountSpent(paidName->Price.ExactValue());
        _nameChanged.Dispatch();
    } else if (pocket) {
        // Lives until the end of this branch, so it covers the refund below.
        Orvo::Currencies::UncountedChanges uncounted;
        pocket->Add(paidName->Price.ExactValue(), Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    co_return NameChangeResult{isChanged, GetName()};
}

bool LocalProfileManager::TrySpendNameChangeCost(const std::string& newName) {
    // Only one paid name can be stored. A second one would overwrite the price that a refund of
    // the first needs.
    if (Data().UnconfirmedName()) return false;
    PaidName name{newName, IsNameChangeFree() ? CurrencyAmount() : _nameChangeCost};
    std::vector<CurrencyAmount> prices;
    // A free change leaves the list empty, but still goes through the deal so that the name is
    // stored.
    if (name.Price.IsDefined()) prices.push_back(name.Price);
    if (Orvo::Currencies::IShopping::TryOpenShopForMissing(prices)) return false;
    // The comma expression stores the name and then returns true to report success to the deal.
    auto give = [&] { return Data().SetUnconfirmedName(name), true; };
    return Orvo::Currencies::MakeDeal({.Prices = prices, .Give = give, .MayBeRefunded = true}) == Orvo::Currencies::DealResult::Done;
}

// Sends a name that was paid for but not sent before the game ended.
void LocalProfileManager::SendPaidName() {
    if (const auto& paidName = Data().UnconfirmedName()) TryChangeName(paidName->Name);
}

// Returns null if the currency manager or the experience currency is missing, so callers must
// check it.
CurrencyPocket* LocalProfileManager::ExperiencePocket() const {
    auto* currencies = AGame::Service<ICurrencyManager>();
    return currencies && _experienceCurrency ? currencies->GetCurrencyPocket(_experienceCurrency.Get()) : nullptr;
}

// Uses the displayed value, which is also the one whose changes trigger level-ups.
int LocalProfileManager::CurrentExperience() const {
    CurrencyPocket* pocket = ExperiencePocket();
    return pocket ? pocket->DisplayValue() : 0;
}

// Buys one level with experience and returns false when that isn't possible, which ends the loops
// of the callers. If level 2 costs 100 and level 3 costs 150, a player at level 1 with 260
// experience reaches level 3 and keeps 10.
bool LocalProfileManager::TryLevelUp() {
    int price = NextLevelRequiredExperience();
    // The price is 0 without a pricing definition. Such a purchase would cost nothing, and the
    // callers could loop forever.
    return price >= 1 && Orvo::Currencies::TryBuy({{_experienceCurrency.Get(), static_cast<double>(price)}}, [this] {
               Data().SetProfileLevel(Level() + 1);
               return true;
           });
}

void LocalProfileManager::OnExperienceShown() {
    if (_isLevelingUp) return;  // the change is the experience that TryLevelUp has just spent
    int previousLevel = Level();
    // The flag is set only while the loop runs. Each purchase changes the experience and would
    // otherwise enter this method again.
    for (Engine::Busy busy(_isLevelingUp); TryLevelUp();) {
    }
    _experienceChanged.Dispatch();
    // Compares with the level from before the loop, so going from 3 to 5 reports just 5.
    if (Level() > previousLevel) {
        _levelChanged.Dispatch(Level());
        Orvo::Core::Announce("The player has reached a new level", ProfileLvlUpEvent(Level()));
    }
    RefreshNotification();
}

Reward LocalProfileManager::GetRewardForLevelUp(int level) const {
    if (!_lvlUpRewardsConfig) return std::make_shared<Orvo::Rewards::MultiRewardInstance>();
    // The key depends only on the level, such as "renown 5", so showing and claiming a reward ask
    // for the same draw.
    return Orvo::Rewards::DrawInAdvance(fmt::format("renown {}", level), [&] { return _lvlUpRewardsConfig->GenerateRewards(level); });
}

void LocalProfileManager::ClaimLvlUpReward(int level, Orvo::Rewards::ClaimMetaData metaData) {
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    if (!claimer || !IsLvlUpRewardClaimable(level)) return;
    Reward reward = GetRewardForLevelUp(level);
    // Marks the reward as claimed first, because listeners of the reward may try to claim it again.
    SetLvlUpClaimed(level);
    // Takes the mark back if the claim fails. For level 4 the stored value goes to 4 and then back
    // to 3, and the notification follows both times.
    if (!claimer->TryClaim(reward, std::move(metaData))) return SetLvlUpClaimed(level - 1);
    Orvo::Core::Announce("The reward of a player level was claimed", ProfileLvlUpRewardClaimedEvent(level, reward));
}

void LocalProfileManager::SetLvlUpClaimed(int level) {
    Data().SetMaxClaimedLvlUpReward(level);
    RefreshNotification();
}

void LocalProfileManager::RefreshNotification() {
    // On while a reached level is unclaimed: level 4 with 3 claimed turns it on. A new profile has
    // 1 for both, so it is off.
    if (_isLvlUpRewardAvailableNotification) _isLvlUpRewardAvailableNotification->SetOwnNotificationEnabled(MaxLvlUpClaimedLevel() < Level());
}

void LocalProfileManager::Describe(Engine::TypeBuilder<LocalProfileManager>& type) {
    using Self = LocalProfileManager;
    type.Base<ABaseServiceManager>();
    // The only required reference, because Data() uses it without a check.
    type.Field("profile", &Self::_profileVariable).Needed();
    type.Field("cosmetics", &Self::_cosmeticDataVariable);
    type.Field<&Self::_cosmeticModules>();
    type.Field<&Self::_freeNameChanges>().AtLeast(0);
    type.Field<&Self::_nameChangeCost>();
    type.Field("levelPricing", &Self::_levelablePricingDefinition);
    type.Field<&Self::_experienceCurrency>();
    type.Field("levelRewards", &Self::_lvlUpRewardsConfig);
    type.Field("rewardNotification", &Self::_isLvlUpRewardAvailableNotification);
}

}  // namespace Entities::Profile
