#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "game/level/view/ui/OptionalWidgets.h"
#include "services/Fwd.h"

namespace Entities::Level {

class SkillConfig;

// Some choices are visible, but locked until the player watches a video ad or pays. The offer is limited in time.
class ChoiceLock : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<ChoiceLock>& type);

    // Calls onUnlocked when the player has unlocked the choice.
    void Initialize(bool isLocked, const SkillConfig& config, Engine::Action<> onUnlocked);
    void Terminate() { _subscriptions.End(); }
    bool IsLocked() const { return _isLocked; }
    float Duration() const { return _duration; }
    void SetInteractable(bool interactable);

private:
    void OnVideoClosed(bool watched);
    void SetWatching(bool isWatching);
    void OnPaid();
    void Open();

    ToggleRef _overlay;
    ToggleRef _countdownToggle;  // shows the remaining time, except during the video ad
    ToggleRef _hasPrice;
    Engine::Ref<Orvo::Currencies::PurchaseWithCurrencyButton> _payButton;
    Engine::Ref<Orvo::Adverts::VideoButton> _videoButton;
    float _duration = 5;
    bool _isLocked = false;
    Engine::Action<> _onUnlocked;
    Engine::Subscriptions _subscriptions;
};

}  // namespace Entities::Level
