#pragma once

#include "engine/objects/Component.h"
#include "framework/core/Fwd.h"
#include "framework/core/definitions/ICondition.h"

namespace Entities::Unlockables {

class LockedDisplayConfig;

enum class LockedDisplayState { Hidden = 0, Locked = 1, ComingSoon = 2, LockedWithCondition = 3 };

struct LockedDisplayData {
    LockedDisplayState State = LockedDisplayState::Hidden;
    Engine::Ref<const Orvo::Conditions::ICondition> Condition;
};

// Shows why something is locked. Hidden if it is unlocked.
class LockedDisplayView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LockedDisplayView>& type);

    void SetHidden() { SetData({}); }
    void SetLocked() { SetData({LockedDisplayState::Locked}); }
    void SetComingSoon() { SetData({LockedDisplayState::ComingSoon}); }
    // Shows the text that describes the condition. If the condition has no description, shows the general text for locked content. If condition is
    // null, hides the view.
    void SetLockedWithCondition(const Orvo::Conditions::ICondition* condition) { SetData({LockedDisplayState::LockedWithCondition, condition}); }
    void SetData(const LockedDisplayData& data);

    LockedDisplayState CurrentState() const { return _currentState; }
    const Orvo::Conditions::ICondition* Condition() const { return _condition.Get(); }
    LockedDisplayData CurrentData() const { return {_currentState, _condition}; }

private:
    void Apply(LockedDisplayState state, const std::string& text);

    Engine::Ref<LockedDisplayConfig> _config;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _multiStatePreset;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _unlockedToggle;
    Engine::Ref<Engine::Text> _text;
    Engine::Ref<const Orvo::Conditions::ICondition> _condition;
    LockedDisplayState _currentState = LockedDisplayState::Hidden;
};

}  // namespace Entities::Unlockables
