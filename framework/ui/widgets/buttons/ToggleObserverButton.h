#pragma once

#include "framework/core/Fwd.h"
#include "framework/saving/variables/Observable.h"

namespace Orvo::CustomUI {

// Shows the state of the observed value, and inverts the value when it is clicked.
class ToggleObserverButton : public DataStructures::ObserverBehaviour<bool> {
public:
    static void Describe(Engine::TypeBuilder<ToggleObserverButton>& type);
    void OnValueChanged(bool newValue, bool oldValue) override;

    Engine::Ref<Engine::Button> Button;
    Engine::Ref<StateControls::AToggleableBehaviour> ToggleableBehaviour;

protected:
    void OnStart() override;
    virtual void OnButtonClicked();
};

}  // namespace Orvo::CustomUI
