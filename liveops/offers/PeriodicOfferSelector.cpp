/*
 * Sells a list of variants in order and limits the purchases of each one per period. The current
 * variant isn't stored: it follows from the purchase counts that the OfferManager keeps under each
 * offer ID, or from the price if that sets a limit. Whether a period is over follows from the time
 * of the last purchase, so both survive as long as these counts do. Variants need SetProvider
 * before use, because they ask the provider for counts, periods and shared settings. Initialize
 * then enables them and starts the timer, and Disable undoes this.
 */
#include "liveops/offers/PeriodicOfferSelector.h"

#include "engine/content/AssetReview.h"
#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/RewardWorth.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/offers/OfferManager.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
namespace TimerUtils = Timer::TimerUtils;
using Selector = PeriodicOfferSelectorDefinitionProvider;

void PeriodicOfferVariant::SetProvider(Selector& provider) {
    // Other methods call the extra prices without a null check, so empty entries have to go first.
    std::erase(_extraPrices, nullptr);
    _provider = &provider;
    // This ID is the key of the purchase counter. The provider "daily" and the variant "a" give
    // "daily_a", so changing either one starts a new count.
    _offerID = provider.UniqueID() + "_" + _variantID;
}

// Replaces all extra prices by this one. Call it before SetProvider, which removes a null price,
// and before Enable, which calculates the full price.
void PeriodicOfferVariant::SetPrice(PricingData pricing, std::shared_ptr<AChangingPrice> extraPrice) {
    _pricing = std::move(pricing);
    _extraPrices = {std::move(extraPrice)};
}

// A price in an unknown currency can't be paid, and an amount below 0 would reduce another price.
bool PeriodicOfferVariant::IsComplete() const {
    auto isPayable = [](const auto& price) { return !price || price->Price().IsDefined(); };
    auto isPrice = [](const Currencies::CurrencyAmount& price) { return price.IsDefined() && price.ExactValue() > 0; };
    // Extra prices can make up for a missing price in _pricing, because Pricing then returns the
    // sum of both.
    return !_variantID.empty() && (_pricing.IsComplete() || !_extraPrices.empty()) && std::ranges::all_of(_extraPrices, isPayable) &&
           std::ranges::all_of(_pricing.Prices(), isPrice);
}

bool PeriodicOfferVariant::IsAvailable() const {
    auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
    // Only the current variant can be bought. This check also proves that the list isn't empty,
    // which the call of front() below relies on.
    if (!claimer || !_provider->IsRequirementMet() || _provider->TryGetCurrentVariant() != this) return false;
    Rewards::Reward reward = Engine::Random::Separately([this] { return GenerateReward(); });
    // Compares the reward with the price of the first variant, because further variants cost more on purpose.
    return Rewards::IsWorthBuying(reward, _provider->_variants.front()->Prices()) && claimer->CanBeFullyClaimed(reward);
}

bool PeriodicOfferVariant::IsDoubled() const {
    auto* manager = AGame::Service<OfferManager>();
    // Without a manager, nobody can tell whether this is the first purchase, so nothing is
    // doubled.
    return _doubleFirstPurchase && manager && !manager->IsOfferPurchased(OfferID());
}

// Returns an empty reward instead of null if no reward is set or none could be generated, so
// callers can use the result directly.
Rewards::Reward PeriodicOfferVariant::GenerateReward() const {
    Rewards::Reward reward = _reward ? _reward->TryGenerateReward(true, nullptr) : nullptr;
    return reward ? reward : std::make_shared<Rewards::EmptyRewardInstance>();
}

OfferVisualBundle PeriodicOfferVariant::VisualBundle() const { return _provider->_visual.OverriddenBy(_visual); }
Rewards::ClaimMetaData PeriodicOfferVariant::ClaimMetaData() const { return _provider->_claimMetaData; }
std::string PeriodicOfferVariant::DurationTimerID() const { return _provider->ExpirationTimerID(); }

