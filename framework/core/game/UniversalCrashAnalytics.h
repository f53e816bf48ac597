#pragma once

#include <string>

#include "framework/core/game/IService.h"

namespace Orvo {

// Takes what a report of a crash should say about the state of the game.
class ICrashReporting : public virtual Core::IService {
public:
    virtual void SetCustomKey(const std::string& key, const std::string& value) = 0;
    virtual void SetReportEnabled(bool enabled) = 0;
};

// Reaches the crash reporting from anywhere, and nobody while there is none.
class UniversalCrashAnalytics {
public:
    static void SetCustomKey(const std::string& key, const std::string& value);
    static void SetReportEnabled(bool enabled);
};

}  // namespace Orvo
