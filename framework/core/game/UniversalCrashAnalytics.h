#pragma once

#include <string>

#include "framework/core/game/IService.h"

namespace Orvo {

// Collects information about the game's state for crash reports.
class ICrashReporting : public virtual Core::IService {
public:
    virtual void SetCustomKey(const std::string& key, const std::string& value) = 0;
    virtual void SetReportEnabled(bool enabled) = 0;
};

// Passes all calls to the crash reporting service. Does nothing if no such service is registered.
namespace UniversalCrashAnalytics {

void SetCustomKey(const std::string& key, const std::string& value);
void SetReportEnabled(bool enabled);

}  // namespace UniversalCrashAnalytics

}  // namespace Orvo
