/*
 * Queues the contents of toasts and shows a limited number of them at once in a column. Contents
 * arrive by direct call or by event, and wait until there is a sequencer and a free place. Each
 * one then gets a spare or new toast, which is placed below the last one and animated. When the
 * animation completes, the toast becomes a spare and the queue moves on. Meanwhile a single
 * stacking action moves the toasts up into the gaps.
 */
#include "framework/ui/widgets/toasts/InGameNotificationManager.h"

#include "engine/draw/Sprite.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/events/IEventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/sequencer/SequenceActions.h"
#include "framework/scheduling/sequencer/Sequencer.h"
#include "framework/ui/widgets/toasts/AInGameNotificationController.h"

namespace Orvo::CustomUI::InGameNotifications {

using Core::AGame;
using Engine::RectTransform;
using Localization::ConditionalLocalizedString;
using Localization::EngineLocalizedString;

void InGameNotificationManager::OnCreate() {
    ParentViewBehaviour::OnCreate();
    // OnDestroy tests the same flag, so it must not change in between, or the service stays
    // registered.
    if (_regInGlobalManager) AGame::RegisterService<IInGameNotificationManager>(this);
}

void InGameNotificationManager::OnDestroy() {
    if (_regInGlobalManager) AGame::UnregisterService<IInGameNotificationManager>(this);
    ParentViewBehaviour::OnDestroy();
}

void InGameNotificationManager::Initialize(SequenceActions::Sequencer& sequencer) {
    _sequencer = &sequencer;
    // Starts what was queued before there was a sequencer.
    ProcessWaitingList();
}

void InGameNotificationManager::RegisterListeners(Core::IEventAggregator* eventAggregator) {
    if (!eventAggregator) return;
    eventAggregator->Register<CustomNotificationEvent>({this, &InGameNotificationManager::HandleCustomNotificationEvent});
    eventAggregator->Register<CustomUniversalNotificationEvent>({this, &InGameNotificationManager::HandleCustomUniversalNotificationEvent});
    eventAggregator->Register<CustomLocalizedNotificationEvent>({this, &InGameNotificationManager::HandleCustomLocalizedNotificationEvent});
}

void InGameNotificationManager::UnRegisterListeners(Core::IEventAggregator* eventAggregator) {
    if (!eventAggregator) return;
    eventAggregator->Unregister<CustomLocalizedNotificationEvent>({this, &InGameNotificationManager::HandleCustomLocalizedNotificationEvent});
    eventAggregator->Unregister<CustomUniversalNotificationEvent>({this, &InGameNotificationManager::HandleCustomUniversalNotificationEvent});
    eventAggregator->Unregister<CustomNotificationEvent>({this, &InGameNotificationManager::HandleCustomNotificationEvent});
}

// Shared by the two events that can have a title. The info text becomes the only line if there is
// no title, and the description if there is one. The caller's toText decides whether a string is
// plain text or a localization term.
template <class Event, class ToText>
static std::unique_ptr<AInGameNotification> ToNotification(const Event& event, ToText toText) {
    if (event.TitleText.empty()) return std::make_unique<InGameInfoNotification>(toText(event.InfoText), event.Icon);
    return std::make_unique<InGameNotification>(toText(event.TitleText), toText(event.InfoText), event.TitleColor, event.Icon);
}

void InGameNotificationManager::HandleCustomNotificationEvent(const CustomNotificationEvent& event) {
    ShowNotification(ToNotification(event, [](const std::string& text) { return ConditionalLocalizedString(text); }));
}

void InGameNotificationManager::HandleCustomLocalizedNotificationEvent(const CustomLocalizedNotificationEvent& event) {
    ShowNotification(ToNotification(event, [&](const std::string& term) {
        EngineLocalizedString text(term);
        text.SetFallback(term);
        for (const Localization::LocalizeParam& param : event.LocalizeParams) text.SetParameterValue(param.ParamName, param.Value.Value());
        return ConditionalLocalizedString(text);
    }));
}

void InGameNotificationManager::HandleCustomUniversalNotificationEvent(const CustomUniversalNotificationEvent& event) {
    ShowNotification(std::make_unique<InGameInfoNotification>(ConditionalLocalizedString(event.Translation), event.Icon));
}

void InGameNotificationManager::ShowNotification(std::unique_ptr<AInGameNotification> notification) {
    // A null notification adds nothing, but the queue is still processed.
    if (notification) _waitingList.push_back(std::move(notification));
    ProcessWaitingList();
}

void InGameNotificationManager::ProcessWaitingList() {
    // A destroyed toast doesn't report its completion, because its OnDestroy removes the
    // listeners. Without this line it would take up a place for good, and Start could dereference
    // it as the last toast.
    std::erase_if(_activeNotifications, [](const Engine::Ref<Controller>& controller) { return !controller; });
    // With a limit of 3 and two active toasts, one notification starts and the others keep waiting
    // in their order of arrival.
    while (_sequencer && !_waitingList.empty() && std::ssize(_activeNotifications) < _maxActiveNotifications) {
        std::unique_ptr<AInGameNotification> notification = std::move(_waitingList.front());
        _waitingList.pop_front();
        Start(*notification);
    }
}

void InGameNotificationManager::Start(const AInGameNotification& notification) {
    Controller& controller = TakeController();
    controller.OnComplete.AddListener({this, &InGameNotificationManager::OnNotificationComplete});
    // Has to be measured before the new toast is added, while the last entry is still the one
    // above it.
    float top = _activeNotifications.empty() ? 0 : PlaceBelow(*_activeNotifications.back());
    RectTransform::Of(controller.GetObject()).SetAnchoredPosition({0, top});
    _activeNotifications.push_back(&controller);
    notification.Apply(controller.View());
    controller.StartAnimation(*_sequencer, _defaultSound);
    RunStacker();
}

// Prefers a finished toast to a new instance, and drops spare toasts that have been destroyed in
// the meantime.
AInGameNotificationController& InGameNotificationManager::TakeController() {
    while (!_inactiveNotifications.empty()) {
        Engine::Ref<Controller> controller = _inactiveNotifications.back();
        _inactiveNotifications.pop_back();
        if (controller) return *controller;
    }
    return Engine::Instantiate(*_notificationPrefab, _parentTransform ? &_parentTransform->GetObject() : &GetObject());
}

float InGameNotificationManager::PlaceBelow(const Controller& controller) const {
    const RectTransform& rect = RectTransform::Of(controller.GetObject());
    // Positions count as top edges and y grows upwards. A toast at -100 with a height of 80 and a
    // spacing of 10 puts the next one at -190.
    return rect.AnchoredPosition().y - rect.SizeDelta().y - _spacing;
}

void InGameNotificationManager::OnNotificationComplete(Controller& controller) {
    // The toast changes lists before the queue is processed, so that the next notification can use
    // its place and even the toast itself.
    std::erase(_activeNotifications, &controller);
    _inactiveNotifications.push_back(&controller);
    ProcessWaitingList();
}

// One action serves all toasts. It ends when StackNotifications finds none, and the next Start
// then creates a new one.
void InGameNotificationManager::RunStacker() {
    if (_stacker && !_stacker->IsCompleted()) return;
    // The action is run by a sequencer that this class doesn't own, so it holds a Ref and ends if
    // the manager is gone.
    auto mayContinue = [manager = Engine::Ref(this)] { return manager && manager->StackNotifications(); };
    _stacker = std::make_shared<SequenceActions::WaitWhileSequenceAction>(mayContinue);
    _sequencer->AddSingleImmediate(_stacker);
}

// Moves all toasts up by one step, as far as the toast above allows. Returns false if there are no toasts.
bool InGameNotificationManager::StackNotifications() {
    float top = 0;
    for (const Engine::Ref<Controller>& controller : _activeNotifications) {
        if (!controller) continue;
        RectTransform& rect = RectTransform::Of(controller->GetObject());
        // _speed is the distance per call. With a speed of 5, a toast at -190 moves to -185, but
        // if top is -187 it stops there. A toast that is above its limit is set down to it at
        // once.
        rect.SetAnchoredPosition({rect.AnchoredPosition().x, std::min(rect.AnchoredPosition().y + _speed, top)});
        // Uses the position that was just set, so the toasts below can follow in the same step.
        top = PlaceBelow(*controller);
    }
    return !_activeNotifications.empty();
}

void InGameNotificationManager::Describe(Engine::TypeBuilder<InGameNotificationManager>& type) {
    using Self = InGameNotificationManager;
    type.Base<ParentViewBehaviour>();
    type.Field<&Self::_regInGlobalManager>();
    type.Field<&Self::_notificationPrefab>().Needed();
    type.Fields<&Self::_parentTransform, &Self::_maxActiveNotifications, &Self::_spacing, &Self::_speed>();
    type.Field<&Self::_defaultSound>().Names("sound");
}

}  // namespace Orvo::CustomUI::InGameNotifications
