/*
 * Runs a cycle in which one discounted offer is active for a while and another may follow after a
 * delay. UpdateActiveOffer ends an expired offer and calls TryStart, which draws the next one by
 * Weights; the timer repeats this at the moment given by NextChange. The progress is kept in the
 * saved Data, so changes to it are followed by SetDirty. SetUpOffers has to run first, because the
 * offers use their provider without a check.
 */
#include "liveops/offers/PassingOffers.h"

#include "engine/types/Type.h"
#include "framework/core/collections/CollectionUtils.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/offers/OfferDefinitionProvider.h"

namespace Orvo::UniversalOffers {

using Core::CollectionUtils;
using Provider = PassingOfferDefinitionProvider;
namespace TimerUtils = Timer::TimerUtils;

void PassingOffer::SetProvider(Provider& provider) {
    _provider = &provider;
    // This ID is also the key of the saved history, so a change to either part separates an offer
    // from its past purchases.
    _offerID = provider.UniqueID() + "_" + (_offer ? _offer->UniqueID() : "");
}

void PassingOffer::UpdatePrices() {
    if (!OriginalOffer()) return;
    std::vector<Currencies::CurrencyAmount> prices = OriginalOffer()->Prices();
    // Rounds up, so that a positive price never becomes 0: with 75 percent off, 10 becomes 3 and 1
    // stays 1.
    for (auto& price : prices) price = price.CopyWithValue(std::ceil(price.ExactValue() * (100 - _percentDiscount) / 100));
    // The pricing is a stored copy. It doesn't follow the original by itself, which is why
    // Initialize and OnFrontierMoved compute it again.
    _pricing = OriginalOffer()->Pricing().WithPrices(std::move(prices));
}

bool PassingOffer::IsAvailable() const { return _provider->IsRequirementMet() && _provider->GetCurrentBaseOffer() == this && CanStart(); }
std::string PassingOffer::DurationTimerID() const { return _provider->DurationTimerID(); }

void PassingOffer::CountPurchase(int count) {
    _provider->CountPurchase(*this, count);
    // The original offer's provider is told about the sale too, with the same count, so taking a
    // purchase back reaches both.
    if (auto* provider = Engine::As<OfferDefinitionProvider>(_offer.Get())) provider->CountSale(count);
}

std::vector<float> Provider::Weights() const {
    std::vector<float> weights(_offers.size());
    int lastBought = -1;
    for (int i = 0; i < std::ssize(_offers); ++i) {
        if (CollectionUtils::ValueOf(Data().Bought, _offers[i]->OfferID()) > 0) lastBought = i;
    }
    float best = -1;
    // Starts one step above the most expensive offer bought so far and goes down to the cheapest.
    // Without a purchase, only the first offer is considered. An empty list starts at -1 and skips
    // the loop.
    for (int i = std::min<int>(lastBought + 1, static_cast<int>(std::ssize(_offers)) - 1); i >= 0; --i) {
        int boughtCount = CollectionUtils::ValueOf(Data().Bought, _offers[i]->OfferID()),
            expired = CollectionUtils::ValueOf(Data().EndedUnbought, _offers[i]->OfferID());
        // The share of appearances that led to a purchase. An offer that has never ended unbought
        // counts as 1, even if it was never shown.
        float success = expired == 0 ? 1 : static_cast<float>(boughtCount) / static_cast<float>(boughtCount + expired);
        if (success <= best || !_offers[i]->CanStart()) continue;
        // For example, the third offer ended unbought twice and was never bought: its weight is 2
        // / 4 = 0.5. The second was bought once and ended unbought once: 2 * 0.5 = 1. The first
        // then needs a share above 0.5 to get a weight at all.
        weights[i] = success > 0 ? static_cast<float>(i + 1) * success : 2 / static_cast<float>(expired + 2);
        if (success > 0) best = success;
    }
    return weights;
}

void Provider::TryStart() {
    DateTime now = TimerUtils::UtcNow();
    // The delay counts from the start of the last offer and not from its end, so an offer that
    // lasts longer than the delay can be followed at once.
    if (!Data().ActiveOffer.empty() || !IsRequirementMet() || (Data().LastShown && now < Data().LastShown->UTC() + _minDelay)) return;
    std::vector<float> weights = Weights();
    if (std::ranges::all_of(weights, [](float weight) { return weight <= 0; })) return;
    const PassingOffer& next = *_offers[Utils::RandomHelper::RandomWeighted(weights)];
    Data().ActiveOffer = next.OfferID();
    Data().ActiveUntil = now + next.Duration();
    Data().LastShown = now;
    SetDirty();
}

void Provider::UpdateActiveOffer() {
    // Without this reset, the next offer would have to wait until the clock caught up. The dropped
    // offer isn't counted as ended.
    if (Data().LastShown && TimerUtils::UtcNow() < Data().LastShown->UTC()) {  // the clock was ahead when the last offer was shown
        Data().LastShown.reset();
        Data().ActiveOffer.clear();
        SetDirty();
    }
    if (!Data().ActiveOffer.empty() && TimerUtils::UtcNow() >= Data().ActiveUntil) {
        // Has to happen before TryStart, which does nothing while an offer is active.
        ++Data().EndedUnbought[std::exchange(Data().ActiveOffer, "")];
        SetDirty();
    }
    TryStart();
}

void Provider::CountPurchase(const PassingOffer& offer, int count) {
    if (count > 0) {
        // Keeps the state before the purchase, so that a later call with a count of 0 or less can
        // restore it. Only the latest purchase can be undone, and only once.
        _dataBeforePurchase = Data();
        ++Data().Bought[offer.OfferID()];
        Data().ActiveOffer.clear();
    } else if (_dataBeforePurchase) {
        Data() = *std::exchange(_dataBeforePurchase, std::nullopt);
    }
    SetDirty();
    // The active offer has changed, and with it the result of NextChange.
    if (_timer) _timer->StartForNextMoment();
}

PassingOffer* Provider::Current() const {
    // During a pause the ID is empty and matches no offer, as the ID of each offer contains at
    // least "_".
    auto active = std::ranges::find(_offers, Data().ActiveOffer, &PassingOffer::OfferID);
    return active == _offers.end() ? nullptr : active->get();
}

IBaseOffer* Provider::GetCurrentBaseOffer() { return Current(); }

bool Provider::IsDiscounted(const ABaseOfferDefinitionProvider* provider) const {
    PassingOffer* offer = Current();
    return offer && offer->Resells(provider) && offer->IsAvailable();
}

std::vector<IBaseOffer*> Provider::GetAllOffers() {
    std::vector<IBaseOffer*> offers;
    for (const auto& offer : _offers) offers.push_back(offer.get());
    return offers;
}

std::optional<DateTime> Provider::NextChange() const {
    if (!Data().ActiveOffer.empty()) return Data().ActiveUntil.Local();
    // If no offer could start, tries again after a minute.
    DateTime inOneMinute = TimerUtils::Now() + std::chrono::minutes(1);
    // With a delay of 5 minutes, an offer shown 3 minutes ago gives 2 minutes from now. If it was
    // shown 10 minutes ago, that moment has passed and the minute applies.
    return Data().LastShown ? std::max((Data().LastShown->UTC() + _minDelay).ToLocal(), inOneMinute) : inOneMinute;
}

void Provider::OnTimer() {
    UpdateActiveOffer();
    DispatchStateChanged();
}

void Provider::Initialize() {
    for (const auto& offer : _offers) offer->UpdatePrices();
    // Settles the current offer before the timer is created, since NextChange depends on it.
    UpdateActiveOffer();
    _timer = std::make_shared<Timer::MomentTimer>(DurationTimerID(), [this] { return NextChange(); }, Engine::Action<>(this, &Provider::OnTimer));
    ABaseOfferDefinitionProvider::Initialize();
}

void Provider::Disable() {
    ABaseOfferDefinitionProvider::Disable();
    _timer = nullptr;
}

void Provider::OnSaveReplaced() {
    // The new save may hold another offer or one that has expired, so the state is checked before
    // the timer is set again.
    UpdateActiveOffer();
    if (_timer) _timer->StartForNextMoment();
    ABaseOfferDefinitionProvider::OnSaveReplaced();
}

void Provider::OnFrontierMoved() {
    for (const auto& offer : _offers) offer->UpdatePrices();
    ABaseOfferDefinitionProvider::OnFrontierMoved();
}

void Provider::SetUpOffers() {
    // The other methods use the entries without a null check and rely on this step after loading.
    std::erase(_offers, nullptr);
    for (const auto& offer : _offers) offer->SetProvider(*this);
}

void PassingOffersData::Describe(Engine::TypeBuilder<PassingOffersData>& type) {
    using Self = PassingOffersData;
    type.Saved("act", &Self::ActiveOffer);
    type.Saved("until", &Self::ActiveUntil);
    type.Saved("lastShownSpOfT", &Self::LastShown);
    type.Saved("spOfBoughtCount", &Self::Bought).Replace();
    type.Saved("spOfExpCount", &Self::EndedUnbought).Replace();
}
void PassingOffer::Describe(Engine::TypeBuilder<PassingOffer>& type) {
    type.Fields<&PassingOffer::_offer, &PassingOffer::_duration>();
    type.Field<&PassingOffer::_percentDiscount>().Between(0, 99);
}
void Provider::Describe(Engine::TypeBuilder<Provider>& type) {
    type.Base<ABaseOfferDefinitionProvider>();
    type.Fields<&Provider::_offers, &Provider::_minDelay, &Provider::_data>();
    type.AfterLoad(&Provider::SetUpOffers);
}
static const Engine::Described<PassingOffersVariable> variable;

}  // namespace Orvo::UniversalOffers
