#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/IService.h"
#include "services/analytics/AnalyticsEvent.h"

namespace Orvo::Analytics {

// Learns what players do. Features log through a module of their own (AAnalyticsModule), mostly one of the eight events of
// AnalyticsEvents.h. Nothing that is logged may tell who the player is.
class IAnalytics : public Core::IService {
public:
    // It is handed on later in this frame, so parameters are added right after the call.
    virtual AnalyticsEvent& LogEvent(std::string_view eventName, bool autoAppendContextualParameters = true) = 0;
    AnalyticsEvent& LogEvent(std::string_view eventName, std::initializer_list<AnalyticsParameter> parameters) {
        return LogEvent(eventName).Params({parameters.begin(), parameters.size()});
    }
    // Something that advertisers want to know of, too.
    AnalyticsEvent& LogConversionEvent(std::string_view eventName, bool autoAppendContextualParameters = true) {
        return LogEvent(eventName, autoAppendContextualParameters).AsConversionEvent();
    }

    virtual void SetUserProperty(std::string_view propertyName, std::string_view value) = 0;

    virtual void SetCurrentScreen(std::string_view screenName, std::string_view screenClass) = 0;
    virtual const std::string& LastScreenClass() const = 0;

    virtual Engine::Signal<const AnalyticsEvent&>& OnConversionEvent() = 0;
};

}  // namespace Orvo::Analytics
