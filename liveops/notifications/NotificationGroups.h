#pragma once

#include "framework/core/events/IEvent.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "liveops/Fwd.h"
#include "services/notifications/LocalNotificationPreset.h"

namespace Entities::Notifications {

// Reminders about one subject, which the player turns on and off together.
class NotificationGroupDefinition : public Orvo::Saving::SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<NotificationGroupDefinition>& type);

    const Orvo::Localization::EngineLocalizedString& Title() const { return _title; }
    const Orvo::Localization::EngineLocalizedString& Description() const { return _description; }  // explains why the reminders are useful
    bool DefaultState() const { return _defaultState; }
    int FirstDisplayDelay() const { return _firstDisplayDelay; }
    int PostRejectionCumulativeDelay() const { return _postRejectionCumulativeDelay; }
    void SetPresetsActive(bool active) const;
    // Returns true if buying the offer shows interest in this group.
    bool IsAbout(std::string_view offerID) const;

private:
    Orvo::Localization::EngineLocalizedString _title;
    Orvo::Localization::EngineLocalizedString _description;
    bool _defaultState = false;
    int _firstDisplayDelay = 0;
    int _postRejectionCumulativeDelay = 2;
    std::vector<Engine::Ref<Orvo::Notifications::LocalNotificationPreset>> _notificationPresets;
    std::vector<Engine::Ref<Orvo::UniversalOffers::ABaseOfferDefinitionProvider>> _registeredInteractionsOnOffers;
};
class NotificationGroupTranslator : public Orvo::Saving::DefinitionsTranslator<NotificationGroupDefinition, NotificationGroupTranslator> {};

struct NotificationPopUpResult : Orvo::Core::IEvent {
    bool Result = false;
    std::string NotificationId;  // the ID of the NotificationGroupDefinition
};

// Stores which groups the player has enabled. If the player uses a feature whose group is off, asks from time to time whether to enable it, after
// longer and longer pauses.
class NotificationGroupsManager
    : public Orvo::Loader::ALoadableServiceManager<NotificationGroupsManager, Orvo::View::WindowManager, Orvo::UniversalOffers::OfferManager> {
public:
    static void Describe(Engine::TypeBuilder<NotificationGroupsManager>& type);

    bool IsNotificationGroupEnabled(const NotificationGroupDefinition& group) const;
    void SetNotificationGroupState(const NotificationGroupDefinition& group, bool state);
    // Forgets which groups the player has switched on or off, and how often the game has asked. The groups then have their default states.
    void ResetData();
    // Call this when the player has done something that the group is about.
    void TrackNotificationGroupInteraction(NotificationGroupDefinition& group) { AskToEnable(&group); }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;

private:
    Orvo::Notifications::NotificationsSO& Data() const;
    void ApplyStates();
    void Apply(const NotificationGroupDefinition& group, bool state);
    void Reschedule();
    bool IsPriorityWindowOpen() const;
    void OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase);
    Engine::Task<> AskToEnable(Engine::Ref<NotificationGroupDefinition> group);

    Engine::Ref<Orvo::Notifications::NotificationsDataVariable> _notificationsDataVariable;
    Engine::Ref<Orvo::View::WindowDefinition> _enableNotificationsWindowDefinition;
    // The window that proposes to enable notifications waits until all of these windows are closed.
    std::vector<Engine::Ref<Orvo::View::WindowDefinition>> _priorityDisplayWindows;
};

}  // namespace Entities::Notifications
