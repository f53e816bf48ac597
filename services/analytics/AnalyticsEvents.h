/*
 * Pairs each standard event with a log function for the required parameters and a small builder
 * class for the optional ones. Every chained call on a builder writes straight into the logged
 * event and returns a new builder of the same type, so the calls can follow in a free order or be
 * left out. Texts travel as AnalyticsText, which only views the characters. Because IAnalytics
 * sends the event at the end of the frame, a chain has to be finished in the frame in which it
 * began.
 */
#pragma once

#include "framework/core/Fwd.h"
#include "services/analytics/IAnalytics.h"

namespace Orvo::Analytics {

// The standard events that all features share, so that they can be compared. Each function logs an event with its required parameters, and
// the returned builder adds the optional ones by name:
//
//     LogEconomySpend(analytics, "tower_upgrade").SinkId(tower).LevelTo(4).ParamAmounts(price);
template <class T>
class AnalyticsEventBuilder {
public:
    // The builder refers to the event but doesn't own it. BaseAnalyticsManager returns a sent
    // event to its pool and resets it for a later LogEvent, so a builder that is kept beyond the
    // frame could write into an unrelated event.
    explicit AnalyticsEventBuilder(AnalyticsEvent& event) : _event(event) {}
    AnalyticsEvent& AsEvent() const { return _event; }

