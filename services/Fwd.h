#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "framework/economy/Fwd.h"

namespace Orvo::Adverts {
struct EventVideoWatched;
class IAds;
class VideoButton;
}  // namespace Orvo::Adverts

namespace Orvo::Analytics {
class AnalyticsEvent;
class IAnalytics;
}  // namespace Orvo::Analytics

namespace Orvo::CloudSave {
class ASyncTrigger;
class BaseCloudSaveManager;
}  // namespace Orvo::CloudSave

namespace Orvo::EngineGameServices {
class ABackend;
}  // namespace Orvo::EngineGameServices

namespace Orvo::News {
class INewsFeed;
}  // namespace Orvo::News

namespace Orvo::Notifications {
class NotificationsDataVariable;
class NotificationsSO;
class TimerSyncedNotificationPreset;
}  // namespace Orvo::Notifications

namespace Orvo::Purchasing {
class IAPPurchaseDisplay;
}  // namespace Orvo::Purchasing

namespace Orvo::Skipits {
class SkipitsManager;
}  // namespace Orvo::Skipits

namespace Orvo::Utils {
class VideoPlayer;
}  // namespace Orvo::Utils