std::optional<std::pair<int, int>> PeriodicOfferVariant::UsesLimitedByPrice() const {
    // If the price is taken from a variable, the value of the variable limits the number of purchases.
    if (auto* variable = _pricing.Variable()) {
        // A balance of 10 and a price of 3 allow 3 purchases. The inner max prevents a division by
        // 0, and the outer one turns a negative balance into 0 uses.
        int uses = std::max(variable->GetValue() / std::max(_pricing.VariablePrice(), 1), 0);
        return std::pair(uses, uses);
    }
    std::optional<std::pair<int, int>> lowestUses;
    for (const auto& price : _extraPrices) {
        // Pairs compare the remaining uses first and the maximum second, so (1, 5) is lower than
        // (2, 3). Prices without a limit are skipped.
        if (auto uses = price->Uses(); uses && (!lowestUses || *uses < *lowestUses)) lowestUses = uses;
    }
    return lowestUses;
}

int PeriodicOfferVariant::UsageCountLimit() const {
    auto uses = UsesLimitedByPrice();
    // With a variable, the maximum equals the remaining uses, so it falls with each payment, such
    // as from 3 to 2.
    return uses ? uses->second : _usageCountLimit;
}

int PeriodicOfferVariant::RemainingUses() const {
    auto uses = UsesLimitedByPrice();
    // The count can exceed the limit, for example if remote data lower the limit from 5 to 3 after
    // 4 purchases. The result is then 0, not -1.
    return uses ? uses->first : std::max(_usageCountLimit - _provider->PurchaseCount(*this), 0);
}

void PeriodicOfferVariant::Enable() {
    UpdatePrices();
    if (auto* variable = _pricing.Variable()) variable->OnChangedEvent.Add({this, &PeriodicOfferVariant::OnVariableChanged});
    for (const auto& price : _extraPrices) {
        // Listens before enabling the price, so that a change raised by Enable already updates the
        // sum.
        price->Changed.AddListener({this, &PeriodicOfferVariant::OnPriceChanged});
        price->Enable();
    }
}

void PeriodicOfferVariant::Disable() {
    if (auto* variable = _pricing.Variable()) variable->OnChangedEvent.Remove({this, &PeriodicOfferVariant::OnVariableChanged});
    for (const auto& price : _extraPrices) price->Disable();
}

void PeriodicOfferVariant::OnPeriodOver() {
    for (const auto& price : _extraPrices) price->OnPeriodOver();
}

void PeriodicOfferVariant::UpdatePrices() {
    std::vector<Currencies::CurrencyAmount> prices;
    for (const auto& price : _extraPrices) prices.push_back(price->Price());
    prices.insert(prices.end(), _pricing.Prices().begin(), _pricing.Prices().end());
    // WithPrices also sets the nights to 0. Otherwise, Prices would calculate the price from them
    // again and overwrite this sum. The result is a copy, so it is outdated as soon as one of its
    // parts changes.
    _fullPricing = _pricing.WithPrices(Currencies::CurrencyAmount::SumUp(prices));
}

void PeriodicOfferVariant::OnPriceChanged() {
    // Comes before the event, so that listeners already read the new price.
    UpdatePrices();
    _provider->DispatchStateChanged();
}

// If the last variant is endless, the offer as a whole never sells out, so even the limited
// variants report no limit here.
OfferUses PeriodicOfferVariant::Uses() const { return _provider->_useInfiniteOffers ? OfferUses() : _provider->TotalUses(); }
OfferUses PeriodicOfferVariant::VariantUses() const {
    return _provider->IsEndless(*this) ? OfferUses() : OfferUses{RemainingUses(), UsageCountLimit()};
}

// A purchase that was begun in an earlier period doesn't use up the current one. Without periods,
// each purchase counts.
bool PeriodicOfferVariant::CountsPurchaseFrom(const DateTime& begun) const {
    return !_provider->HasPeriods() || !_provider->Period().HasPassedSince(begun);
}
void PeriodicOfferVariant::CountPurchase(int count) { _provider->CountPurchase(*this, count); }

// With limits of 1 and 2, the first purchase gets the first variant, and the next two get the
// second. After that, the result is null, or still the second variant if the offer is endless. A
// variant with a limit of 0 is skipped unless it is the endless one.
PeriodicOfferVariant* Selector::TryGetCurrentVariant() const {
    for (const auto& variant : _variants) {
        if (variant->RemainingUses() > 0) return variant.get();
    }
    return _useInfiniteOffers && !_variants.empty() ? _variants.back().get() : nullptr;
}

