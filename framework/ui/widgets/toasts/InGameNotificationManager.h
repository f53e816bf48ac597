#pragma once

#include <deque>

#include "framework/core/game/IService.h"
#include "framework/scheduling/Fwd.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "framework/ui/widgets/toasts/AInGameNotification.h"

namespace Orvo::CustomUI::InGameNotifications {

class AInGameNotificationController;

class IInGameNotificationManager : public virtual Core::IService {
public:
    virtual void ShowNotification(std::unique_ptr<AInGameNotification> notification) = 0;
};

// Shows toasts below each other. When one disappears, the others move up. If there are too many, the rest is queued.
class InGameNotificationManager : public View::ParentViewBehaviour, public IInGameNotificationManager {
public:
    static void Describe(Engine::TypeBuilder<InGameNotificationManager>& type);

    // Starts to show toasts, which are only queued before. sequencer plays their animations.
    void Initialize(SequenceActions::Sequencer& sequencer);
    // Shows a toast for each notification event of the aggregator.
    virtual void RegisterListeners(Core::IEventAggregator* eventAggregator);
    virtual void UnRegisterListeners(Core::IEventAggregator* eventAggregator);
    void ShowNotification(std::unique_ptr<AInGameNotification> notification) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    using Controller = AInGameNotificationController;

    void HandleCustomNotificationEvent(const CustomNotificationEvent& event);
    void HandleCustomLocalizedNotificationEvent(const CustomLocalizedNotificationEvent& event);
    void HandleCustomUniversalNotificationEvent(const CustomUniversalNotificationEvent& event);

    void ProcessWaitingList();
    void Start(const AInGameNotification& notification);
    Controller& TakeController();
    float PlaceBelow(const Controller& controller) const;
    void OnNotificationComplete(Controller& controller);
    void RunStacker();
    bool StackNotifications();

    bool _regInGlobalManager = false;
    Engine::Ref<Controller> _notificationPrefab;
    Engine::Ref<Engine::RectTransform> _parentTransform;
    int _maxActiveNotifications = 3;
    float _spacing = 10;
    float _speed = 6;  // distance by which a toast moves up in each step of the sequencer
    std::string _defaultSound;

    Engine::Ref<SequenceActions::Sequencer> _sequencer;
    std::deque<std::unique_ptr<AInGameNotification>> _waitingList;
    std::vector<Engine::Ref<Controller>> _activeNotifications;  // from top to bottom
    std::vector<Engine::Ref<Controller>> _inactiveNotifications;
    std::shared_ptr<SequenceActions::ASequenceAction> _stacker;
};

}  // namespace Orvo::CustomUI::InGameNotifications
