#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "liveops/seasons/ASeasonModule.h"

// Modules that define the look of a season.
namespace Orvo::Seasonality {

class TitleSeasonModule : public ASeasonModule {
public:
    static void Describe(Engine::TypeBuilder<TitleSeasonModule>& type);
    std::string UniqueID() const override { return "TitleModule"; }
    const Localization::EngineLocalizedString& Title() const { return _title; }
    const Localization::EngineLocalizedString& Description() const { return _description; }

private:
    Localization::EngineLocalizedString _title;        // the name of the season
    Localization::EngineLocalizedString _description;  // a short text about the season
};

class VisualPresetSeasonModule : public UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<VisualPresetSeasonModule>& type);
    const VisualPresets::VisualPresetDefinedBundle& Presets() const { return _presets; }

private:
    VisualPresets::VisualPresetDefinedBundle _presets;  // the look of the season
};

// Defines the parent badge of all badges in the season.
class NotificationHolderSeasonModule : public UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<NotificationHolderSeasonModule>& type);
    NotificationIcons::GlobalNotificationHolder* NotificationHolder() const { return _notificationHolder.Get(); }

private:
    Engine::Ref<NotificationIcons::GlobalNotificationHolder> _notificationHolder;  // the badge that contains all badges of the season
};

}  // namespace Orvo::Seasonality
