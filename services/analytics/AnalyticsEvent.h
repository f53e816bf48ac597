#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "engine/callbacks/Listeners.h"
#include "engine/json/Json.h"
#include "framework/economy/Fwd.h"

namespace Orvo::Analytics {

// A named value of an event. A group has no name and stands for the parameters in it.
struct AnalyticsParameter {
    using Group = std::vector<AnalyticsParameter>;
    using ValueType = std::variant<int, std::int64_t, double, bool, std::string, Group>;

    std::string ParameterName;
    ValueType Value;
};

// An event for analytics. The service owns it. The caller may add parameters until the end of the current frame, and must not keep a
// reference after that.
//
//     analytics.LogEvent("level_up").Param("level", 5).Param("hero", "warden");
class AnalyticsEvent {
public:
    static constexpr int MAX_PARAM_VALUE_LENGTH = 100;
    static constexpr int MAX_PARAM_TOTAL_LENGTH = 500;

    AnalyticsEvent& Param(std::string_view name, int value) { return Add({std::string(name), value}); }
    AnalyticsEvent& Param(std::string_view name, std::int64_t value) { return Add({std::string(name), value}); }
    AnalyticsEvent& Param(std::string_view name, double value) { return Add({std::string(name), value}); }
    // A string longer than MAX_PARAM_VALUE_LENGTH continues in "name_ext", "name_ext2" and so on. Text beyond the total limit is dropped.
    AnalyticsEvent& Param(std::string_view name, std::string_view value);
    AnalyticsEvent& Param(const AnalyticsParameter& parameter);
    AnalyticsEvent& Params(std::span<const AnalyticsParameter> parameters);

    // Adds the reward as "rewards": "gold:150,gems:5".
    AnalyticsEvent& ParamRewards(const std::shared_ptr<Rewards::IRewardInstance>& reward);
    // Adds one parameter for each currency, such as "gold_amount": 150.
    AnalyticsEvent& ParamAmounts(std::span<const Currencies::CurrencyAmount> amounts);
    AnalyticsEvent& ParamAmounts(const Currencies::CurrencyAmount& amount);
    AnalyticsEvent& ParamAmounts(const std::shared_ptr<Rewards::IRewardInstance>& reward);
    // Adds "time_in_game", the player's total time in the game in seconds, if it is tracked.
    AnalyticsEvent& ParamTimeInGame();

    // Calls back once, after the event was passed to the implementation.
    AnalyticsEvent& AddCallbackOnLog(Engine::Action<const AnalyticsEvent&> callback);
    AnalyticsEvent& AsConversionEvent();
    AnalyticsEvent& SetAutoAppendContextualParameters(bool value);
    // Keeps the event from being sent to the analytics service. Only the listeners for conversion events and the event's own callbacks receive it.
    AnalyticsEvent& SuppressLoggingIntoPrimaryAnalyticsService();

    const std::string& EventName() const { return _eventName; }
    const std::vector<AnalyticsParameter>& Parameters() const { return _parameters; }
    bool HasParam(std::string_view name) const;
    bool IsConversionEvent() const { return _isConversionEvent; }
    std::string ToString() const;

private:
    friend class BaseAnalyticsManager;
    AnalyticsEvent& Add(AnalyticsParameter parameter);
    void Reset(std::string_view name, bool autoAppendContextualParameters);

    std::string _eventName;
    std::vector<AnalyticsParameter> _parameters;
    Engine::Listeners<Engine::Action<const AnalyticsEvent&>> _callbacksOnLog;
    bool _isConversionEvent = false;
    bool _isSuppressed = false;
    bool _autoAppendContextualParameters = true;
};

// Converts parameters to a JSON object. Groups are flattened. If a name occurs twice, the last value wins.
Engine::Json ToJson(std::span<const AnalyticsParameter> parameters);

}  // namespace Orvo::Analytics
