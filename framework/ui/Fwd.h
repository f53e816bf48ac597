#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "framework/stats/Fwd.h"

namespace Orvo::CustomUI {
class AProgressBarController;
class AProgressController;
class AProgressDisplay;
class AnimatedProgressBarController;
class HoldButton;
class MultiViewMasterController;
class MultiViewStateID;
class ParentAtomicDisplay;
class ProgressBarSegmentsController;
class ScrollPagingController;
class TabController;
class TabGroupController;
}  // namespace Orvo::CustomUI

namespace Orvo::CustomUI::InGameNotifications {
class InGameNotificationView;
}  // namespace Orvo::CustomUI::InGameNotifications

namespace Orvo::DynamicSprites {
class DynamicSpriteDisplay;
class IDynamicSpriteAssetController;
}  // namespace Orvo::DynamicSprites

namespace Orvo::InfoBubbles {
class ABaseInfoBubbleController;
class AInfoBubbleButton;
class InfoBubbleDefinition;
class UniversalInfoBubbleButton;
class VisualInfoBubbleButton;
}  // namespace Orvo::InfoBubbles

namespace Orvo::NotificationIcons {
class DynamicNotificationHolder;
class GlobalNotificationHolder;
class INotificationDisplay;
}  // namespace Orvo::NotificationIcons

namespace Orvo::Timer {
class SimpleTimerView;
class TimeSpanDisplay;
}  // namespace Orvo::Timer

namespace Orvo::Tutorials {
class TutorialFlag;
}  // namespace Orvo::Tutorials

namespace Orvo::View {
struct BaseErrorWindowContext;
class BaseScreenController;
class BaseWindowController;
class ConfirmationWindowSetup;
class DialogSetup;
class IScreenDefinition;
class IScreenDetail;
class LoadingOverlay;
class ScreenChangingData;
class ScreenDefinition;
class ScreenManager;
class ScreenStay;
class ViewIdentifier;
class WindowDefinition;
class WindowDetail;
class WindowManager;
struct WindowReturnData;
}  // namespace Orvo::View
