/*
 * Keeps the on/off state of notification groups and decides when to ask the player about a group
 * that is off. Stored states are the source of truth: they are copied to the groups' presets,
 * after which the notifications are scheduled again. Loading does this for all groups, and so does
 * replacing the saved data. A purchased offer counts as an interaction with each group that is
 * about it, and AskToEnable turns enough interactions into a request window, whose answer is
 * stored and announced.
 */
#include "liveops/notifications/NotificationGroups.h"

#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/window/WindowManager.h"
#include "liveops/offers/OfferManager.h"
#include "services/analytics/AAnalyticsModule.h"
#include "services/notifications/NotificationsManager.h"
#include "services/notifications/NotificationsSave.h"

namespace Entities::Notifications {

using Orvo::Core::AGame;
using Orvo::Notifications::NotificationsManager;
using Orvo::Notifications::NotificationsSO;
using Orvo::UniversalOffers::OfferManager;
using Orvo::View::WindowManager;

// Changes only the presets' flags. The caller must reschedule afterwards for the change to take
// effect.
void NotificationGroupDefinition::SetPresetsActive(bool active) const {
    for (const auto& preset : _notificationPresets) {
        if (preset) preset->SetActive(active);
    }
}

// Empty entries are skipped, and a group without linked offers is about none.
bool NotificationGroupDefinition::IsAbout(std::string_view offerID) const {
    return std::ranges::any_of(_registeredInteractionsOnOffers, [&](const auto& provider) { return provider && provider->TryGetOffer(offerID); });
}

// Looks up the current object on each call, because ResetData replaces it. Don't keep the
// reference across a co_await.
NotificationsSO& NotificationGroupsManager::Data() const { return *_notificationsDataVariable->GetValue(); }

Engine::Task<> NotificationGroupsManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    auto* offers = AGame::Service<OfferManager>();
    // Checked before any listener is added, so a failed load leaves none behind.
    if (!offers) throw std::runtime_error("The groups of reminders need the OfferManager, which isn't loaded");
    // Handles the data that is already there; the Replaced listener covers data that arrives
    // later.
    ApplyStates();
    _notificationsDataVariable->Replaced.AddListener({this, &NotificationGroupsManager::ApplyStates});
    offers->OfferPurchased.AddListener({this, &NotificationGroupsManager::OnOfferPurchased});
    co_return;
}

void NotificationGroupsManager::ApplyStates() {
    for (const auto& group : NotificationGroupTranslator::Instance()->GetDefinitions()) {
        // The default counts only if nothing is stored. A group without a stored state whose
        // default is true gets true, and Apply then stores it, so a later change of the default
        // doesn't affect this player.
        Apply(*group, Data().TryGetNotificationGroupState(group->UniqueID()).value_or(group->DefaultState()));
    }
    // Once after the loop is enough, since rescheduling covers all groups.
    Reschedule();
}

void NotificationGroupsManager::Apply(const NotificationGroupDefinition& group, bool state) {
    // An empty optional differs from both true and false, so a default of false is written too. An
    // equal state isn't written again, but the presets below are still updated, because they may
    // not have it yet.
    if (Data().TryGetNotificationGroupState(group.UniqueID()) != state) Data().SetNotificationGroupState(group.UniqueID(), state);
    group.SetPresetsActive(state);
}

// Schedules all notifications again, because groups may have been turned on or off since the start of the game.
void NotificationGroupsManager::Reschedule() {
    if (auto* notifications = AGame::Service<NotificationsManager>()) notifications->OnPresetsSwitched();
}

bool NotificationGroupsManager::IsNotificationGroupEnabled(const NotificationGroupDefinition& group) const {
    // A group that ApplyStates hasn't handled yet counts as off, even if its default is on.
    return Data().TryGetNotificationGroupState(group.UniqueID()).value_or(false);
}

void NotificationGroupsManager::SetNotificationGroupState(const NotificationGroupDefinition& group, bool state) {
    // The presets must have their new state before Reschedule runs.
    Apply(group, state);
    Reschedule();
}

