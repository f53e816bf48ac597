#pragma once

#include "engine/objects/Component.h"

namespace Orvo::StateControls {

// An object with two states, on and off.
class IToggleable {
public:
    virtual ~IToggleable() = default;
    virtual bool State() const = 0;
    // Changes the state, with a transition unless immediate is true.
    virtual void SetState(bool state, bool immediate = false) = 0;
};

// A component that shows one of two looks. Derived classes define what changes; Toggles.h has the usual ones.
class AToggleableBehaviour : public Engine::Component, public IToggleable {
public:
    static void Describe(Engine::TypeBuilder<AToggleableBehaviour>& type);

    bool State() const override { return _state; }
    void SetState(bool state, bool immediate = false) override;
    // Applies the current state again.
    virtual void UpdateState(bool immediate) = 0;

private:
    std::string _description;  // a note for designers
    bool _state = false;
};

}  // namespace Orvo::StateControls
