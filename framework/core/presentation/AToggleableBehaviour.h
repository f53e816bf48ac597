#pragma once

#include "engine/objects/Component.h"

namespace Orvo::StateControls {

// Something that is on or off.
class IToggleable {
public:
    virtual ~IToggleable() = default;
    virtual bool State() const = 0;
    // With its transition, unless that is to be over at once.
    virtual void SetState(bool state, bool immediate = false) = 0;
};

// Shows one of two looks. Each kind says what it changes between them; Toggles.h has the usual ones.
class AToggleableBehaviour : public Engine::Component, public IToggleable {
public:
    static void Describe(Engine::TypeBuilder<AToggleableBehaviour>& type);

    bool State() const override { return _state; }
    void SetState(bool state, bool immediate = false) override;
    // Shows the state that it is in.
    virtual void UpdateState(bool immediate) = 0;

private:
    std::string _description;  // for designers
    bool _state = false;
};

}  // namespace Orvo::StateControls
