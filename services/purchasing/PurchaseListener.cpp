/*
 * Grants bought products. PurchaseListener finds the product's resolver in the designers' list and
 * passes the call on, and GlobalCurrencyRewardResolver turns the product into rewards and claims
 * them. When a purchase starts, the reward for one unit is generated and kept in DevicePurchases;
 * when the order is granted, this reward takes the place of one generated unit. A result of false
 * travels back through ProcessPurchase to its caller, and the reasons go to the log of the
 * purchasing service.
 */
#include "services/purchasing/PurchaseListener.h"

#include "engine/types/Type.h"
#include "framework/core/definitions/TypeExtensions.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "services/purchasing/DevicePurchases.h"
#include "services/purchasing/offers/BaseOfferManager.h"

namespace Orvo::Purchasing {

using Engine::LogLevel;

// Drops the message if there is no purchasing service to write it.
void LogPurchase(LogLevel level, const std::string& message) {
    if (auto* purchasing = Core::AGame::Service<IPurchasingManager>()) purchasing->Log(level, message);
}

// The first match wins, so a second entry for the same product is never found. Entries are
// compared by their trimmed ID, but productID is taken as it is. The result points into
// _purchaseDefinitions and must not be kept beyond a change of that list.
const RewardForPurchase* PurchaseListener::GetPurchaseRewardForProduct(const std::string& productID) const {
    auto found = std::find_if(_purchaseDefinitions.begin(), _purchaseDefinitions.end(),
                              [&](const RewardForPurchase& entry) { return entry.Product.ID() == productID; });
    return found == _purchaseDefinitions.end() ? nullptr : &*found;
}

// Null has two meanings here: the product isn't listed, or its entry has no resolver.
// ResolverToClaim tells them apart for the log.
APurchaseRewardResolver* PurchaseListener::ResolverFor(const std::string& productID) const {
    const RewardForPurchase* entry = GetPurchaseRewardForProduct(productID);
    return entry ? entry->RewardResolver.Get() : nullptr;
}

APurchaseRewardResolver* PurchaseListener::ResolverToClaim(const char* attempt, const std::string& productID) const {
    if (auto* resolver = ResolverFor(productID)) return resolver;
    // A listed product without a resolver is logged as an error, a product that isn't listed only
    // as a warning.
    bool isListed = GetPurchaseRewardForProduct(productID);
    LogPurchase(isListed ? LogLevel::Error : LogLevel::Warning,
                fmt::format("[PurchaseListener] {} '{}': {} on GO '{}'", attempt, productID,
                            isListed ? "reward definition has no resolver assigned" : "no reward definition", GetObject().Name()));
    return nullptr;
}

void PurchaseListener::OnPurchaseInitiated(const std::string& productID) {
    // A missing resolver is passed over silently here and in OnPurchaseFailed. It is logged once
    // the product is to be claimed.
    if (auto* resolver = ResolverFor(productID)) resolver->OnPurchaseInitiated(productID);
}

void PurchaseListener::OnPurchaseFailed(const StoreProduct& product, PurchaseFailureReason) {
    if (auto* resolver = ResolverFor(product.Definition.Id)) resolver->OnPurchaseFailed(product);
}

bool PurchaseListener::CanProcessPurchase(const StoreProduct& product, int quantity) {
    auto* resolver = ResolverToClaim("CanClaim", product.Definition.Id);
    if (!resolver) return false;
    std::string resolverName = Core::TypeExtensions::GetTypeName(resolver);
    if (resolver->CanClaim(product, quantity)) return true;
    LogPurchase(LogLevel::Warning, fmt::format("[PurchaseListener] CanClaim '{}' x{}: resolver '{}' reports NOT claimable right now",
                                               product.Definition.Id, quantity, resolverName));
    return false;
}

bool PurchaseListener::ProcessPurchase(const StoreProduct& product, int quantity) {
    std::string id = product.Definition.Id;
    auto* resolver = ResolverToClaim("Cannot claim", id);
    if (!resolver) return false;
    // The name is taken before the reward is applied, so the messages after the call don't need
    // the resolver any more.
    std::string resolverName = Core::TypeExtensions::GetTypeName(resolver);
    LogPurchase(LogLevel::Info, fmt::format("[PurchaseListener] Applying reward for '{}' x{} via resolver '{}'", id, quantity, resolverName));
    if (!resolver->OnPurchaseCompleteUnvalidated(product, quantity)) {
        LogPurchase(LogLevel::Error,
                    fmt::format("[PurchaseListener] Resolver '{}' FAILED to apply reward for '{}' x{} on GO '{}' - see resolver error above",
                                resolverName, id, quantity, GetObject().Name()));
        return false;
    }
    LogPurchase(LogLevel::Info, fmt::format("[PurchaseListener] Reward for '{}' x{} applied by resolver '{}'", id, quantity, resolverName));
    // Dispatched only after the resolver has reported success, so receivers can rely on the reward
    // being applied. The entry is looked up again because ResolverToClaim returns just the
    // resolver.
    if (const RewardForPurchase* entry = GetPurchaseRewardForProduct(id)) OnProductClaimedEvent.Dispatch(product, *entry);
    return true;
}

// A generator of its own takes precedence and gets the whole quantity in one call. Otherwise the
// product's offer creates the units one by one, numbered from 0. An empty list means that there is
// no offer, that the quantity is 0 or that a unit has no reward.
Rewards::RewardList GlobalCurrencyRewardResolver::GenerateRewards(const std::string& productID, int quantity) const {
    if (_reward) return Rewards::DrawInAdvance(productID, [&] { return _reward->GenerateRewards(quantity, true); });
    auto* offers = Core::AGame::Service<Offers::BaseOfferManager>();
    const auto* offer = offers ? offers->GetRealCurrencyOffer(productID) : nullptr;
    Rewards::RewardList units;
    for (int unit = 0; offer && unit < quantity; ++unit) {
        Rewards::Reward reward = offer->CreateReward(unit);
        // Discards the units created so far, so that the list never holds just a part of the
        // quantity.
        if (!reward) return {};
        units.push_back(std::move(reward));
    }
    return units;
}

// An update may change the product's reward before the order arrives.
void GlobalCurrencyRewardResolver::OnPurchaseInitiated(const std::string& productID) {
    auto* device = Core::AGame::Service<DevicePurchases>();
    Rewards::RewardList unit = GenerateRewards(productID, 1);
    // An empty list is not stored, and a reward shown earlier for this product then stays as it
    // is.
    if (device && !unit.empty()) device->SetShown(productID, std::make_shared<ShownPurchase>(Rewards::RewardUtils::FromList(std::move(unit))));
}

bool GlobalCurrencyRewardResolver::OnPurchaseCompleteUnvalidated(const StoreProduct& product, int quantity) {
    // Logs the reason before returning false. PurchaseListener's own message refers to this entry
    // as the "resolver error above".
    auto fail = [&](const std::string& reason) {
        LogPurchase(LogLevel::Error, "[GlobalCurrencyRewardResolver] " + reason);
        return false;
    };
    auto* claimer = Core::AGame::Service<Rewards::IGlobalRewardClaimer>();
    if (!claimer) return fail("IGlobalRewardClaimer is null");
    // Combines all units into one reward, so that the player gets either all of them or none.
    auto* device = Core::AGame::Service<DevicePurchases>();
    Rewards::Reward announcedReward = device ? device->CopyOfShownReward(product.Definition.Id) : nullptr;
    // The shown reward counts as one unit. For an order of 3, 2 more are requested and the shown
    // one is put in front; without a shown reward, all 3 are requested.
    Rewards::RewardList units = GenerateRewards(product.Definition.Id, announcedReward ? quantity - 1 : quantity);
    if (announcedReward) units.insert(units.begin(), std::move(announcedReward));
    if (units.empty()) return fail(fmt::format("Unable to apply reward for '{}' - offer definition not found", product.Definition.Id));
    Rewards::ClaimMetaData metaData;
    if (_openClaimWindow) {
        auto inWindow = std::make_shared<Rewards::OpenWindowClaimMetaData>();
        inWindow->ClaimWindowOverride = _claimWindowDefinition;
        metaData = std::move(inWindow);
    }
    if (!claimer->TryClaim(Rewards::RewardUtils::FromList(std::move(units)), std::move(metaData), true))
        return fail(fmt::format("Unable to claim all rewards for '{}' x{}", product.Definition.Id, quantity));
    // Comes after the claim, under the same product ID that GenerateRewards passes to
    // DrawInAdvance. A failed claim returns earlier and leaves the seeds as they were.
    Rewards::RewardSeeds::Advance(product.Definition.Id);
    return true;
}

void GlobalCurrencyRewardResolver::Describe(Engine::TypeBuilder<GlobalCurrencyRewardResolver>& type) {
    type.Fields<&GlobalCurrencyRewardResolver::_reward, &GlobalCurrencyRewardResolver::_openClaimWindow,
                &GlobalCurrencyRewardResolver::_claimWindowDefinition>();
}

void RewardForPurchase::Describe(Engine::TypeBuilder<RewardForPurchase>& type) {
    type.Field("productID", &RewardForPurchase::Product).Needed();
    type.Field<&RewardForPurchase::RewardResolver>().Needed("Players who buy the product get nothing. Set a resolver.");
}

void PurchaseListener::Describe(Engine::TypeBuilder<PurchaseListener>& type) { type.Field<&PurchaseListener::_purchaseDefinitions>(); }

}  // namespace Orvo::Purchasing
