#pragma once

#include "engine/objects/StageObject.h"
#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/stats/conditions/CircleGuard.h"

namespace Orvo::NotificationIcons {

// Whoever has looked at a list for so long has seen what is new there.
constexpr double SecondsOfALook = 1.2;

// A place where something new may wait for the player: so many things, of which so many are unseen.
class INotificationHolder {
public:
    virtual ~INotificationHolder() = default;

    virtual int OwnNotificationsCount() const = 0;
    virtual void SetOwnNotificationsCount(int count) = 0;
    virtual int OwnUnseenCount() const = 0;
    virtual void SetOwnUnseenCount(int count) = 0;
    // With everything below.
    virtual int TotalNotificationsCount() const = 0;
    virtual int TotalUnseenCount() const = 0;
    // Of this place or any below it.
    virtual Engine::Signal<>& StateUpdatedSignal() = 0;

    bool OwnNotificationEnabled() const { return OwnNotificationsCount() > 0; }
    void SetOwnNotificationEnabled(bool enabled) { SetOwnNotificationsCount(enabled); }
};

class DynamicNotificationHolder;
class GlobalNotificationHolder;

// Where many badges would call at once, only the first few of those that are lit do. Once he has been there, the next ones have their turn.
class NotificationTurns : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NotificationTurns>& type);
    bool HasTurn(const GlobalNotificationHolder& holder) const;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnUpdated();

    std::vector<Engine::Ref<GlobalNotificationHolder>> _holders;  // what matters most comes first
    int _mostAtOnce = 3;
    std::vector<bool> _lit;  // when it was last told
};

// Such a place as an asset, which features set and badges show. Together they are a tree, so that a badge in the main menu
// lights up for whatever is new below it.
//
//     _skinsNotification->SetOwnNotificationsCount(newSkins);
class GlobalNotificationHolder : public Core::EnhancedDataSheet, public INotificationHolder {
public:
    static void Describe(Engine::TypeBuilder<GlobalNotificationHolder>& type);

    int OwnNotificationsCount() const override { return _ownNotificationsCount; }
    // A badge shows the highest count since there was last nothing.
    void SetOwnNotificationsCount(int count) override;
    int OwnUnseenCount() const override { return _ownUnseenCount; }
    void SetOwnUnseenCount(int count) override;
    int TotalNotificationsCount() const override;
    int TotalUnseenCount() const override;
    Engine::Signal<>& StateUpdatedSignal() override { return _stateUpdatedSignal; }

    // That of this place and all below it, whether or not it has its turn.
    int WaitingCount() const;
    bool HasTurn() const { return !_turns || _turns->HasTurn(*this); }
    void SetTurns(const NotificationTurns* turns) { _turns = turns; }

    void AddDynamicHolder(DynamicNotificationHolder& holder);
    void RemoveDynamicHolder(DynamicNotificationHolder& holder);

protected:
    void PlayModeStarted() override;
    void PlayModeEnded() override;

private:
    void Listen(INotificationHolder& child);
    void OnChildUpdated();
    int Total(int own, int (INotificationHolder::*count)() const) const;

    std::vector<Engine::Ref<GlobalNotificationHolder>> _globalChildHolders;
    std::vector<Engine::Ref<DynamicNotificationHolder>> _dynamicChildHolders;
    Engine::Ref<const NotificationTurns> _turns;
    Utils::SafeSignal<> _stateUpdatedSignal;
    int _ownNotificationsCount = 0;
    int _ownUnseenCount = 0;
    mutable Conditions::CircleGuard _counting;
    Conditions::CircleGuard _telling;
};

// Such a place that comes and goes with an object of the scene.
class DynamicNotificationHolder : public Engine::Component, public INotificationHolder {
public:
    static void Describe(Engine::TypeBuilder<DynamicNotificationHolder>& type);

    int OwnNotificationsCount() const override { return _ownNotificationsCount; }
    void SetOwnNotificationsCount(int count) override;
    int OwnUnseenCount() const override { return _ownUnseenCount; }
    void SetOwnUnseenCount(int count) override { _ownUnseenCount = count; }  // to be set before the other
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