void NotificationGroupsManager::ResetData() {
    // The new object holds no group states. The Replaced listener from LoadRoutine runs
    // ApplyStates, which fills in the defaults.
    _notificationsDataVariable->SetValue(std::make_shared<NotificationsSO>(), Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

void NotificationGroupsManager::OnOfferPurchased(const Orvo::UniversalOffers::PurchaseContext& purchase) {
    // Doesn't stop at the first match, because one offer can belong to several groups.
    for (const auto& group : NotificationGroupTranslator::Instance()->GetDefinitions()) {
        if (group->IsAbout(purchase.OfferID)) TrackNotificationGroupInteraction(*group);
    }
}

// Returns true if one of _priorityDisplayWindows is open, or the window that proposes to enable another group.
bool NotificationGroupsManager::IsPriorityWindowOpen() const {
    // An empty reference or a missing WindowManager counts as not open, so neither can block a
    // request forever.
    auto isOpen = [windows = AGame::Service<WindowManager>()](const auto& window) { return window && windows && windows->IsWindowOpened(*window); };
    return isOpen(_enableNotificationsWindowDefinition) || std::ranges::any_of(_priorityDisplayWindows, isOpen);
}

// Checks the number of interactions after the wait, because another call may have asked the player in the meantime.
Engine::Task<> NotificationGroupsManager::AskToEnable(Engine::Ref<NotificationGroupDefinition> group) {
    // Interactions with a group that is already on aren't counted.
    if (IsNotificationGroupEnabled(*group)) co_return;
    std::string id = group->UniqueID();
    // Counted before the wait, so the interaction is kept even if no request follows.
    Data().RecordNumOfInteractions(id, Data().GetNumOfInteractions(id) + 1);
    // Gives windows that the same action opens a moment to appear, so that the loop below can see
    // them.
    co_await Engine::Seconds(0.2);
    while (IsPriorityWindowOpen()) co_await Engine::NextFrame();
    // The player may have turned the group on in the settings during the wait.
    if (IsNotificationGroupEnabled(*group)) co_return;
    int interactions = Data().GetNumOfInteractions(id);
    // The request comes only after the threshold is passed: if NextRequestAt returns 3, the third
    // interaction ends here and the fourth asks.
    if (interactions <= Data().NextRequestAt(id, group->FirstDisplayDelay(), group->PostRejectionCumulativeDelay())) co_return;
    // Recorded before the window opens, so that other waiting calls for this group see it. The
    // request therefore counts even if the window fails to open or closes unanswered.
    Data().RecordPermissionRequest(id, interactions);

    auto* window = _enableNotificationsWindowDefinition->OpenWindow(group);
    if (!window) co_return;
    Orvo::View::WindowReturnData answer = co_await window->WaitForClosed();
    const bool* isWanted = answer.TryCastResult<bool>();
    // Without an answer, the state stays as it is and nothing is announced.
    if (!isWanted) co_return;
    // Stored before the announcement, so listeners already find the group on. A refusal changes no
    // state.
    if (*isWanted) SetNotificationGroupState(*group, true);
    Orvo::Core::Announce("The player was asked to allow notifications", NotificationPopUpResult{.Result = *isWanted, .NotificationId = id});
}

class NotificationGroupAnalyticsModule : public Orvo::Analytics::AAnalyticsModule {
protected:
    void RegisterListeners() override {
        On<NotificationPopUpResult>([this](const NotificationPopUpResult& event) {
            LogEngagementAction(Analytics(), "notification", "result").TargetId(event.NotificationId).Result(event.Result ? "accepted" : "declined");
        });
    }
};

void NotificationGroupDefinition::Describe(Engine::TypeBuilder<NotificationGroupDefinition>& type) {
    using Self = NotificationGroupDefinition;
    type.Base<SavedDefinition>();
    type.Field<&Self::_title>().Needed();
    // These may be left out: the group then starts off, with delays of 0 and 2.
    type.Fields<&Self::_description, &Self::_defaultState, &Self::_firstDisplayDelay, &Self::_postRejectionCumulativeDelay,
                &Self::_notificationPresets, &Self::_registeredInteractionsOnOffers>();
}
void NotificationGroupsManager::Describe(Engine::TypeBuilder<NotificationGroupsManager>& type) {
    type.Base<ABaseServiceManager>();
    // Data() uses the variable without a null check.
    type.Field<&NotificationGroupsManager::_notificationsDataVariable>().Needed();
    type.Field("enableNotificationsWindow", &NotificationGroupsManager::_enableNotificationsWindowDefinition).Needed();
    type.Field<&NotificationGroupsManager::_priorityDisplayWindows>();
}
static const Engine::Described<NotificationGroupTranslator, NotificationGroupAnalyticsModule> described;

}  // namespace Entities::Notifications
