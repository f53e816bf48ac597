#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "engine/callbacks/Listeners.h"
#include "engine/json/Json.h"

namespace Orvo::Currencies {
class CurrencyAmount;
}
namespace Orvo::Rewards {
class IRewardInstance;
}

namespace Orvo::Analytics {

// One thing that an event says. A group has no name and stands for those in it.
struct AnalyticsParameter {
    using Group = std::vector<AnalyticsParameter>;
    using ValueType = std::variant<int, std::int64_t, double, bool, std::string, Group>;

    std::string ParameterName;
    ValueType Value;
};

// What happened, as analytics hears of it. It belongs to the service: whoever logs it adds to it within the same frame and then
// lets go of it.
//
//     analytics.LogEvent("level_up").Param("level", 5).Param("hero", "warden");
class AnalyticsEvent {
public:
    static constexpr int MAX_PARAM_VALUE_LENGTH = 100;
    static constexpr int MAX_PARAM_TOTAL_LENGTH = 500;

    AnalyticsEvent& Param(std::string_view name, int value) { return Add({std::string(name), value}); }
    AnalyticsEvent& Param(std::string_view name, std::int64_t value) { return Add({std::string(name), value}); }
    AnalyticsEvent& Param(std::string_view name, double value) { return Add({std::string(name), value}); }
    // A long text continues in "name_ext", "name_ext2" and so on; what exceeds the total length is left out.
    AnalyticsEvent& Param(std::string_view name, std::string_view value);
    AnalyticsEvent& Param(const AnalyticsParameter& parameter);
    AnalyticsEvent& Params(std::span<const AnalyticsParameter> parameters);

    // "rewards": "gold:150,gems:5"
    AnalyticsEvent& ParamRewards(const std::shared_ptr<Rewards::IRewardInstance>& reward);
    // "gold_amount": 150, one for each currency.
    AnalyticsEvent& ParamAmounts(std::span<const Currencies::CurrencyAmount> amounts);
    AnalyticsEvent& ParamAmounts(const Currencies::CurrencyAmount& amount);
    AnalyticsEvent& ParamAmounts(const std::shared_ptr<Rewards::IRewardInstance>& reward);
    // "time_in_game": the seconds that the player has spent here, where they are counted.
    AnalyticsEvent& ParamTimeInGame();

    // Called once, after the event was handed on.
    AnalyticsEvent& AddCallbackOnLog(Engine::Action<const AnalyticsEvent&> callback);
    AnalyticsEvent& AsConversionEvent();
    AnalyticsEvent& SetAutoAppendContextualParameters(bool value);
    // Only those who listen for conversions hear of it, and its own callbacks.
    AnalyticsEvent& SuppressLoggingIntoPrimaryAnalyticsService();

    const std::string& EventName() const { return _eventName; }
    const std::vector<AnalyticsParameter>& Parameters() const { return _parameters; }
    bool HasParam(std::string_view name) const;
    bool IsConversionEvent() const { return _isConversionEvent; }
    std::string ToString() const;

private:
    friend class BaseAnalyticsManager;
    AnalyticsEvent& Add(AnalyticsParameter parameter);
    void Begin(std::string_view name, bool autoAppendContextualParameters);

    std::string _eventName;
    std::vector<AnalyticsParameter> _parameters;
    Engine::Listeners<Engine::Action<const AnalyticsEvent&>> _callbacksOnLog;
    bool _isConversionEvent = false;
    bool _isSuppressed = false;
    bool _autoAppendContextualParameters = true;
};

// By name, with groups taken apart; of two with one name the later counts.
Engine::Json ToJson(std::span<const AnalyticsParameter> parameters);

}  // namespace Orvo::Analytics
