/*
 * Joins the target name and function of each bound action into one line, with "no target" where
 * the target is null.
 */
#include "framework/core/events/EngineEventExtensions.h"

namespace Orvo::Utils {

std::string EngineEventExtensions::GetSummary(const Engine::EventActions& actions) {
    std::string summary;
    for (const Engine::EventAction& bound : actions.All()) {
        if (!summary.empty()) summary += ", ";
        summary += fmt::format(" {}: {}", bound.target ? bound.target->Name() : "no target", bound.action);
    }
    return summary;
}

}  // namespace Orvo::Utils
