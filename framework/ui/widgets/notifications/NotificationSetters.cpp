/*
 * Turns the activation of objects and views into changes of a holder's own count.
 * EnabledSignalDispatcher publishes whether it is enabled, and NotificationEnabledSetter combines
 * several of them into a count of 0 or 1. NotificationModifierViewBehaviour instead applies one
 * configured change each time its view is shown or hidden.
 */
#include "framework/ui/widgets/notifications/NotificationSetters.h"

#include "engine/types/Type.h"

namespace Orvo::NotificationIcons {

void EnabledSignalDispatcher::ChangeState(bool enabled) {
    // Must be stored before the dispatch, because NotificationEnabledSetter ignores the passed
    // value and reads Enabled() again.
    _enabled = enabled;
    StateChangedSignal.Dispatch(enabled);
}

void NotificationEnabledSetter::OnCreate() {
    for (const auto& dispatcher : _enableDispatchers) {
        if (dispatcher) dispatcher->StateChangedSignal.AddListener({this, &NotificationEnabledSetter::OnDispatcherChanged});
    }
    // The objects may have been activated before this component was created. The holder may still be on from an earlier scene.
    OnDispatcherChanged(false);
}

// One dispatcher going off doesn't decide the result, so all are asked again. If one of two active
// objects is deactivated, the count stays 1; after the second it is 0. An empty list also gives 0.
void NotificationEnabledSetter::OnDispatcherChanged(bool) {
    auto isEnabled = [](const Engine::Ref<EnabledSignalDispatcher>& dispatcher) { return dispatcher && dispatcher->Enabled(); };
    _holder->SetOwnNotificationEnabled(std::any_of(_enableDispatchers.begin(), _enableDispatchers.end(), isEnabled));
}

void NotificationModifierViewBehaviour::OnShow() {
    AViewBehaviour::OnShow();
    if (_modifyOnType == ModifyOnType::OnShow) Modify();
}

void NotificationModifierViewBehaviour::OnHide() {
    AViewBehaviour::OnHide();
    if (_modifyOnType == ModifyOnType::OnHide) Modify();
}

void NotificationModifierViewBehaviour::Modify() const {
    // The condition is evaluated at the moment of showing or hiding. If the result is false, the
    // holder stays as it is.
    if (!Conditions::ConditionExtensions::TryEvaluate(_condition)) return;
    GlobalNotificationHolder& holder = *_notificationHolder;
    int count = holder.OwnNotificationsCount();
    switch (_modifierType) {
        // The holder sees a rising count, so going from 2 to 3 marks all 3 as unseen again.
        case ModifierType::Increment: return holder.SetOwnNotificationsCount(count + 1);
        case ModifierType::Decrement:
            if (count > 0) holder.SetOwnNotificationsCount(count - 1);
            return;
        case ModifierType::Set: return holder.SetOwnNotificationsCount(_notificationCount);
        // Sets the count to exactly 1, so a count of 4 falls to 1.
        case ModifierType::Enable: return holder.SetOwnNotificationEnabled(true);
        case ModifierType::Clear: return holder.SetOwnNotificationsCount(0);
    }
}

void NotificationEnabledSetter::Describe(Engine::TypeBuilder<NotificationEnabledSetter>& type) {
    type.Field<&NotificationEnabledSetter::_holder>().FormerName("globalHolder").FormerName("dynamicHolder").Needed();
    type.Field("objects", &NotificationEnabledSetter::_enableDispatchers).FormerName("enableDispatchers").Needed();
}

void NotificationModifierViewBehaviour::Describe(Engine::TypeBuilder<NotificationModifierViewBehaviour>& type) {
    using Self = NotificationModifierViewBehaviour;
    type.Base<AViewBehaviour>();
    type.Field("holder", &Self::_notificationHolder).FormerName("notificationHolder").Needed();
    type.Field("change", &Self::_modifierType).FormerName("modifierType");
    type.Field("count", &Self::_notificationCount).FormerName("notificationCount");
    type.Field("when", &Self::_modifyOnType).FormerName("modifyOnType");
    type.Field<&Self::_condition>();
}
static const Engine::Described<EnabledSignalDispatcher> described;

}  // namespace Orvo::NotificationIcons
