/*
 * Shows the number of unseen notifications of a holder as a badge. The base class reads the count
 * whenever the holder signals a change or the view is shown, and passes only whether it is above
 * zero to ShowBadge, where the subclasses switch an object or a toggle. Enabled displays are also
 * counted at a global holder.
 */
#include "framework/ui/widgets/notifications/NotificationDisplays.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"

namespace Orvo::NotificationIcons {

void ANotificationDisplay::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_holder) _holder->StateUpdatedSignal().AddListener({this, &ANotificationDisplay::UpdateDisplay});
    // Sets the first state, because the signal only reports later changes.
    UpdateDisplay();
}

void ANotificationDisplay::OnEnable() {
    AViewBehaviour::OnEnable();
    CountAtHolder(1);
}

void ANotificationDisplay::OnDisable() {
    // Must mirror OnEnable exactly, or the number of displays at the holder would drift.
    CountAtHolder(-1);
    AViewBehaviour::OnDisable();
}

void ANotificationDisplay::CountAtHolder(int displays) {
    // Other kinds of holders don't count their displays.
    if (auto* holder = Engine::As<GlobalNotificationHolder>(_holder.Get())) holder->AddDisplays(displays);
}

void ANotificationDisplay::OnShow() {
    AViewBehaviour::OnShow();
    UpdateDisplay();
}

void ANotificationDisplay::UpdateDisplay() {
    // Without a holder the count is 0, which hides the badge.
    int count = _holder ? _holder->TotalUnseenCount() : 0;
    ShowBadge(count > 0);
    if (_number) _number->SetText(std::to_string(count));
}

// Checks the whole hierarchy, because active content is still invisible below an inactive parent.
bool NotificationIconDisplay::IsDisplayed() const { return _content && _content->GetObject().IsActiveInHierarchy(); }

void NotificationIconDisplay::ShowBadge(bool visible) {
    // Switches the content instead of the display's own object, whose deactivation would also
    // remove it from the holder's count.
    if (_content) _content->GetObject().SetActive(visible);
}

bool NotificationToggleDisplay::IsDisplayed() const { return _toggle && _toggle->State() && _toggle->GetObject().IsActiveInHierarchy(); }

Engine::RectTransform* NotificationToggleDisplay::DisplayRect() const {
    // Falls back to the display's own transform if there is no toggle.
    return Engine::As<Engine::RectTransform>(&(_toggle ? _toggle->GetTransform() : GetTransform()));
}

void NotificationToggleDisplay::ShowBadge(bool visible) {
    if (_toggle) _toggle->SetState(visible);
}

void ANotificationDisplay::Describe(Engine::TypeBuilder<ANotificationDisplay>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ANotificationDisplay::_holder>().FormerName("globalHolder").FormerName("dynamicHolder");
    type.Field<&ANotificationDisplay::_number>();
}

void NotificationIconDisplay::Describe(Engine::TypeBuilder<NotificationIconDisplay>& type) {
    type.Base<ANotificationDisplay>();
    type.Field<&NotificationIconDisplay::_content>().Needed();
}

void NotificationToggleDisplay::Describe(Engine::TypeBuilder<NotificationToggleDisplay>& type) {
    type.Base<ANotificationDisplay>();
    type.Field<&NotificationToggleDisplay::_toggle>().Needed();
}

}  // namespace Orvo::NotificationIcons
