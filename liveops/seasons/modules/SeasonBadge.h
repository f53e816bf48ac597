#pragma once

#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

// Turns the badge on while something is due in the module. Checks all active runs, because the next run of a season exists before this one ends, and
// uses the same badge.
template <class Module>
void SetSeasonBadge(NotificationIcons::GlobalNotificationHolder* badge, const Module& module, bool (Module::*isDue)() const) {
    if (!badge || !module.ParentSeason()) return;
    badge->SetOwnNotificationEnabled(std::ranges::any_of(module.ParentSeason()->AllSeasons(), [&](const auto& season) {
        const auto* sameModule = season && season->IsActive() ? season->template TryGetModule<Module>(module.ID()) : nullptr;
        return sameModule && (sameModule->*isDue)();
    }));
}

}  // namespace Orvo::Seasonality
