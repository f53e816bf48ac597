/*
 * Sells offers through the store and grants their rewards when paid orders arrive. PurchaseInStore
 * puts a shared PurchaseContext under the product's ID in DevicePurchases, starts the purchase and
 * waits. The listener finds the same object by that ID, grants its reward and writes the result
 * into it, which ends the wait. An order without such an object is matched to the offer now sold
 * under its product ID.
 */
#include "liveops/offers/StorePurchases.h"

#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "liveops/offers/OfferManager.h"
#include "services/purchasing/DevicePurchases.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Purchasing::DevicePurchases;
using Purchasing::IPurchasingManager;
using Purchasing::StoreProduct;
using enum OfferPurchaseFailureReason;

// Returns what the player was shown when the last purchase of the product began. Returns null if a later order comes from outside the game.
static std::shared_ptr<PurchaseContext> FindStartedPurchase(const std::string& productID) {
    auto* device = AGame::Service<DevicePurchases>();
    return device ? std::dynamic_pointer_cast<PurchaseContext>(device->Shown(productID)) : nullptr;
}

std::string ProductInProgress(const IBaseOffer& offer) {
    auto* store = AGame::Service<IPurchasingManager>();
    if (!store) return "";
    const std::string current = offer.Pricing().ProductID();
    if (store->IsPurchaseInProgress(current)) return current;
    // A sale may have started a purchase under another product ID, so the other variants of the
    // offer are checked too.
    auto* provider = OfferDefinitionsTranslator::TryGetOfferProvider(offer.OfferID());
    for (const IBaseOffer* variant : provider ? provider->GetAllOffers() : std::vector<IBaseOffer*>()) {
        const std::string product = variant ? variant->Pricing().ProductID() : "";
        // The store refuses a second purchase of the current product itself, and says why.
        if (!product.empty() && product != current && store->MayBePaid(product)) return product;
    }
    return "";
}

Engine::Task<PurchaseContext> PurchaseInStore(PurchaseContext purchase) {
    std::string product = purchase.Pricing.ProductID();
    auto* store = AGame::Service<IPurchasingManager>();
    auto* device = AGame::Service<DevicePurchases>();
    auto fail = [&](OfferPurchaseFailureReason reason) { return purchase.SetFailed(reason), purchase; };
    if (!store || !device) co_return fail(Unknown);
    bool isWaiting = store->IsPurchaseInProgress(product) || (purchase.Offer && !ProductInProgress(*purchase.Offer).empty());
    if (isWaiting) co_return fail(ExistingPurchasePending);
    auto earlierPurchase = device->Shown(product);
    auto startedPurchase = std::make_shared<PurchaseContext>(purchase);
    // Must come before InitiatePurchase, because an answer of the store can only be matched
    // through this entry.
    device->SetShown(product, startedPurchase);
    if (!store->InitiatePurchase(product)) {
        device->SetShown(product, earlierPurchase);  // the order of the earlier purchase may still arrive
        co_return fail(Unknown);
    }
    // Ends on a result from the listener, or when the store is gone, no longer has the purchase in
    // progress or has deferred it. The service is fetched anew at each check, because it may
    // disappear during the wait.
    co_await Engine::Until([&] {
        store = AGame::Service<IPurchasingManager>();
        return startedPurchase->State != PurchaseState::Undefined || !store || !store->IsPurchaseInProgress(product) ||
               store->IsProductDeferred(product);
    });
    // No result came, so the reward may still follow: the entry stays in DevicePurchases, where a
    // later order can find it.
    if (startedPurchase->State == PurchaseState::Undefined) startedPurchase->State = PurchaseState::Pending;
    co_return *startedPurchase;
}

// Returns the purchase of an order. An order that began on another device, or before the offer existed, gives what is sold now.
static std::optional<PurchaseContext> PurchaseFor(const StoreProduct& product, int quantity) {
    auto startedPurchase = FindStartedPurchase(product.Definition.Id);
    IBaseOffer* offer = startedPurchase ? nullptr : OfferDefinitionsTranslator::TryGetOfferByProductID(product.Definition.Id);
    if (!startedPurchase && !offer) return std::nullopt;
    // What the player was shown has priority over the current offer, so a sale that ended
    // meanwhile still gives its own reward. This is a copy, so the caller must write the result
    // back.
    PurchaseContext purchase = startedPurchase ? *startedPurchase : PurchaseContext(*offer, "Undefined");
    // The started purchase may be Pending or failed from before, so the copy begins without a
    // result.
    purchase.State = PurchaseState::Undefined;
    purchase.FailureReason = None;
    // An empty reward is a mistake in the data. The order waits until it is corrected.
    if (Rewards::RewardUtils::IsEmpty(purchase.RewardInstance)) return std::nullopt;
    Rewards::RewardList units;
    // Each unit gets its own copy: a quantity of 3 gives a list of three rewards.
    for (int i = 0; i < quantity; ++i) units.push_back(purchase.RewardInstance->GetCopy());
    purchase.RewardInstance = Rewards::RewardUtils::FromList(std::move(units));
    return purchase;
}

bool OfferPurchaseListener::IsListeningToId(const std::string& id) const {
    return FindStartedPurchase(id) || OfferDefinitionsTranslator::TryGetOfferByProductID(id);
}

void OfferPurchaseListener::OnPurchaseFailed(const StoreProduct& product, Purchasing::PurchaseFailureReason) {
    // Sets the result that PurchaseInStore waits for. Without a started purchase, there is nothing
    // to update.
    if (auto startedPurchase = FindStartedPurchase(product.Definition.Id)) startedPurchase->SetFailed(OfferPurchaseFailureReason::Unknown);
}

// After a refund, the offer can be bought again.
void OfferPurchaseListener::OnOwnershipChanged(const StoreProduct& product, bool isOwned) {
    IBaseOffer* offer = OfferDefinitionsTranslator::TryGetOfferByProductID(product.Definition.Id);
    auto* manager = AGame::Service<OfferManager>();
    if (!offer || !manager) return;
    Rewards::Reward reward = Engine::Random::Separately([&] { return offer->GenerateFullReward(); });
    for (const Rewards::Reward& part : Rewards::RewardUtils::FlattenRewardInstanceToList(reward)) {
        // Parts that aren't an IOwnableReward are left alone, both when ownership is gained and
        // when it is lost.
        if (const auto* ownable = Engine::As<const Rewards::IOwnableReward>(part.get())) ownable->SetOwned(isOwned);
    }
    if (!isOwned) manager->ResetOfferPurchased(offer->OfferID());
}

bool OfferPurchaseListener::CanProcessPurchase(const StoreProduct& product, int quantity) {
    auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
    // Builds the purchase only to test whether its whole reward can be claimed; nothing is granted
    // here.
    auto purchase = Engine::Random::Separately([&] { return PurchaseFor(product, quantity); });
    return claimer && purchase && claimer->CanBeFullyClaimed(purchase->RewardInstance);
}

bool OfferPurchaseListener::ProcessPurchase(const StoreProduct& product, int quantity) {
    auto purchase = PurchaseFor(product, quantity);
    if (!purchase) return false;
    auto startedPurchase = FindStartedPurchase(product.Definition.Id);
    CompletePurchase(*purchase, {}, quantity);
    if (purchase->State != PurchaseState::Success) return false;
    // purchase is a copy, so the result must also go into the shared object, or PurchaseInStore
    // would report Pending for a granted order.
    if (startedPurchase) startedPurchase->State = PurchaseState::Success;
    return true;
}

static const Engine::Described<OfferPurchaseListener> described;

}  // namespace Orvo::UniversalOffers
