#pragma once

#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/seasons/SeasonInstance.h"

namespace Orvo::Seasonality {

// Lights a badge while something is due in a module. The next run of a season is there before this one ends, and has the same badge: so all runs
// that are on are asked.
template <class Module>
void LightBadge(NotificationIcons::GlobalNotificationHolder* badge, const Module& module, bool (Module::*isDue)() const) {
    if (!badge || !module.ParentSeason()) return;
    badge->SetOwnNotificationEnabled(std::ranges::any_of(module.ParentSeason()->AllSeasons(), [&](const auto& season) {
        const auto* same = season && season->IsActive() ? season->template TryGetModule<Module>(module.ID()) : nullptr;
        return same && (same->*isDue)();
    }));
}

}  // namespace Orvo::Seasonality
