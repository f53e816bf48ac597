/*
 * Decides which price of a reward is current, whether it can be bought and how purchases count.
 * The provider is itself the regular offer, and its sales are further offers with their own IDs
 * that refer back to it. IsAvailableFor builds on IsStillForSale, then draws a trial reward and
 * weighs it against the given price. SetUpSales has to run before the rest, because the other
 * methods use the sales without a null check.
 */
#include "liveops/offers/OfferDefinitionProvider.h"

#include "engine/content/AssetReview.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/stats/conditions/RuntimeDefineCondition.h"
#include "liveops/offers/OfferManager.h"

namespace Orvo::UniversalOffers {

using Core::AGame;

IBaseOffer* OfferDefinitionProvider::GetCurrentBaseOffer() {
    for (const auto& sale : _variants) {
        if (sale->IsOn()) return sale.get();
    }
    // Falls back to the regular offer, so the result is never null here.
    return this;
}

std::vector<IBaseOffer*> OfferDefinitionProvider::GetAllOffers() {
    // The regular offer comes first, so a search by ID reaches it before its sales.
    std::vector<IBaseOffer*> offers{this};
    for (const auto& sale : _variants) offers.push_back(sale.get());
    return offers;
}

void OfferDefinitionProvider::Initialize() {
    for (const auto& sale : _variants) sale->Enable();
    if (auto* variable = _pricing.Variable()) variable->OnChangedEvent.Add({this, &OfferDefinitionProvider::OnVariableChanged});
    // Runs last, after the sales and the price variable are connected. Disable undoes the steps in
    // reverse order.
    ABaseOfferDefinitionProvider::Initialize();
}

void OfferDefinitionProvider::Disable() {
    ABaseOfferDefinitionProvider::Disable();
    if (auto* variable = _pricing.Variable()) variable->OnChangedEvent.Remove({this, &OfferDefinitionProvider::OnVariableChanged});
    for (const auto& sale : _variants) sale->Disable();
}

void OfferDefinitionProvider::SetUpSales() {
    std::erase(_variants, nullptr);
    for (const auto& sale : _variants) sale->SetProvider(*this);
}

void OfferDefinitionProvider::SetUpRemoteSales() {
    // Drops incomplete variants first, so that SetUpSales links only those that stay.
    RemoveIncomplete(_variants);
    SetUpSales();
}

bool OfferDefinitionProvider::IsPurchased() const {
    auto* manager = AGame::Service<OfferManager>();
    // Uses manager without a check, which works because the next line tests it before calling
    // this.
    auto isPurchased = [&](const auto& sale) { return manager->IsOfferPurchased(sale->OfferID(), true); };
    return manager && (manager->IsOfferPurchased(OfferID(), true) || std::ranges::any_of(_variants, isPurchased));
}

void OfferDefinitionProvider::CountSale(int count) {
    auto* manager = AGame::Service<OfferManager>();
    // Only one-time offers need this record, since IsStillForSale ignores purchases of the others.
    // A negative count takes a failed purchase back.
    if (manager && _oneTimePurchase) manager->PurchasedOffers().Add(OfferID(), count);
}

bool OfferDefinitionProvider::IsStillForSale() const {
    // Asks for the manager separately, because IsPurchased also returns false without one. A
    // one-time offer would then seem unsold and could be bought again.
    return IsRequirementMet() && (!_oneTimePurchase || (AGame::IsServiceRegistered<OfferManager>() && !IsPurchased()));
}

bool OfferDefinitionProvider::IsAvailableFor(const PricingData& pricing) const {
    if (!IsStillForSale() || (pricing.Type() == PricingType::RealCurrency && Utils::GlobalRuntimeDefines::Contains("REMOVE_IAPS"))) return false;
    auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
    // Only a trial for the checks below. A random preset may give something else at the purchase.
    Rewards::Reward reward = Engine::Random::Separately([this] { return GenerateSingleReward(); });
    std::span<const Currencies::CurrencyAmount> prices = pricing.Prices();
    // If the offer brings more than its reward, first(0) passes an empty price list, so the reward
    // isn't held against the price at all.
    return claimer && Rewards::IsWorthBuying(reward, _bringsMore ? prices.first(0) : prices) && claimer->CanBeFullyClaimed(reward);
}

// Returns true until the offer was bought once at its usual price, if designers want to double the first purchase. Sales don't count, because they
// have their own IDs.
bool OfferDefinitionProvider::IsDoubled() const {
    auto* manager = AGame::Service<OfferManager>();
    // Without a manager, a first purchase can't be told from a later one, so nothing is doubled.
    return _doubleFirstPurchase && manager && !manager->IsOfferPurchased(OfferID());
}

Rewards::Reward OfferDefinitionProvider::GenerateSingleReward() const {
    Rewards::Reward reward = _reward ? _reward->TryGenerateReward(true, nullptr) : nullptr;
    // Replaces null with an empty reward, so callers can use the result directly.
    return reward ? reward : std::make_shared<Rewards::EmptyRewardInstance>();
}

void OfferDefinitionProvider::FindMistakes(const Engine::AssetReview& review) const {
    if (_pricing.IsEmpty()) review.Report("The offer has no price. Set one, such as { \"type\": \"Free\" }.", "pricing");
    else _pricing.FindMistakes("pricing", review);
    // A missing preset alone is no mistake, because a subclass may override GenerateSingleReward
    // and supply the reward itself.
    bool isEmpty = !_reward && Engine::Is<Rewards::EmptyRewardInstance>(GenerateSingleReward().get());
    if (isEmpty) review.Report("The offer contains nothing. Set a reward, such as a CurrencyRewardPreset.", "reward");
    std::set<std::string> offerIDs;
    int number = 0;
    for (const auto& sale : _variants) {
        const std::string location = fmt::format("variants[{}]", number++);
        sale->FindMistakes(location, review);
        // insert reports false if an earlier sale already added this ID.
        if (!offerIDs.insert(sale->OfferID()).second)
            review.Report("Another sale has the same ID, so buying one ends both. Set another ID.", location + ".id");
    }
}

void OfferDefinitionProvider::Describe(Engine::TypeBuilder<OfferDefinitionProvider>& type) {
    using Self = OfferDefinitionProvider;
    type.Base<ABaseOfferDefinitionProvider>();
    type.Fields<&Self::_claimMetaData, &Self::_oneTimePurchase, &Self::_bringsMore, &Self::_variants>();
    type.BothCapitalized<&Self::_pricing, &Self::_reward, &Self::_visual, &Self::_doubleFirstPurchase>();
    type.Saved("ClaimMeta", &Self::_claimMetaData);
    type.Saved("OneTime", &Self::_oneTimePurchase);
    type.Saved("Variants", &Self::_variants).Replace();
    // Both paths link the sales to this provider, but only the one after reading also removes
    // incomplete variants.
    type.AfterLoad(&Self::SetUpSales).AfterRead(&Self::SetUpRemoteSales);
}
static const Engine::Reviewed<OfferDefinitionProvider> reviewedOffer([](const OfferDefinitionProvider& offer, Engine::AssetReview& review) {
    offer.FindMistakes(review);
});

}  // namespace Orvo::UniversalOffers