IBaseOffer* Selector::GetCurrentBaseOffer() {
    PeriodicOfferVariant* current = TryGetCurrentVariant();
    // The condition covers both checks, so an empty list returns null and front() is only called
    // if there is a variant.
    return current || _variants.empty() ? current : _variants.front().get();
}

std::vector<IBaseOffer*> Selector::GetAllOffers() {
    std::vector<IBaseOffer*> offers;
    for (const auto& variant : _variants) offers.push_back(variant.get());
    return offers;
}

OfferUses Selector::TotalUses() const {
    OfferUses total;
    for (const auto& variant : _variants) {
        total.Remaining += variant->RemainingUses();
        total.Limit += variant->UsageCountLimit();
    }
    return total;
}

int Selector::PurchaseCount(const PeriodicOfferVariant& variant) const {
    auto* manager = AGame::Service<OfferManager>();
    // Counts of a finished period are ignored even before StartPeriodIfDue deletes them.
    // IsPeriodOver must read the counter itself, because calling this method from there would
    // never end.
    return manager && !IsPeriodOver() ? manager->PeriodicOffers().Count(variant.OfferID()) : 0;
}

void Selector::CountPurchase(const PeriodicOfferVariant& variant, int count) {
    auto* manager = AGame::Service<OfferManager>();
    if (!manager) return;
    // Must come before Add. The new purchase would otherwise move the last purchase into the
    // current period, and the old counts would be valid again.
    StartPeriodIfDue();
    manager->PeriodicOffers().Add(variant.OfferID(), count, Period().CountCycle(LastPurchase()));
    // The purchase can set a new end of the period, so the timer has to look for its moment again.
    if (_timer) _timer->StartForNextMoment();
}

Timer::Period Selector::Period() const {
    return _useCyclicalExpiration ? Timer::Period::Cycle(_duration, _cyclesStartDate) : Timer::Period::Since(_duration);
}

std::optional<DateTime> Selector::LastPurchase() const {
    std::optional<DateTime> last;
    auto* manager = AGame::Service<OfferManager>();
    if (!manager) return last;
    for (const auto& variant : _variants) {
        auto& counter = manager->PeriodicOffers();
        // An empty optional is less than any date, so the first purchase found replaces it.
        // Variants without counted purchases don't matter.
        if (counter.Count(variant->OfferID()) > 0) last = std::max(last, counter.LastTime(variant->OfferID()));
    }
    return last;
}

bool Selector::IsPeriodOver() const {
    std::optional<DateTime> last = LastPurchase();
    // Without purchases, no period is over, because there is nothing to reset.
    return last && Period().HasPassedSince(last);
}

std::optional<DateTime> Selector::NextPeriod() const {
    std::optional<DateTime> last = LastPurchase();
    // A period that begins with a purchase has no end until something is bought, whereas fixed
    // cycles end anyway.
    if (!HasPeriods() || (!last && !_useCyclicalExpiration)) return std::nullopt;
    // A purchase from a finished period would give an end in the past, so the current time is used
    // instead.
    return Period().EndFor(last && !IsPeriodOver() ? *last : TimerUtils::UtcNow()).ToLocal();
}

void Selector::StartPeriodIfDue() {
    auto* manager = AGame::Service<OfferManager>();
    if (!manager || !IsPeriodOver()) return;
    // All counts are reset before any price is told about the new period, so that prices never see
    // a mixture of old and new counts. Afterwards there is no last purchase, so another call does
    // nothing.
    for (const auto& variant : _variants) manager->PeriodicOffers().Reset(variant->OfferID());
    for (const auto& variant : _variants) variant->OnPeriodOver();
}

void Selector::OnPeriodPassed() {
    StartPeriodIfDue();
    DispatchStateChanged();
}

void Selector::Initialize() {
    if (!HasPeriods()) Debug::LogError(fmt::format("The offer '{}' has no duration, so it never starts a new period.", UniqueID()));
    // Old counts are cleared before the variants calculate their prices, and the base class starts
    // last, when variants and timer are ready.
    StartPeriodIfDue();
    for (const auto& variant : _variants) variant->Enable();
    _timer =
        std::make_shared<Timer::MomentTimer>(ExpirationTimerID(), [this] { return NextPeriod(); }, Engine::Action<>(this, &Selector::OnPeriodPassed));
    ABaseOfferDefinitionProvider::Initialize();
}

