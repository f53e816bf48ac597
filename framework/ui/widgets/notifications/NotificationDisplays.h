#pragma once

#include "framework/core/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

namespace Orvo::NotificationIcons {

// A notification badge. Other components can query whether and where it is visible.
class INotificationDisplay {
public:
    virtual ~INotificationDisplay() = default;
    virtual bool IsDisplayed() const = 0;
    virtual Engine::RectTransform* DisplayRect() const = 0;
};

// Shows the number of unseen notifications of a holder. Hidden if there are none.
class ANotificationDisplay : public View::AViewBehaviour, public INotificationDisplay {
public:
    static void Describe(Engine::TypeBuilder<ANotificationDisplay>& type);
    INotificationHolder* Notification() const { return _holder.Get(); }
    bool HasNotifications() const { return _holder && _holder->TotalNotificationsCount() > 0; }

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnShow() override;
    virtual void ShowBadge(bool visible) = 0;

private:
    void UpdateDisplay();
    void CountAtHolder(int displays);

    Engine::Ref<INotificationHolder> _holder;
    Engine::Ref<Engine::Text> _number;
};

// Shows the badge by activating its object.
class NotificationIconDisplay : public ANotificationDisplay {
public:
    static void Describe(Engine::TypeBuilder<NotificationIconDisplay>& type);
    bool IsDisplayed() const override;
    Engine::RectTransform* DisplayRect() const override { return _content.Get(); }

protected:
    void ShowBadge(bool visible) override;

private:
    Engine::Ref<Engine::RectTransform> _content;
};

// Shows the badge by turning on a toggle.
class NotificationToggleDisplay : public ANotificationDisplay {
public:
    static void Describe(Engine::TypeBuilder<NotificationToggleDisplay>& type);
    bool IsDisplayed() const override;
    Engine::RectTransform* DisplayRect() const override;

protected:
    void ShowBadge(bool visible) override;

private:
    Engine::Ref<StateControls::AToggleableBehaviour> _toggle;
};

}  // namespace Orvo::NotificationIcons
