/*
 * Declares a toggle for all reminders and a button that leads to the device's settings. Each
 * attaches its press handler once in OnCreate, and the toggle also updates its state whenever it
 * is shown.
 */
#pragma once

#include "framework/core/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::Notifications {

// The button that switches all reminders on or off.
class NotificationsToggleButton : public View::AViewBehaviour {
public:
    enum class NotificationsToggleState { Enabled = 0, Disabled = 1, Unavailable = 2 };
    static void Describe(Engine::TypeBuilder<NotificationsToggleButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    // Chooses Unavailable without an implementation, so it needs only _toggle to be set.
    void Refresh();
    void OnPressed();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<StateControls::AMultiStateBehaviour> _toggle;
};

// Opens the device's own notification settings.
class OpenNotificationSettingsButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OpenNotificationSettingsButton>& type);

protected:
    void OnCreate() override;

private:
    void OnPressed();

    Engine::Ref<Engine::Button> _button;
};

}  // namespace Orvo::Notifications
