/*
 * Builds an analytics event step by step and turns its parameters into JSON. The parameter methods
 * end in Add, which appends to _parameters, and they return the event so that calls can be
 * chained. Rewards and currencies are first converted to plain names and values, and text is cut
 * and split on the way in. The remaining setters record flags and callbacks for
 * BaseAnalyticsManager, which is a friend, and Reset prepares the object for another event.
 */
#include "services/analytics/AnalyticsEvent.h"

#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/rewards/CurrencyRewardsExtensionMethods.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "services/analytics/IEngagementTimeTracker.h"

namespace Orvo::Analytics {

namespace StringExtensions = Core::StringExtensions;

AnalyticsEvent& AnalyticsEvent::Param(std::string_view name, std::string_view value) {
    // The total limit is applied before splitting, so a value gives at most five pieces of 100
    // characters.
    if (int length = StringExtensions::Length(value); length > MAX_PARAM_TOTAL_LENGTH) {
        Debug::LogWarning(
            fmt::format("[Analytics] Param '{}' of event '{}' exceeds {} chars ({}), truncating.", name, _eventName, MAX_PARAM_TOTAL_LENGTH, length));
        value = StringExtensions::First(value, MAX_PARAM_TOTAL_LENGTH);
    }
    int pieces = 0;
    // The body runs at least once, so an empty value still adds its parameter. With the name
    // "path", 250 characters become "path" with 100, "path_ext" with 100 and "path_ext2" with 50.
    do {
        std::string_view piece = StringExtensions::First(value, MAX_PARAM_VALUE_LENGTH);
        value.remove_prefix(piece.size());
        Add({fmt::format("{}{}{}", name, pieces > 0 ? "_ext" : "", pieces > 1 ? std::to_string(pieces) : ""), std::string(piece)});
        ++pieces;
    } while (!value.empty());
    return *this;
}

AnalyticsEvent& AnalyticsEvent::Param(const AnalyticsParameter& parameter) {
    // Text takes the overload that cuts and splits it. Numbers, bools and groups are stored
    // unchanged.
    if (auto* text = std::get_if<std::string>(&parameter.Value)) return Param(parameter.ParameterName, *text);
    return Add(parameter);
}

AnalyticsEvent& AnalyticsEvent::Params(std::span<const AnalyticsParameter> parameters) {
    for (const AnalyticsParameter& parameter : parameters) Param(parameter);
    return *this;
}

AnalyticsEvent& AnalyticsEvent::ParamRewards(const Rewards::Reward& reward) {
    return Param(Rewards::RewardsAnalytics::PARAM_REWARDS, Rewards::RewardsAnalytics::GetRewardString(reward.get()));
}

AnalyticsEvent& AnalyticsEvent::ParamAmounts(std::span<const Currencies::CurrencyAmount> amounts) {
    for (const Currencies::CurrencyAmount& amount : amounts) ParamAmounts(amount);
    return *this;
}

AnalyticsEvent& AnalyticsEvent::ParamAmounts(const Currencies::CurrencyAmount& amount) {
    // An amount without a currency has no ID to build a name from, so it adds nothing.
    if (!amount.IsDefined()) return *this;
    std::string name = amount.Definition()->AnalyticsID() + "_amount";
    // Chooses between two calls and not between two values, so each value keeps its own type and
    // its own overload of Param.
    return amount.CountsInFractions() ? Param(name, amount.ExactValue()) : Param(name, amount.Value());
}

AnalyticsEvent& AnalyticsEvent::ParamAmounts(const Rewards::Reward& reward) {
    return ParamAmounts(Rewards::CurrencyRewardsExtensionMethods::CollectCurrencyRewards(reward));
}

AnalyticsEvent& AnalyticsEvent::ParamTimeInGame() {
    constexpr std::string_view PARAM_TIME_IN_GAME = "time_in_game";
    auto* tracker = Core::AGame::Service<IEngagementTimeTracker>();
    std::optional<std::int64_t> seconds = tracker ? tracker->TotalUserEngagement() : std::nullopt;
    // Adds nothing if there is no tracker or it has no total yet. The check for the name keeps a
    // second call from adding the parameter twice.
    return seconds && !HasParam(PARAM_TIME_IN_GAME) ? Param(PARAM_TIME_IN_GAME, *seconds) : *this;
}

AnalyticsEvent& AnalyticsEvent::AddCallbackOnLog(Engine::Action<const AnalyticsEvent&> callback) {
    _callbacksOnLog.Add(std::move(callback));
    return *this;
}

AnalyticsEvent& AnalyticsEvent::AsConversionEvent() {
    _isConversionEvent = true;
    return *this;
}

AnalyticsEvent& AnalyticsEvent::SetAutoAppendContextualParameters(bool value) {
    _autoAppendContextualParameters = value;
    return *this;
}

AnalyticsEvent& AnalyticsEvent::SuppressLoggingIntoPrimaryAnalyticsService() {
    _isSuppressed = true;
    return *this;
}

bool AnalyticsEvent::HasParam(std::string_view name) const {
    // Looks at the names in the top level only, so a name inside a group isn't found.
    return std::ranges::find(_parameters, name, &AnalyticsParameter::ParameterName) != _parameters.end();
}

std::string AnalyticsEvent::ToString() const { return fmt::format("{} {}", _eventName, ToJson(_parameters).dump()); }

AnalyticsEvent& AnalyticsEvent::Add(AnalyticsParameter parameter) {
    _parameters.push_back(std::move(parameter));
    return *this;
}

// Sets all members again. A new member must be reset here too, or its value would carry over from
// the previous event to the next one.
void AnalyticsEvent::Reset(std::string_view name, bool autoAppendContextualParameters) {
    _eventName = name;
    _parameters.clear();
    _callbacksOnLog.Clear();
    _isConversionEvent = _isSuppressed = false;
    _autoAppendContextualParameters = autoAppendContextualParameters;
}

Engine::Json ToJson(std::span<const AnalyticsParameter> parameters) {
    Engine::Json members = Engine::Json::object();
    for (const auto& [name, value] : parameters) {
        std::visit(
            [&](const auto& plain) {
                // The type of plain includes const and the reference, so the comparison must too.
                // A group's members are merged into this object and its own name is ignored: "a":
                // 1 followed by a group with "a": 2 and "b": 3 gives {"a": 2, "b": 3}.
                if constexpr (std::is_same_v<decltype(plain), const AnalyticsParameter::Group&>) members.update(ToJson(plain));
                else members[name] = plain;
            },
            value);
    }
    return members;
}

}  // namespace Orvo::Analytics
