#pragma once

#include "framework/ui/view/AViewBehaviour.h"

namespace Engine {
class Button;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}

namespace Orvo::Notifications {

// The player's switch for all reminders.
class NotificationsToggleButton : public View::AViewBehaviour {
public:
    enum class NotificationsToggleState { Enabled = 0, Disabled = 1, Unavailable = 2 };
    static void Describe(Engine::TypeBuilder<NotificationsToggleButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void OnPressed();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<StateControls::AMultiStateBehaviour> _toggle;
};

// Leads to what the device itself lets him choose.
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
