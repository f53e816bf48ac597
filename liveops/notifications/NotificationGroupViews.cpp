/*
 * Shows notification groups in the settings and asks the player to enable one. When the list is
 * enabled, it fills one entry per group definition, and each entry reads its state from
 * NotificationGroupsManager and writes presses back to it. The switch for all notifications
 * belongs to NotificationsManager, and entries listen to it so that they can lock themselves. The
 * window doesn't change the group: it may turn on notifications as a whole, then closes with a
 * bool, and whoever opened it acts on that.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/notifications/NotificationGroups.h"
#include "services/notifications/NotificationsManager.h"

namespace Entities::Notifications {

using Orvo::Core::AGame;
using Orvo::Notifications::NotificationsManager;

// Shows a group of notifications, and the switch that turns it on or off. While all notifications are off, the switch is off and can't be touched.
class NotificationGroupEntryController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotificationGroupEntryController>& type) {
        // The three references are needed because the methods below use them without a null check.
        type.Field<&NotificationGroupEntryController::_button>().Needed();
        type.Field("toggle", &NotificationGroupEntryController::_enabledToggleState).Needed();
        type.Field("name", &NotificationGroupEntryController::_description).Needed();
    }
    // Stores the group before calling Refresh, which does nothing without one. It passes true so
    // that a newly filled entry takes its state at once, while later changes pass false.
    void SetData(NotificationGroupDefinition& group) {
        _groupDefinition = &group;
        _description->SetTerm(group.Title());
        Refresh(true);
    }

protected:
    void OnCreate() override {
        // Listeners are added here and not in SetData, so giving the entry another group doesn't
        // make it react twice to one press.
        _button->Clicked.AddListener({this, &NotificationGroupEntryController::OnPressed});
        auto* notifications = NotificationsManager::Implementation();
        if (notifications) notifications->OnNotificationEnabledChanged.AddListener({this, &NotificationGroupEntryController::OnAllSwitched});
    }

private:
    void OnPressed() {
        // The new state is the opposite of what the switch shows. That equals the opposite of the
        // stored state only while all notifications are on, and Refresh blocks the button
        // otherwise.
        bool state = !_enabledToggleState->State();
        AGame::Service<NotificationGroupsManager>()->SetNotificationGroupState(*_groupDefinition, state);
        _enabledToggleState->SetState(state);
    }
    void Refresh(bool isImmediate) {
        // The signal for all notifications can arrive before SetData has supplied a group.
        if (!_groupDefinition) return;
        auto* notifications = NotificationsManager::Implementation();
        bool areOn = notifications && notifications->IsNotificationsEnabled();
        _button->SetInteractable(areOn);
        // The group's stored state is only read here, never overwritten. If a group is on and all
        // notifications go off, its switch shows off; when they come back on, it shows on again.
        _enabledToggleState->SetState(areOn && AGame::Service<NotificationGroupsManager>()->IsNotificationGroupEnabled(*_groupDefinition),
                                      isImmediate);
    }
    void OnAllSwitched() { Refresh(false); }

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _enabledToggleState;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _description;
    // Set by SetData at runtime, so Describe doesn't list it.
    Engine::Ref<NotificationGroupDefinition> _groupDefinition;
};

// Lists all groups of notifications in the settings.
class NotificationGroupList : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotificationGroupList>& type) { type.Field<&NotificationGroupList::_entries>(); }

protected:
    // Fills the entries again whenever the list is enabled, so they pick up states that changed
    // while it was hidden, for example through an accepted request.
    void OnEnable() override {
        const auto& groups = NotificationGroupTranslator::Instance()->GetDefinitions();
        _entries.ShowAll(groups, [](auto& entry, const auto& group) { entry.SetData(*group); });
    }

private:
    Orvo::CustomUI::DynamicStageObjectList<NotificationGroupEntryController> _entries;
};

// Asks the player to enable a group. The result is the player's answer, or empty if there was none.
class EnableNotificationsGroupWindowController : public Orvo::View::WindowController<NotificationGroupDefinition> {
public:
    static void Describe(Engine::TypeBuilder<EnableNotificationsGroupWindowController>& type) {
        type.Base<BaseWindowController>();
        type.Field<&EnableNotificationsGroupWindowController::_enableButton>().Needed();
        type.Field<&EnableNotificationsGroupWindowController::_closeButton>().Needed();
        type.Field<&EnableNotificationsGroupWindowController::_description>().Needed();
    }

protected:
    void OnCreate() override {
        WindowController::OnCreate();
        _enableButton->Clicked.AddListener({this, &EnableNotificationsGroupWindowController::OnEnablePressed});
        _closeButton->Clicked.AddListener({this, &EnableNotificationsGroupWindowController::OnClosePressed});
    }
    void PrepareToOpenWindow(NotificationGroupDefinition& group) override {
        WindowController::PrepareToOpenWindow(group);
        // EnableAndClose leaves the button disabled, so it must be enabled again before the window
        // is reused.
        _enableButton->SetInteractable(true);
        _description->SetTerm(group.Description());
    }

private:
    // Checks the window's state after TrySetEnabled, because the device may ask for permission first, and the player may close the window in the
    // meantime.
    Engine::Task<> EnableAndClose() {
        // Prevents a second press from starting another request while TrySetEnabled is still
        // waiting.
        _enableButton->SetInteractable(false);
        auto* notifications = NotificationsManager::Implementation();
        // Asks for permission only if notifications are off as a whole. The result is false if
        // there is no implementation or if TrySetEnabled fails, so pressing the enable button can
        // still end in a negative answer.
        bool isOn = notifications && (notifications->IsNotificationsEnabled() || co_await notifications->TrySetEnabled(true));
        if (State() == WindowState::Opening || State() == WindowState::Opened) CloseWindow(isOn);
    }
    void OnEnablePressed() { EnableAndClose(); }
    // Closes with an explicit false, which counts as a refusal. A window that closes without a
    // result is treated as unanswered.
    void OnClosePressed() { CloseWindow(false); }

    Engine::Ref<Engine::Button> _enableButton;
    Engine::Ref<Engine::Button> _closeButton;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _description;
};

}  // namespace Entities::Notifications
