/*
 * Sells an offer at a sale's own price while the sale is on; the reward, the purchase count and
 * the basic look still come from the provider that owns the sale. SetProvider must run first,
 * because the other methods use the provider without checking it. After Enable, a sale waits for a
 * timer, a requirement or a trigger, and OnStateChanged passes the news on to the provider's
 * listeners. The signal carries no state: whoever receives it asks IsOn, which works out the
 * answer on each call.
 */
#include "liveops/offers/OfferSales.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "liveops/offers/OfferDefinitionProvider.h"

namespace Orvo::UniversalOffers {

namespace TimerUtils = Timer::TimerUtils;

// Keeps a plain pointer, so the provider must outlive its use by the sale. The ID is put together
// once, here, so the variant's ID must be loaded by then: provider "gems" and variant "xmas" give
// "gems_xmas".
void ASaleVariant::SetProvider(OfferDefinitionProvider& provider) {
    _provider = &provider;
    _offerID = provider.UniqueID() + "_" + VariantID();
}

// Returns the price of one unit, even if the provider usually sells several units at once, because sales sell single units.
const PricingData* ASaleVariant::FullPricing() const { return &_provider->OfferDefinitionProvider::Pricing(); }
// The provider is asked about the sale's price, not its own, since that is what the player would
// pay.
bool ASaleVariant::IsAvailable() const { return IsOn() && _provider->IsAvailableFor(_pricing); }
bool ASaleVariant::IsStillForSale() const { return _provider->IsStillForSale(); }
Rewards::Reward ASaleVariant::GenerateReward() const { return _provider->GenerateSingleReward(); }
// What the sale's look leaves empty, such as the name or the icon, is taken from the provider's
// look.
OfferVisualBundle ASaleVariant::VisualBundle() const { return _provider->VisualBundle().OverriddenBy(_visual); }
Rewards::ClaimMetaData ASaleVariant::ClaimMetaData() const { return _provider->ClaimMetaData(); }
void ASaleVariant::CountPurchase(int count) { _provider->CountSale(count); }
void ASaleVariant::OnStateChanged() { _provider->DispatchStateChanged(); }

bool ATimedSaleVariant::IsOn() const { return PhaseAt(TimerUtils::Now()).IsOn; }

void ATimedSaleVariant::Enable() {
    // A function rather than a fixed time: each call reads the clock again and gives the end of
    // the phase that is current then.
    auto end = [this] { return PhaseAt(TimerUtils::Now()).End; };
    _timer = std::make_shared<Timer::MomentTimer>(DurationTimerID(), end, Engine::Action<>(this, &ATimedSaleVariant::OnStateChanged));
}

std::string ATimedSaleVariant::Summary(std::string_view kind) const {
    auto text = [](const DateTime& time) {
        auto date = time.Date();
        return fmt::format("{:02}.{:02}.{:04}", static_cast<unsigned>(date.day()), static_cast<unsigned>(date.month()),
                           static_cast<int>(date.year()));
    };
    return fmt::format("{} - {} ({} - {})", VariantID(), kind, text(Start()), text(End()));
}

// The start belongs to the sale, the end doesn't. For a sale from the 24th to the 27th, the 23rd
// gives "off until the 24th", the 25th gives "on until the 27th", and from the 27th on the empty
// phase means that it stays off.
ATimedSaleVariant::Phase OneTimeSaleVariant::PhaseAt(const DateTime& now) const {
    if (now >= End()) return {};
    return now >= Start() ? Phase{true, End()} : Phase{false, Start()};
}

// With a start on the 1st, a duration of 2 days and a cooldown of 7, the cycles begin on the 1st,
// 8th and 15th. On the 9th the sale is on until the 10th; on the 11th it is off until the 15th. If
// the whole sale ends on the 14th, the 11th gives an empty phase, because no further cycle begins.
ATimedSaleVariant::Phase PeriodicSaleVariant::PhaseAt(const DateTime& now) const {
    // A cooldown of zero or less can't be divided into cycles, so the sale stays off.
    if (now >= End() || TimeSpan(_cooldown) <= TimeSpan::zero()) return {};
    if (now < Start()) return {false, Start()};
    DateTime cycle = TimerUtils::GetLastCycleExpiration(now, _cooldown, Start());
    // The shorter of the two keeps a sale from reaching into the next cycle.
    DateTime saleEnd = cycle + std::min(_duration, _cooldown);
    if (now < saleEnd) return {true, std::min(saleEnd, End())};
    DateTime next = cycle + _cooldown;
    return next < End() ? Phase{false, next} : Phase{};
}

// Without a requirement the state can't change, so there is nothing to follow. Disable ends the
// subscription.
void ConditionalSaleVariant::Enable() {
    if (_requirement) _requirement->AddFollower({this, &ConditionalSaleVariant::OnStateChanged}, _subscriptions);
}

std::string ConditionalSaleVariant::GetSummary() const {
    return fmt::format("{} - Conditional ({})", VariantID(), _requirement ? Engine::Type::NameOf(*_requirement) : "Always");
}

bool SaleTriggerDefinition::Set(ABaseOfferDefinitionProvider& offerProvider, const Engine::Tracked& owner, bool isOn) {
    Record record{offerProvider.Id(), owner.Id()};
    // Owners that no longer exist can't turn their sale off themselves, so their records are
    // dropped here.
    std::erase_if(_records, [](const Record& old) { return old.Owner.HasEnded(); });
    if ((std::ranges::count(_records, record) > 0) == isOn) return false;
    if (isOn) _records.push_back(record);
    else std::erase(_records, record);
    // Sent after the list has changed, so that listeners who call IsSet see the new state. It
    // names no provider, so sales of other offers with the same trigger are notified too. If two
    // owners want the sale and one withdraws, it is sent although the sale stays on.
    StateChanged.Dispatch();
    return true;
}

bool SaleTriggerDefinition::IsSet(const ABaseOfferDefinitionProvider& offerProvider) const {
    // Owners are checked here as well, because a record outlives its owner until the next call of
    // Set.
    return std::ranges::any_of(_records, [&](const Record& record) { return record.Provider == offerProvider.Id() && !record.Owner.HasEnded(); });
}

// Several offers can share a trigger, so it is asked about this sale's provider only.
bool TriggeredSaleOfferVariant::IsOn() const { return _trigger && _trigger->IsSet(*Provider()); }

void TriggeredSaleOfferVariant::Enable() {
    if (_trigger) _subscriptions.Listen(_trigger->StateChanged, {this, &TriggeredSaleOfferVariant::OnStateChanged});
}

void ASaleVariant::FindMistakes(const std::string& path, const Engine::AssetReview& review) const {
    // A triggered sale takes its ID from its trigger, so its own may be empty.
    if (_variantID.empty() && !Engine::Is<TriggeredSaleOfferVariant>(this))
        review.Report("The sale has no ID, so purchases can't be counted. Set one, such as christmas.", path + ".id");
    if (_pricing.IsEmpty()) review.Report("The price of the sale is missing. Set one, such as { \"type\": \"Free\" }.", path + ".pricing");
    else _pricing.FindMistakes(path + ".pricing", review);
    if (const auto* fullPrice = _pricing.FindUnreduced(_provider->Pricing()))
        review.Report(fmt::format("The sale isn't cheaper than the usual price, {}. Set less.", fullPrice->ExactValue()), path + ".pricing.prices");
    // The same store product would cost the same in both places. Empty IDs are left out, or two
    // prices without a product would count as equal.
    if (!_pricing.ProductID().empty() && _pricing.ProductID() == _provider->Pricing().ProductID())
        review.Report("The sale isn't cheaper than the usual price. Set another product.", path + ".pricing.product");
}

void PeriodicSaleVariant::FindMistakes(const std::string& path, const Engine::AssetReview& review) const {
    ASaleVariant::FindMistakes(path, review);
    // Equal lengths count too: with 7 days each, a sale ends at the moment the next begins.
    if (TimeSpan(_duration) >= TimeSpan(_cooldown))
        review.Report("The sale never ends, because the next one begins earlier. Set a cooldown that is longer than the duration.",
                      path + ".cooldown");
}

void ASaleVariant::Describe(Engine::TypeBuilder<ASaleVariant>& type) {
    type.Field("id", &ASaleVariant::_variantID);
    type.BothCapitalized<&ASaleVariant::_pricing, &ASaleVariant::_visual>();
    type.Saved("ID", &ASaleVariant::_variantID);
}
void ATimedSaleVariant::Describe(Engine::TypeBuilder<ATimedSaleVariant>& type) {
    type.Base<ASaleVariant>();
    type.BothCapitalized<&ATimedSaleVariant::_start>().field.Needed("The sale never begins. Set a start, such as 2026-12-20T00:00:00Z.");
    type.BothCapitalized<&ATimedSaleVariant::_end>().field.Needed("The sale never begins. Set an end, such as 2027-01-07T00:00:00Z.");
}
void OneTimeSaleVariant::Describe(Engine::TypeBuilder<OneTimeSaleVariant>& type) { type.SaveName("OneTimeSaleVariant").Base<ATimedSaleVariant>(); }
// Neither time is marked as needed, because the defaults of 2 and 7 days apply.
void PeriodicSaleVariant::Describe(Engine::TypeBuilder<PeriodicSaleVariant>& type) {
    type.SaveName("PeriodicSaleVariant").Base<ATimedSaleVariant>();
    type.BothCapitalized<&PeriodicSaleVariant::_duration, &PeriodicSaleVariant::_cooldown>();
}
void ConditionalSaleVariant::Describe(Engine::TypeBuilder<ConditionalSaleVariant>& type) {
    type.SaveName("ConditionalSaleVariant").Base<ASaleVariant>();
    type.Field<&ConditionalSaleVariant::_requirement>();
    type.Saved("Condition", &ConditionalSaleVariant::_requirement);
}
void TriggeredSaleOfferVariant::Describe(Engine::TypeBuilder<TriggeredSaleOfferVariant>& type) {
    type.Base<ASaleVariant>();
    type.Field<&TriggeredSaleOfferVariant::_trigger>().Needed();
}
static const Engine::Described<SaleTriggerDefinition, SaleTriggerDefinitionsTranslator> described;

}  // namespace Orvo::UniversalOffers
