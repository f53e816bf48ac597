/*
 * Connects two buttons of a settings screen to the game's notification implementation. The toggle
 * shows one of three states and, when pressed, asks for the opposite of the current setting. Its
 * look changes only when the implementation signals a change or when the button is shown again.
 * Both classes fetch the implementation at each use instead of storing it, so a press does nothing
 * while there is none.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/Fwd.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "services/notifications/NotificationsManager.h"

namespace Orvo::Notifications {

// The button that switches all reminders on or off.
class NotificationsToggleButton : public View::AViewBehaviour {
public:
    // Unavailable means that there is no implementation to ask, while Disabled is an answer from
    // the implementation.
    enum class NotificationsToggleState { Enabled = 0, Disabled = 1, Unavailable = 2 };
    static void Describe(Engine::TypeBuilder<NotificationsToggleButton>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&NotificationsToggleButton::_button>().Needed();
        type.Field<&NotificationsToggleButton::_toggle>().Needed().Shows<NotificationsToggleState>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        _button->Clicked.AddListener({this, &NotificationsToggleButton::OnPressed});
    }

    void OnShow() override {
        AViewBehaviour::OnShow();
        auto* notifications = NotificationsManager::Implementation();
        if (notifications) ListenWhileShown(notifications->OnNotificationEnabledChanged, {this, &NotificationsToggleButton::Refresh});
        // The setting may have changed while the button was hidden and not listening, so the state
        // is read afresh at each showing.
        Refresh();
    }

private:
    void Refresh() {
        using enum NotificationsToggleState;
        auto* notifications = NotificationsManager::Implementation();
        _toggle->ApplyState(!notifications ? Unavailable : notifications->IsNotificationsEnabled() ? Enabled : Disabled);
    }
    void OnPressed() {
        auto* notifications = NotificationsManager::Implementation();
        // The request can be refused, for example if the player denies permission. So the state
        // isn't changed here, but in Refresh once the change is signalled.
        if (notifications) notifications->TrySetEnabled(!notifications->IsNotificationsEnabled());
    }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<StateControls::AMultiStateBehaviour> _toggle;
};

// Opens the device's own notification settings.
class OpenNotificationSettingsButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<OpenNotificationSettingsButton>& type) {
        type.Field<&OpenNotificationSettingsButton::_button>().Needed();
    }

protected:
    void OnCreate() override { _button->Clicked.AddListener({this, &OpenNotificationSettingsButton::OnPressed}); }

private:
    void OnPressed() {
        if (auto* notifications = NotificationsManager::Implementation()) notifications->OpenNotificationSettings();
    }

    Engine::Ref<Engine::Button> _button;
};

}  // namespace Orvo::Notifications
