#include "liveops/offers/StorePurchases.h"

#include "engine/math/Random.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/saving/containers/DataContainerStorage.h"
#include "liveops/offers/OfferManager.h"
#include "services/purchasing/IPurchasingManager.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Purchasing::IPurchasingManager;
using Purchasing::StoreProduct;
using enum OfferPurchaseFailureReason;

std::shared_ptr<PurchaseContext> BegunPurchasesVariable::Find(std::string_view productID) {
    for (const auto& purchase : GetValue()->List) {
        if (purchase && purchase->Pricing.ProductID() == productID) return purchase;
    }
    return nullptr;
}

bool BegunPurchasesVariable::Begin(std::shared_ptr<PurchaseContext> purchase) {
    auto& list = GetValue()->List;
    std::erase(list, Find(purchase->Pricing.ProductID()));
    list.push_back(std::move(purchase));
    return Engine::Guarded("Saving what is bought", [this] {
        SetDirty(Saving::DirtyFlag::OnEndOfFrame);
        ContainerDefinition()->Storage().SaveChanges();
    });
}

void BegunPurchasesVariable::End(const std::shared_ptr<PurchaseContext>& purchase) {
    if (std::erase(GetValue()->List, purchase) > 0) SetDirty(Saving::DirtyFlag::OnEndOfFrame);
}

static std::shared_ptr<PurchaseContext> FindBegun(const std::string& productID) {
    auto* manager = AGame::Service<OfferManager>();
    return manager && manager->BegunPurchases() ? manager->BegunPurchases()->Find(productID) : nullptr;
}

static IBaseOffer* FindOffer(const std::string& productID) {
    auto* translator = OfferDefinitionsTranslator::Instance();
    return translator ? translator->TryGetOfferByProductID(productID) : nullptr;
}

std::string ProductInProgress(const IBaseOffer& offer) {
    auto* store = AGame::Service<IPurchasingManager>();
    auto* manager = AGame::Service<OfferManager>();
    auto* translator = OfferDefinitionsTranslator::Instance();
    if (!store || !manager || !manager->BegunPurchases() || !translator) return "";
    const std::string& current = offer.Pricing().ProductID();
    if (store->IsPurchaseInProgress(current)) return current;
    const auto* provider = translator->TryGetOfferProvider(offer.OfferID());
    for (const auto& purchase : manager->BegunPurchases()->GetValue()->List) {
        bool isSameOffer = provider && purchase && translator->TryGetOfferProvider(purchase->OfferID) == provider;
        // The store refuses a second purchase of the current product itself, and says why.
        bool isOther = isSameOffer && purchase->Pricing.ProductID() != current;
        if (isOther && store->MayBePaid(purchase->Pricing.ProductID())) return purchase->Pricing.ProductID();
    }
    return "";
}

Engine::Task<PurchaseContext> PurchaseInStore(PurchaseContext purchase) {
    std::string product = purchase.Pricing.ProductID();
    auto* store = AGame::Service<IPurchasingManager>();
    auto* manager = AGame::Service<OfferManager>();
    auto failed = [&](OfferPurchaseFailureReason reason) { return purchase.SetFailed(reason), purchase; };
    if (!store || !manager || !manager->BegunPurchases()) co_return failed(Unknown);
    bool isWaiting = store->IsPurchaseInProgress(product) || (purchase.Offer && !ProductInProgress(*purchase.Offer).empty());
    if (isWaiting) co_return failed(ExistingPurchasePending);
    auto earlier = manager->BegunPurchases()->Find(product);
    auto begun = std::make_shared<PurchaseContext>(purchase);
    if (!manager->BegunPurchases()->Begin(begun) || !store->InitiatePurchase(product)) {
        // Otherwise, the refused purchase would determine the reward of a later order. The order of the earlier purchase may still arrive.
        if (earlier) manager->BegunPurchases()->Begin(earlier);
        else manager->BegunPurchases()->End(begun);
        co_return failed(Unknown);
    }
    co_await Engine::Until([&] {
        store = AGame::Service<IPurchasingManager>();
        return begun->State != PurchaseState::Undefined || !store || !store->IsPurchaseInProgress(product) || store->IsProductDeferred(product);
    });
    if (begun->State == PurchaseState::Undefined) begun->State = PurchaseState::Pending;
    co_return *begun;
}

// Returns the purchase of an order. An order that began on another device, or before the offer existed, gives what is sold now.
static std::optional<PurchaseContext> PurchaseFor(const StoreProduct& product, int quantity) {
    auto begun = FindBegun(product.Definition.Id);
    IBaseOffer* offer = begun ? nullptr : FindOffer(product.Definition.Id);
    if (!begun && !offer) return std::nullopt;
    PurchaseContext purchase = begun ? *begun : PurchaseContext(*offer, "Undefined");
    purchase.State = PurchaseState::Undefined;
    purchase.FailureReason = None;
    if (!purchase.RewardInstance) return std::nullopt;
    Rewards::RewardList units;
    for (int i = 0; i < quantity; ++i) units.push_back(purchase.RewardInstance->GetCopy());
    purchase.RewardInstance = Rewards::RewardUtils::FromList(std::move(units));
    return purchase;
}

bool OfferPurchaseListener::IsListeningToId(const std::string& id) const { return FindBegun(id) || FindOffer(id); }

void OfferPurchaseListener::OnPurchaseFailed(const StoreProduct& product, Purchasing::PurchaseFailureReason reason) {
    auto begun = FindBegun(product.Definition.Id);
    if (!begun) return;
    begun->SetFailed(OfferPurchaseFailureReason::Unknown);
    if (Purchasing::IsFinal(reason)) AGame::Service<OfferManager>()->BegunPurchases()->End(begun);
}

// After a refund, the offer can be bought again.
void OfferPurchaseListener::OnOwnershipChanged(const StoreProduct& product, bool isOwned) {
    IBaseOffer* offer = FindOffer(product.Definition.Id);
    auto* manager = AGame::Service<OfferManager>();
    if (!offer || !manager) return;
    Rewards::Reward reward = Engine::Random::Separately([&] { return offer->GenerateFullReward(); });
    for (const Rewards::Reward& part : Rewards::RewardUtils::FlattenRewardInstanceToList(reward)) {
        if (const auto* ownable = Engine::As<const Rewards::IOwnableReward>(part.get())) ownable->SetOwned(isOwned);
    }
    if (!isOwned) manager->ResetOfferPurchased(offer->OfferID());
}

bool OfferPurchaseListener::CanProcessPurchase(const StoreProduct& product, int quantity) {
    auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
    auto purchase = Engine::Random::Separately([&] { return PurchaseFor(product, quantity); });
    return claimer && purchase && claimer->CanBeFullyClaimed(purchase->RewardInstance);
}

bool OfferPurchaseListener::ProcessPurchase(const StoreProduct& product, int quantity) {
    auto purchase = PurchaseFor(product, quantity);
    if (!purchase) return false;
    auto begun = FindBegun(product.Definition.Id);
    CompletePurchase(*purchase, {}, quantity);
    bool isDone = purchase->State == PurchaseState::Success;
    if (!begun || !isDone) return isDone;
    begun->State = PurchaseState::Success;
    if (auto* manager = AGame::Service<OfferManager>()) manager->BegunPurchases()->End(begun);
    return true;
}

static const Engine::Described<BegunPurchasesVariable, OfferPurchaseListener> described;

}  // namespace Orvo::UniversalOffers
