/*
 * Declares the settings list of notification groups, its entries, and the window that asks the
 * player to enable a group. The list passes a group to each entry through SetData, and the entry
 * then shows and changes that group's state. The window takes its group when it opens and hands
 * back a bool when it closes.
 */
#pragma once

#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "liveops/notifications/NotificationGroups.h"

namespace Engine {
class Button;
}
namespace Orvo::Localization {
class LocalizeStringEvent;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Entities::Notifications {

// One group with its switch.
class NotificationGroupEntryController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotificationGroupEntryController>& type);
    // Must be called before the entry can show or change anything, because it supplies the group.
    void SetData(NotificationGroupDefinition& group);

protected:
    void OnCreate() override;

private:
    // Flips the switch and stores the new state through NotificationGroupsManager.
    void OnPressed();

    Engine::Ref<Engine::Button> _button;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _enabledToggleState;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _description;
    Engine::Ref<NotificationGroupDefinition> _groupDefinition;
};

// Lists all groups in the settings.
class NotificationGroupList : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotificationGroupList>& type);

protected:
    void OnEnable() override;

private:
    Orvo::CustomUI::DynamicStageObjectList<NotificationGroupEntryController> _entries;
};

// Asks the player to enable a group. The result is the player's answer, or empty if there was none.
class EnableNotificationsGroupWindowController : public Orvo::View::WindowController<NotificationGroupDefinition> {
public:
    static void Describe(Engine::TypeBuilder<EnableNotificationsGroupWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(NotificationGroupDefinition& group) override;

private:
    // Runs as a task because turning on notifications may have to wait for the player's
    // permission.
    Engine::Task<> EnableAndClose();
    void OnEnablePressed() { EnableAndClose(); }
    // Gives false as the answer, which differs from closing without one.
    void OnClosePressed() { CloseWindow(false); }

    Engine::Ref<Engine::Button> _enableButton;
    Engine::Ref<Engine::Button> _closeButton;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _description;
};

}  // namespace Entities::Notifications
