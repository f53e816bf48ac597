#pragma once

#include "engine/objects/StageObject.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/stats/conditions/CycleGuard.h"

namespace Orvo::NotificationIcons {

// The time in seconds after which the visible items of a list count as seen.
constexpr double SecondsUntilSeen = 1.2;

// Counts the notifications for a part of the game, and how many of them the player hasn't seen.
class INotificationHolder {
public:
    virtual ~INotificationHolder() = default;

    virtual int OwnNotificationsCount() const = 0;
    virtual void SetOwnNotificationsCount(int count) = 0;
    virtual int OwnUnseenCount() const = 0;
    virtual void SetOwnUnseenCount(int count) = 0;
    // Return the number of notifications in this holder and all its child holders.
    virtual int TotalNotificationsCount() const = 0;
    virtual int TotalUnseenCount() const = 0;
    // Dispatched if this holder or a child holder has changed.
    virtual Engine::Signal<>& StateUpdatedSignal() = 0;

    bool OwnNotificationEnabled() const { return OwnNotificationsCount() > 0; }
    void SetOwnNotificationEnabled(bool enabled) { SetOwnNotificationsCount(enabled); }
};

class DynamicNotificationHolder;
class GlobalNotificationHolder;

// Limits the number of badges that are lit at the same time. If too many holders have unseen notifications, only the first ones in the list are
// lit. After the player has seen one, the next one is lit. Holders without an active badge don't count. Their button may be locked.
class NotificationTurns : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotificationTurns>& type);
    bool HasTurn(const GlobalNotificationHolder& holder) const;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnUpdated();

    std::vector<Engine::Ref<GlobalNotificationHolder>> _holders;  // the most important ones first
    int _mostAtOnce = 3;
    std::vector<bool> _lit;  // the last reported state of each holder
};

// A holder in a data asset. Features set its counts and badges show them. Holders form a tree, so that a badge in the main menu shows whether there
// is anything new below it.
//
//     _skinsNotification->SetOwnNotificationsCount(newSkins);
class GlobalNotificationHolder : public Core::EnhancedDataSheet, public INotificationHolder {
public:
    static void Describe(Engine::TypeBuilder<GlobalNotificationHolder>& type);

    int OwnNotificationsCount() const override { return _ownNotificationsCount; }
    // Sets the number of notifications. If the count rises, all notifications count as unseen. If it falls, the unseen count stays unchanged until
    // the count is 0.
    void SetOwnNotificationsCount(int count) override;
    int OwnUnseenCount() const override { return _ownUnseenCount; }
    void SetOwnUnseenCount(int count) override;
    int TotalNotificationsCount() const override;
    int TotalUnseenCount() const override;
    Engine::Signal<>& StateUpdatedSignal() override { return _stateUpdatedSignal; }

    // Returns the unseen count of this holder and all child holders, even if it is hidden by NotificationTurns.
    int WaitingCount() const;
    bool HasTurn() const { return !_turns || _turns->HasTurn(*this); }
    void SetTurns(const NotificationTurns* turns) { _turns = turns; }
    // Returns true if the player can see that this holder has unseen notifications.
    bool WaitsForTurn() const { return _displays > 0 && WaitingCount() > 0; }
    void AddDisplays(int count);

    void AddDynamicHolder(DynamicNotificationHolder& holder);
    void RemoveDynamicHolder(DynamicNotificationHolder& holder);

protected:
    void PlayModeStarted() override;
    void PlayModeEnded() override;

private:
    void Listen(INotificationHolder& child);
    void OnChildUpdated();
    int Total(int ownCount, int (INotificationHolder::*count)() const) const;

    std::vector<Engine::Ref<GlobalNotificationHolder>> _globalChildHolders;
    std::vector<Engine::Ref<DynamicNotificationHolder>> _dynamicChildHolders;
    Engine::Ref<const NotificationTurns> _turns;
    Utils::SafeSignal<> _stateUpdatedSignal;
    int _ownNotificationsCount = 0;
    int _ownUnseenCount = 0;
    int _displays = 0;  // the number of active badges that show this holder
    mutable Conditions::CycleGuard _counting;
    Conditions::CycleGuard _telling;
};

// A holder that exists as long as an object in the scene.
class DynamicNotificationHolder : public Engine::Component, public INotificationHolder {
public:
    static void Describe(Engine::TypeBuilder<DynamicNotificationHolder>& type);

    int OwnNotificationsCount() const override { return _ownNotificationsCount; }
    void SetOwnNotificationsCount(int count) override;
    int OwnUnseenCount() const override { return _ownUnseenCount; }
    void SetOwnUnseenCount(int count) override { _ownUnseenCount = count; }  // call it before SetOwnNotificationsCount, which notifies the listeners
    int TotalNotificationsCount() const override { return _ownNotificationsCount; }
    int TotalUnseenCount() const override { return _ownUnseenCount; }
    Engine::Signal<>& StateUpdatedSignal() override { return _stateUpdatedSignal; }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Engine::Ref<GlobalNotificationHolder> _globalParentHolder;
    Utils::SafeSignal<> _stateUpdatedSignal;
    int _ownNotificationsCount = 0;
    int _ownUnseenCount = 0;
};

}  // namespace Orvo::NotificationIcons
