#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/IService.h"
#include "services/analytics/AnalyticsEvent.h"

namespace Orvo::Analytics {

// Logs the player's actions. Features log through a module of their own (AAnalyticsModule), mostly with the standard events of
// AnalyticsEvents.h. Logged data must not identify the player.
class IAnalytics : public Core::IService {
public:
    // Creates an event and sends it at the end of the frame, so parameters are added right after the call.
    virtual AnalyticsEvent& LogEvent(std::string_view eventName, bool autoAppendContextualParameters = true) = 0;
    AnalyticsEvent& LogEvent(std::string_view eventName, std::initializer_list<AnalyticsParameter> parameters) {
        return LogEvent(eventName).Params({parameters.begin(), parameters.size()});
    }
    // Logs an event that is also reported to advertising partners.
    AnalyticsEvent& LogConversionEvent(std::string_view eventName, bool autoAppendContextualParameters = true) {
        return LogEvent(eventName, autoAppendContextualParameters).AsConversionEvent();
    }

    virtual void SetUserProperty(std::string_view propertyName, std::string_view value) = 0;

    virtual void SetCurrentScreen(std::string_view screenName, std::string_view screenClass) = 0;
    virtual const std::string& LastScreenClass() const = 0;

    virtual Engine::Signal<const AnalyticsEvent&>& OnConversionEvent() = 0;
};

}  // namespace Orvo::Analytics
