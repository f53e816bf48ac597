/*
 * Defines the standard events with the parameters that each one requires. The public Log functions
 * start an event on the given IAnalytics, add these parameters and wrap the event in a builder,
 * through which the caller can add more. Enum values become fixed texts through ToParamValue and
 * Pick. The event still belongs to the service, so a builder should be used up within the same
 * frame.
 */
#include "services/analytics/AnalyticsEvents.h"

#include "framework/core/definitions/SavedDefinition.h"

namespace Orvo::Analytics {

AnalyticsText::AnalyticsText(const Saving::SavedDefinition* definition) {
    // A null definition is allowed and leaves _text as it was initialized.
    if (definition) _text = definition->AnalyticsID();
}

template <std::size_t Count>
static std::string_view Pick(const std::string_view (&texts)[Count], int index) {
    // An index outside the list falls back to the first text, so an unknown enum value can't read
    // past the array. With four texts, 2 gives the third one, while 4 and -1 give the first.
    return texts[index >= 0 && index < static_cast<int>(Count) ? index : 0];
}

std::string_view ToParamValue(AdAction action) {
    // The texts are chosen by the number of the enum value, so their order must follow the enum: 3
    // gives "not_available". A new value needs its text at the matching position, or it is
    // reported as "impression".
    return Pick({"impression", "watched", "skipit", "not_available", "free_skip"}, static_cast<int>(action));
}

// Follows the same rule, with "free" as the fallback.
std::string_view ToParamValue(ClaimMethod claimMethod) { return Pick({"free", "ad", "currency", "iap"}, static_cast<int>(claimMethod)); }

AdInteractionBuilder LogAdInteraction(IAnalytics& analytics, AdAction action, AnalyticsText adFormat) {
    return AdInteractionBuilder(analytics.LogEvent("ad_interaction").Param("action", ToParamValue(action)).Param("ad_format", adFormat));
}

EconomyEarnBuilder LogEconomyEarn(IAnalytics& analytics, AnalyticsText source, ClaimMethod claimMethod) {
    // Takes the claim method as an enum, so callers can't introduce other spellings of it.
    return EconomyEarnBuilder(analytics.LogEvent("economy_earn").Param("source", source).Param("claim_method", ToParamValue(claimMethod)));
}

EconomySpendBuilder LogEconomySpend(IAnalytics& analytics, AnalyticsText sink) {
    return EconomySpendBuilder(analytics.LogEvent("economy_spend").Param("sink", sink));
}

EngagementActionBuilder LogEngagementAction(IAnalytics& analytics, AnalyticsText feature, AnalyticsText action) {
    return EngagementActionBuilder(analytics.LogEvent("engagement_action").Param("feature", feature).Param("action", action));
}

MonetizationPurchaseBuilder LogMonetizationPurchase(IAnalytics& analytics, AnalyticsText productId, std::int64_t priceLocal, AnalyticsText currency,
                                                    AnalyticsText store, AnalyticsText transactionId) {
    // The price is passed on as the integer it came as, without scaling or rounding, next to the
    // currency it is meant in.
    return MonetizationPurchaseBuilder(analytics.LogEvent("monetization_purchase")
                                           .Param("product_id", productId)
                                           .Param("price_local", priceLocal)
                                           .Param("currency", currency)
                                           .Param("store", store)
                                           .Param("transaction_id", transactionId));
}

// Adds the parameters that the start and the completion of an attempt share. Keeping them in one
// place gives both events the same names, so they can be matched by "attempt_id".
static AnalyticsEvent& LogProgression(IAnalytics& analytics, std::string_view eventName, const ProgressionAttempt& attempt) {
    return analytics.LogEvent(eventName)
        .Param("attempt_id", attempt.AttemptId)
        .Param("attempt_number", attempt.AttemptNumber)
        .Param("level_id", attempt.LevelId)
        .Param("level_type", attempt.LevelType)
        .Param("level_group", attempt.LevelGroup);
}

ProgressionStartBuilder LogProgressionStart(IAnalytics& analytics, const ProgressionAttempt& attempt) {
    return ProgressionStartBuilder(LogProgression(analytics, "progression_start", attempt));
}

ProgressionCompleteBuilder LogProgressionComplete(IAnalytics& analytics, const ProgressionAttempt& attempt, int result) {
    // LogProgression returns the event itself, so the result is appended to the shared parameters
    // before the builder wraps it.
    return ProgressionCompleteBuilder(LogProgression(analytics, "progression_complete", attempt).Param("result", result));
}

SystemEventBuilder LogSystemEvent(IAnalytics& analytics, AnalyticsText type) {
    return SystemEventBuilder(analytics.LogEvent("system_event").Param("type", type));
}

}  // namespace Orvo::Analytics
