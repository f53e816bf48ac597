#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

namespace Engine {
class RectTransform;
class Text;
}  // namespace Engine

namespace Orvo::StateControls {
class AToggleableBehaviour;
}

namespace Orvo::NotificationIcons {

// A badge, for those who want to know whether one can be seen and where.
class INotificationDisplay {
public:
    virtual ~INotificationDisplay() = default;
    virtual bool IsDisplayed() const = 0;
    virtual Engine::RectTransform* DisplayRect() const = 0;
};

// Shows how much of a holder is unseen, and nothing when there is nothing.
class ANotificationDisplay : public View::AViewBehaviour, public INotificationDisplay {
public:
    static void Describe(Engine::TypeBuilder<ANotificationDisplay>& type);
    INotificationHolder* Notification() const { return _holder.Get(); }
    bool HasNotifications() const { return _holder && _holder->TotalNotificationsCount() > 0; }

protected:
    void OnCreate() override;
    void OnShow() override;
    virtual void ShowBadge(bool visible) = 0;

private:
    void UpdateDisplay();

    Engine::Ref<INotificationHolder> _holder;
    Engine::Ref<Engine::Text> _number;
};

// As an object that is active or not.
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

// As a toggle that is on or off.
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
