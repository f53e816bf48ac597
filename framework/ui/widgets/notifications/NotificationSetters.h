#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

// Components that change notification holders, so that features need no code for it.
namespace Orvo::NotificationIcons {

// Notifies listeners when its object is activated and deactivated.
class EnabledSignalDispatcher : public Engine::Component {
public:
    bool Enabled() const { return _enabled; }
    Utils::SafeSignal<bool> StateChangedSignal;

protected:
    void OnEnable() override { ChangeState(true); }
    void OnDisable() override { ChangeState(false); }

private:
    void ChangeState(bool enabled);
    bool _enabled = false;
};

// Sets a notification while any of several objects is active.
class NotificationEnabledSetter : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotificationEnabledSetter>& type);

protected:
    void OnCreate() override;

private:
    void OnDispatcherChanged(bool enabled);

    Engine::Ref<INotificationHolder> _holder;
    std::vector<Engine::Ref<EnabledSignalDispatcher>> _enableDispatchers;
};

// Changes a holder when the view is shown or hidden, for example to clear its notifications.
class NotificationModifierViewBehaviour : public View::AViewBehaviour {
public:
    enum class ModifierType { Increment = 0, Decrement = 1, Set = 2, Enable = 3, Clear = 4 };
    enum class ModifyOnType { OnShow = 0, OnHide = 1 };

    static void Describe(Engine::TypeBuilder<NotificationModifierViewBehaviour>& type);

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void Modify() const;

    Engine::Ref<GlobalNotificationHolder> _notificationHolder;
    ModifierType _modifierType = ModifierType::Clear;
    int _notificationCount = 1;
    ModifyOnType _modifyOnType = ModifyOnType::OnShow;
    std::unique_ptr<Conditions::ICondition> _condition;
};

}  // namespace Orvo::NotificationIcons
