#include "liveops/offers/PeriodicOfferSelector.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/offers/OfferManager.h"

namespace Orvo::UniversalOffers {

using Core::AGame;
using Timer::TimerUtils;
using Selector = PeriodicOfferSelectorDefinitionProvider;

// One step

void PeriodicOfferVariant::SetProvider(Selector& provider) {
    _provider = &provider;
    _offerID = provider.UniqueID() + "_" + _variantID;
}

bool PeriodicOfferVariant::IsAvailable() const {
    auto* claimer = AGame::Service<Rewards::IGlobalRewardClaimer>();
    return _provider->IsRequirementMet() && _provider->TryGetCurrentVariant() == this && claimer &&
           claimer->CanBeFullyClaimed(Engine::Random::Aside([this] { return GenerateReward(); }));
}

bool PeriodicOfferVariant::IsDoubled() const {
    auto* manager = AGame::Service<OfferManager>();
    return _doubleFirstPurchase && manager && !manager->IsOfferPurchased(OfferID());
}

Rewards::Reward PeriodicOfferVariant::GenerateReward() const {
    Rewards::Reward reward = _reward ? _reward->TryGenerateReward(true, nullptr) : nullptr;
    return reward ? reward : std::make_shared<Rewards::EmptyRewardInstance>();
}

OfferVisualBundle PeriodicOfferVariant::VisualBundle() const { return _provider->_visual.OverriddenBy(_visual); }
Rewards::ClaimMetaData PeriodicOfferVariant::ClaimMetaData() const { return _provider->_claimMetaData; }
std::string PeriodicOfferVariant::DurationTimerID() const { return _provider->ExpirationTimerID(); }

int PeriodicOfferVariant::RemainingUses() const { return std::max(_usageCountLimit - _provider->PurchaseCount(*this), 0); }

OfferUses PeriodicOfferVariant::Uses() const {
    return _provider->IsEndless(*this) ? OfferUses() : OfferUses{RemainingUses(), UsageCountLimit()};
}

void PeriodicOfferVariant::CountPurchase(int by) { _provider->CountPurchase(*this, by); }

// All of them

PeriodicOfferVariant* Selector::TryGetCurrentVariant() const {
    for (const auto& variant : _variants) {
        if (variant->RemainingUses() > 0) return variant.get();
    }
    return _useInfiniteOffers && !_variants.empty() ? _variants.back().get() : nullptr;
}

IBaseOffer* Selector::GetCurrentBaseOffer() {
    PeriodicOfferVariant* current = TryGetCurrentVariant();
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
    return manager && !IsPeriodOver() ? manager->PeriodicOffers().Count(variant.OfferID()) : 0;
}

void Selector::CountPurchase(const PeriodicOfferVariant& variant, int by) {
    auto* manager = AGame::Service<OfferManager>();
    if (!manager) return;
    if (IsPeriodOver()) {
        for (const auto& old : _variants) manager->PeriodicOffers().Reset(old->OfferID());
    }
    manager->PeriodicOffers().Add(variant.OfferID(), by);
    if (_timer) _timer->Align();
}

// Its periods

std::optional<DateTime> Selector::LastPurchase() const {
    std::optional<DateTime> last;
    auto* manager = AGame::Service<OfferManager>();
    if (!manager) return last;
    for (const auto& variant : _variants) {
        auto& counter = manager->PeriodicOffers();
        if (counter.Count(variant->OfferID()) > 0) last = std::max(last, counter.LastTime(variant->OfferID()));
    }
    return last;
}

DateTime Selector::EndOfPeriod(const DateTime& moment) const {
    if (!_useCyclicalExpiration) return moment + _duration;
    return TimerUtils::GetNextCycleExpiration(moment, _duration, _cyclesStartDate);
}

bool Selector::IsPeriodOver() const {
    std::optional<DateTime> last = LastPurchase();
    return last && HasPeriods() && EndOfPeriod(last->ToLocal()) <= TimerUtils::Now();
}

std::optional<DateTime> Selector::NextPeriod() const {
    if (!HasPeriods()) return std::nullopt;
    std::optional<DateTime> last = LastPurchase();
    if (last && !IsPeriodOver()) return EndOfPeriod(last->ToLocal());
    return _useCyclicalExpiration ? std::optional(EndOfPeriod(TimerUtils::Now())) : std::nullopt;
}

void Selector::Initialize() {
    if (!HasPeriods()) Debug::LogError(fmt::format("The periods of the offer '{}' last no time, so it never comes again.", UniqueID()));
    _timer = std::make_shared<MomentTimer>(
        ExpirationTimerID(), [this] { return NextPeriod(); }, Engine::Action<>(this, &Selector::DispatchStateChanged));
    ABaseOfferDefinitionProvider::Initialize();
}

void Selector::Disable() {
    ABaseOfferDefinitionProvider::Disable();
    _timer = nullptr;
}

void Selector::OnSaveReplaced() {
    if (_timer) _timer->Align();
    ABaseOfferDefinitionProvider::OnSaveReplaced();
}

void Selector::SetUpVariants() {
    std::erase(_variants, nullptr);
    for (const auto& variant : _variants) variant->SetProvider(*this);
}

void PeriodicOfferVariant::Describe(Engine::TypeBuilder<PeriodicOfferVariant>& type) {
    type.Field("id", &PeriodicOfferVariant::_variantID);
    type.Field("pricing", &PeriodicOfferVariant::_pricing);
    type.Field("reward", &PeriodicOfferVariant::_reward);
    type.Field("visual", &PeriodicOfferVariant::_visual);
    type.Field("usageCountLimit", &PeriodicOfferVariant::_usageCountLimit).AtLeast(0);
    type.Field("doubleFirstPurchase", &PeriodicOfferVariant::_doubleFirstPurchase);
}
void Selector::Describe(Engine::TypeBuilder<Selector>& type) {
    type.Base<ABaseOfferDefinitionProvider>();
    type.Field("duration", &Selector::_duration);
    type.Field("useCyclicalExpiration", &Selector::_useCyclicalExpiration);
    type.Field("cyclesStartDate", &Selector::_cyclesStartDate);
    type.Field("useInfiniteOffers", &Selector::_useInfiniteOffers);
    type.Field("visual", &Selector::_visual);
    type.Field("claimMetaData", &Selector::_claimMetaData);
    type.Field("variants", &Selector::_variants);
    type.AfterLoad(&Selector::SetUpVariants);
}
static const Engine::Described<PeriodicOfferVariant> variant;
static const Engine::Described<Selector> selector;

}  // namespace Orvo::UniversalOffers