void Selector::Disable() {
    ABaseOfferDefinitionProvider::Disable();
    for (const auto& variant : _variants) variant->Disable();
    // The callbacks of the timer hold a plain pointer to this provider, so the timer is released
    // here.
    _timer = nullptr;
}

void Selector::OnSaveReplaced() {
    // The new save brings its own purchases, so both the period and the moment of the timer have
    // to be determined again.
    StartPeriodIfDue();
    if (_timer) _timer->StartForNextMoment();
    ABaseOfferDefinitionProvider::OnSaveReplaced();
}

void Selector::OnFrontierMoved() {
    // The full prices are copies and would keep amounts from before the move, so they are renewed
    // before the base class reacts.
    for (const auto& variant : _variants) variant->UpdatePrices();
    ABaseOfferDefinitionProvider::OnFrontierMoved();
}

void Selector::SetUpVariants() {
    // The loops over the variants don't check for null.
    std::erase(_variants, nullptr);
    for (const auto& variant : _variants) variant->SetProvider(*this);
}

// If no variant from remote data can be sold, the usual ones are sold.
void Selector::SetUpRemoteVariants() {
    auto usualVariants = std::exchange(_usualVariants, {});
    // An empty list in remote data closes the offer on purpose and stays empty. Only a list that
    // loses all its entries in the next step falls back to the usual variants.
    const bool isClosed = _variants.empty();
    RemoveIncomplete(_variants);
    if (_variants.empty() && !isClosed) _variants = std::move(usualVariants);
    SetUpVariants();
}

void PeriodicOfferVariant::FindMistakes(const std::string& path, const Engine::AssetReview& review) const {
    // The last argument prevents a report about a missing price if extra prices supply one.
    _pricing.FindMistakes(path + ".pricing", review, !_extraPrices.empty());
    if (!_reward) review.Report("Players would pay for nothing. Set a reward.", path + ".reward");
}

void Selector::FindMistakes(const Engine::AssetReview& review) const {
    std::set<std::string> offerIDs;
    int number = 0;
    for (const auto& variant : _variants) {
        const std::string path = fmt::format("variants[{}]", number++);
        variant->FindMistakes(path, review);
        // With the IDs "a", "b" and "a", the report names variants[2].
        if (!offerIDs.insert(variant->OfferID()).second)
            review.Report("Another variant has this ID, too, so they share their purchases. Set another one.", path + ".id");
    }
}

void PeriodicOfferVariant::Describe(Engine::TypeBuilder<PeriodicOfferVariant>& type) {
    using Self = PeriodicOfferVariant;
    type.Field("id", &Self::_variantID);
    type.Field<&Self::_extraPrices>();
    type.Field<&Self::_usageCountLimit>().FormerName("useCount").AtLeast(0);
    type.BothCapitalized<&Self::_doubleFirstPurchase, &Self::_pricing, &Self::_reward, &Self::_visual>();
    type.Saved("ID", &Self::_variantID);
    type.Saved("ExtraPrices", &Self::_extraPrices).Replace();
    type.Saved("UseCount", &Self::_usageCountLimit);
}
void Selector::Describe(Engine::TypeBuilder<Selector>& type) {
    type.Base<ABaseOfferDefinitionProvider>();
    type.Fields<&Selector::_useCyclicalExpiration, &Selector::_cyclesStartDate, &Selector::_visual, &Selector::_claimMetaData,
                &Selector::_variants>();
    type.BothCapitalized<&Selector::_duration, &Selector::_useInfiniteOffers>();
    type.Saved("start_date", &Selector::_cyclesStartDate);
    type.Saved("ClaimMeta", &Selector::_claimMetaData);
    type.Saved("Variants", &Selector::_variants).Replace();
    // KeepVariants has to copy the list before remote data change it, or SetUpRemoteVariants would
    // have nothing to fall back on.
    type.AfterLoad(&Selector::SetUpVariants).BeforeRead(&Selector::KeepVariants).AfterRead(&Selector::SetUpRemoteVariants);
}
static const Engine::Reviewed<Selector> reviewedSelector([](const Selector& selector, Engine::AssetReview& review) {
    selector.FindMistakes(review);
});

}  // namespace Orvo::UniversalOffers
