/*
 * Looks up the crash reporting service anew in each call, so a key or setting passed before the
 * service is registered is dropped and not delivered later.
 */
#include "framework/core/game/UniversalCrashAnalytics.h"

#include "framework/core/game/AGame.h"

namespace Orvo {

void UniversalCrashAnalytics::SetCustomKey(const std::string& key, const std::string& value) {
    if (auto* reporting = Core::AGame::Service<ICrashReporting>()) reporting->SetCustomKey(key, value);
}

void UniversalCrashAnalytics::SetReportEnabled(bool enabled) {
    if (auto* reporting = Core::AGame::Service<ICrashReporting>()) reporting->SetReportEnabled(enabled);
}

}  // namespace Orvo