    // The named methods of the builders all end here. The comma operator adds the parameter, drops
    // the returned event and yields the concrete builder T instead, so that the named methods of T
    // can follow in the chain.
    template <class V>
    T Param(std::string_view name, const V& value) const {
        return _event.Param(name, value), T(_event);
    }
    // Adds the content of a reward, both as one string and as an amount per currency.
    T ParamReward(const std::shared_ptr<Rewards::IRewardInstance>& reward) const {
        return _event.ParamRewards(reward).ParamAmounts(reward), T(_event);
    }
    template <class V>
    T ParamAmounts(const V& amounts) const {
        return _event.ParamAmounts(amounts), T(_event);
    }

private:
    AnalyticsEvent& _event;
};

// A string, or the analytics ID of a definition.
class AnalyticsText {
public:
    // The text must not be null, because a std::string_view can't be built from a null pointer.
    AnalyticsText(const char* text) : _text(text) {}
    AnalyticsText(std::string_view text) : _text(text) {}
    AnalyticsText(const std::string& text) : _text(text) {}
    AnalyticsText(const Saving::SavedDefinition* definition);
    // Compiles only for types whose pointer casts to SavedDefinition, and hands over to the
    // constructor for definitions above.
    template <class T>
    AnalyticsText(const Engine::Ref<T>& definition) : AnalyticsText(static_cast<const Saving::SavedDefinition*>(definition.Get())) {}
    operator std::string_view() const { return _text; }

private:
    // Not a copy. A temporary string passed as an argument lives until the end of the whole
    // statement, but an AnalyticsText that is kept in a variable would outlive it and dangle.
    std::string_view _text;
};

enum class AdAction { Impression = 0, Watched = 1, Skipit = 2, NotAvailable = 3, FreeSkip = 4 };
enum class ClaimMethod { Free = 0, Ad = 1, Currency = 2, IAP = 3 };
// Returns the name under which the value is logged. Values outside of the enumeration are logged as its first value.
std::string_view ToParamValue(AdAction action);
std::string_view ToParamValue(ClaimMethod claimMethod);

// Passes itself to the base as T, so that the inherited Param returns an AdInteractionBuilder and
// not the base. The inherited constructor is needed too, because the base creates each new builder
// with T(_event). The other builders work in the same way.
class AdInteractionBuilder : public AnalyticsEventBuilder<AdInteractionBuilder> {
public:
    using AnalyticsEventBuilder::AnalyticsEventBuilder;
    auto Context(AnalyticsText context) { return Param("context", context); }
    auto AdSource(AnalyticsText source) { return Param("ad_source", source); }
    auto AdPlatform(AnalyticsText platform) { return Param("ad_platform", platform); }
    auto AdUnitId(AnalyticsText id) { return Param("ad_unit_id", id); }
    auto AdRevenue(double revenue) { return Param("ad_revenue", revenue); }
    auto AdDuration(int duration) { return Param("ad_duration", duration); }
    auto AdCreativeId(AnalyticsText id) { return Param("ad_creative_id", id); }
    auto AdOptimization(AnalyticsText optimization) { return Param("ad_optimization", optimization); }
};
AdInteractionBuilder LogAdInteraction(IAnalytics& analytics, AdAction action, AnalyticsText adFormat);

class EconomyEarnBuilder : public AnalyticsEventBuilder<EconomyEarnBuilder> {
public:
    using AnalyticsEventBuilder::AnalyticsEventBuilder;
    auto SourceId(AnalyticsText id) { return Param("source_id", id); }
    auto SourceDetail(AnalyticsText detail) { return Param("source_detail", detail); }
    auto DayNumber(int day) { return Param("day_number", day); }
    // The flag is logged as a number: a bool converts to int, so IsPremium(true) logs 1. Validated
    // and Sandbox of the purchase event do the same.
    auto IsPremium(int isPremium) { return Param("is_premium", isPremium); }
    auto Tier(int tier) { return Param("tier", tier); }
    auto ClaimMultiplier(int multiplier) { return Param("claim_multiplier", multiplier); }
};
EconomyEarnBuilder LogEconomyEarn(IAnalytics& analytics, AnalyticsText source, ClaimMethod claimMethod);

class EconomySpendBuilder : public AnalyticsEventBuilder<EconomySpendBuilder> {
public:
    using AnalyticsEventBuilder::AnalyticsEventBuilder;
    auto SinkId(AnalyticsText id) { return Param("sink_id", id); }
    auto SinkDetail(AnalyticsText detail) { return Param("sink_detail", detail); }
    auto LevelFrom(int level) { return Param("level_from", level); }
    auto LevelTo(int level) { return Param("level_to", level); }
    auto Method(AnalyticsText method) { return Param("method", method); }
};
EconomySpendBuilder LogEconomySpend(IAnalytics& analytics, AnalyticsText sink);

class EngagementActionBuilder : public AnalyticsEventBuilder<EngagementActionBuilder> {
public:
    using AnalyticsEventBuilder::AnalyticsEventBuilder;
    auto TargetId(AnalyticsText id) { return Param("target_id", id); }
    auto TargetDetail(AnalyticsText detail) { return Param("target_detail", detail); }
    auto Result(AnalyticsText result) { return Param("result", result); }
    auto Value(double value) { return Param("value", value); }
};
// Both texts have the same type, so the compiler doesn't notice if the feature and the action are
// swapped.
EngagementActionBuilder LogEngagementAction(IAnalytics& analytics, AnalyticsText feature, AnalyticsText action);

class MonetizationPurchaseBuilder : public AnalyticsEventBuilder<MonetizationPurchaseBuilder> {
public:
    using AnalyticsEventBuilder::AnalyticsEventBuilder;
    auto Quantity(int quantity) { return Param("quantity", quantity); }
    auto ProductName(AnalyticsText name) { return Param("product_name", name); }
    auto OfferId(AnalyticsText id) { return Param("offer_id", id); }
    auto Validated(int validated) { return Param("validated", validated); }
    auto PriceUsd(double price) { return Param("price_usd", price); }
    auto NetRevenue(double revenue) { return Param("net_revenue", revenue); }
    auto NetRevenueLocal(double revenue) { return Param("net_revenue_local", revenue); }
    auto Sandbox(int sandbox) { return Param("sandbox", sandbox); }
    auto Restored(AnalyticsText restored) { return Param("restored", restored); }
};
// The local price is a whole number, unlike the prices and revenues of the builder: a double of
// 4.99 passed here would be cut to 4. The texts around it share one type, so their order needs
// care.
MonetizationPurchaseBuilder LogMonetizationPurchase(IAnalytics& analytics, AnalyticsText productId, std::int64_t priceLocal, AnalyticsText currency,
                                                    AnalyticsText store, AnalyticsText transactionId);

// Identifies one attempt at a level. The start and the completion event share it.
struct ProgressionAttempt {
    std::string AttemptId;
    int AttemptNumber = 0;
    int LevelId = 0;
    std::string LevelType;
    std::string LevelGroup;
};
// Has no optional parameters of its own, but still offers Param, ParamReward and ParamAmounts from
// the base.
class ProgressionStartBuilder : public AnalyticsEventBuilder<ProgressionStartBuilder> {
public:
    using AnalyticsEventBuilder::AnalyticsEventBuilder;
};
ProgressionStartBuilder LogProgressionStart(IAnalytics& analytics, const ProgressionAttempt& attempt);

class ProgressionCompleteBuilder : public AnalyticsEventBuilder<ProgressionCompleteBuilder> {
public:
    using AnalyticsEventBuilder::AnalyticsEventBuilder;
    auto Score(int score) { return Param("score", score); }
};
ProgressionCompleteBuilder LogProgressionComplete(IAnalytics& analytics, const ProgressionAttempt& attempt, int result);

class SystemEventBuilder : public AnalyticsEventBuilder<SystemEventBuilder> {
public:
    using AnalyticsEventBuilder::AnalyticsEventBuilder;
    auto Value(double value) { return Param("value", value); }
    auto Detail(AnalyticsText detail) { return Param("detail", detail); }
};
SystemEventBuilder LogSystemEvent(IAnalytics& analytics, AnalyticsText type);

}  // namespace Orvo::Analytics
