/*
 * Finds offers by ID and picks the one that best covers a currency the player lacks. An offer
 * draws its reward in advance, AmountOf counts a currency in that draw, and Closest ranks two
 * offers by these amounts. Each generator runs Closest over its own lists, the manager runs it
 * again over the generators' winners, and DisplayOffer hands the results to a window. The lookups
 * return pointers into the generators' vectors, so adding or removing offers would invalidate what
 * callers hold.
 */
#include "services/purchasing/offers/BaseOfferManager.h"

#include "engine/content/KnownNames.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/DrawInAdvance.h"
#include "framework/economy/rewards/PayScale.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/purchasing/offers/OffersByIDConverter.h"

namespace Orvo::Offers {

using Currencies::CurrencyAmount;

Rewards::Reward AOfferDefinition::CreateReward(int unit) const {
    if (!_reward) return nullptr;
    Rewards::Reward reward = Rewards::DrawInAdvance(_offerID, [this] { return _reward->TryGenerateReward(true, nullptr); }, unit);
    // An empty reward becomes null, so callers can use a null test alone to see whether there is
    // anything to sell.
    return Rewards::RewardUtils::IsEmpty(reward) ? nullptr : reward;
}

int AOfferDefinition::AmountOf(const Currencies::ABaseCurrencyDefinition* currency) const {
    // Counts the reward drawn for unit 0. For a random reward the result is therefore the amount
    // of this one draw, not an average.
    Rewards::Reward reward = Engine::Random::Separately([this] { return CreateReward(); });
    if (!reward || !currency) return 0;
    auto currencies = Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(reward);
    // Takes the first entry for the currency. Amounts are not added up here.
    auto found = std::ranges::find(currencies, currency, &CurrencyAmount::Definition);
    return found == currencies.end() ? 0 : found->Value();
}

// A positive _nights takes precedence over _price.
CurrencyAmount VirtualCurrencyOfferDefinition::GetPrice() const { return _nights > 0 ? Rewards::PayScale::PriceFor(_nights) : _price; }

bool VirtualCurrencyOfferDefinition::IsComplete() const {
    // A price of 0 without _nights counts as no price, so OffersByIDConverter rejects a changed
    // offer that would be free.
    bool hasPrice = _nights > 0 || (_price.IsDefined() && _price.ExactValue() > 0);
    return hasPrice && RewardPreset() && RewardPreset()->IsAvailable(nullptr);
}

template <class T>
static const T* Find(const std::vector<T>& offers, std::string_view id) {
    // If two offers share an ID, the first one in the list is found.
    auto found = std::ranges::find(offers, id, &AOfferDefinition::OfferID);
    return found == offers.end() ? nullptr : &*found;
}

const IAPOfferDefinition* BasicOfferGenerator::GetIAPOffer(std::string_view offerID) const { return Find(_realCurrencyOffers, offerID); }
std::vector<std::string> BasicOfferGenerator::ExchangeIDs() const {
    std::vector<std::string> ids;
    for (const VirtualCurrencyOfferDefinition& offer : _virtualCurrencyOffers) ids.push_back(offer.OfferID());
    return ids;
}

const VirtualCurrencyOfferDefinition* BasicOfferGenerator::GetVirtualCurrencyOffer(std::string_view offerID) const {
    return Find(_virtualCurrencyOffers, offerID);
}

// Null, or an offer without the needed currency, counts as 0 and loses to one that grants some.
// Otherwise enough beats too little, the smaller wins if both are enough, and the larger wins if
// neither is. For a need of 100, 120 beats 80, 120 beats 500, and 80 beats 50.
const AOfferDefinition* BasicOfferGenerator::Closest(const CurrencyAmount& need, const AOfferDefinition* first, const AOfferDefinition* second) {
    int firstAmount = first ? first->AmountOf(need.Definition()) : 0, secondAmount = second ? second->AmountOf(need.Definition()) : 0;
    if (secondAmount <= 0) return firstAmount > 0 ? first : nullptr;
    if (firstAmount <= 0) return second;
    bool isFirstEnough = firstAmount >= need.Value(), isSecondEnough = secondAmount >= need.Value();
    if (isFirstEnough != isSecondEnough) return isFirstEnough ? first : second;
    // Both comparisons include equality, so a tie keeps the first offer.
    return (isFirstEnough ? firstAmount <= secondAmount : firstAmount >= secondAmount) ? first : second;
}

const AOfferDefinition* BasicOfferGenerator::GetClosestOfferForCurrency(const CurrencyAmount& need) const {
    const AOfferDefinition* best = nullptr;
    // This loop must run first: Closest keeps the earlier offer on a tie, which is what prefers
    // virtual currency.
    for (const auto& offer : _virtualCurrencyOffers) best = Closest(need, best, &offer);
    for (const auto& offer : _realCurrencyOffers) best = Closest(need, best, &offer);
    return best;
}

const IAPOfferDefinition* BaseOfferManager::GetRealCurrencyOffer(std::string_view offerID) const {
    for (const auto& generator : _offerGenerators) {
        if (const auto* offer = generator ? generator->GetIAPOffer(offerID) : nullptr) return offer;
    }
    return nullptr;
}

const VirtualCurrencyOfferDefinition* BaseOfferManager::GetVirtualCurrencyOffer(std::string_view offerID) const {
    for (const auto& generator : _offerGenerators) {
        if (const auto* offer = generator ? generator->GetVirtualCurrencyOffer(offerID) : nullptr) return offer;
    }
    return nullptr;
}

const AOfferDefinition* BaseOfferManager::TryGetCurrencyOffer(const CurrencyAmount& forAmount) const {
    const AOfferDefinition* best = nullptr;
    for (const auto& generator : _currencyOfferGenerators) {
        // A tie between generators goes to the earlier one in the list, even if its offer is for
        // real money and the later one is not.
        if (generator) best = BasicOfferGenerator::Closest(forAmount, best, generator->GetClosestOfferForCurrency(forAmount));
    }
    return best;
}

bool BaseOfferManager::DisplayOffer(std::vector<CurrencyAmount> currenciesNeeded) const {
    NeededOffers needed;
    for (const CurrencyAmount& amount : currenciesNeeded) {
        const AOfferDefinition* offer = TryGetCurrencyOffer(amount);
        // A currency without an offer is left out of both lists, so Missing[i] and Offers[i] stay
        // a pair. SingleOfferWindowController reads them with the same index.
        if (!offer) continue;
        needed.Missing.push_back(amount);
        needed.Offers.push_back(offer);
    }
    return !needed.Offers.empty() && _singleOfferWindow && _singleOfferWindow->OpenWindow(needed);
}

void AOfferDefinition::Describe(Engine::TypeBuilder<AOfferDefinition>& type) {
    type.Both("ID", &AOfferDefinition::_offerID).field.Needed();
    type.Field<&AOfferDefinition::_reward>().Needed("The offer contains nothing. Set a reward.");
    type.Saved("RewDef", &AOfferDefinition::_reward);
}
void VirtualCurrencyOfferDefinition::Describe(Engine::TypeBuilder<VirtualCurrencyOfferDefinition>& type) {
    type.Base<AOfferDefinition>();
    type.Field<&VirtualCurrencyOfferDefinition::_price>();
    // Goes through SetPrice to clear _nights. If an offer had 2 nights and the data sets a price
    // of 50, GetPrice would otherwise still return the price of 2 nights.
    type.Read("Price", &VirtualCurrencyOfferDefinition::SetPrice);
    type.Both("Nights", &VirtualCurrencyOfferDefinition::_nights).AtLeast(0);
}
void BasicOfferGenerator::Describe(Engine::TypeBuilder<BasicOfferGenerator>& type) {
    type.Fields<&BasicOfferGenerator::_realCurrencyOffers, &BasicOfferGenerator::_virtualCurrencyOffers>();
    // The converter calls IsComplete, which offers for real money don't have, so it can serve only
    // this list.
    type.Saved("offers", &BasicOfferGenerator::_virtualCurrencyOffers)
        .Convert(std::make_shared<OffersByIDConverter<VirtualCurrencyOfferDefinition>>());
}
void BaseOfferManager::Describe(Engine::TypeBuilder<BaseOfferManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Fields<&BaseOfferManager::_offerGenerators, &BaseOfferManager::_currencyOfferGenerators, &BaseOfferManager::_singleOfferWindow>();
}

static const Engine::NamesOf<BasicOfferGenerator> exchanges("exchange", &BasicOfferGenerator::ExchangeIDs);

}  // namespace Orvo::Offers
