#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::View {

// Forwards the clicks of its button while the view is shown.
class SingleButtonViewBehaviour : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SingleButtonViewBehaviour>& type);

    Utils::SafeSignal<> ClickEvent;
    void DispatchClickEvent();

    Engine::Ref<Engine::Button> Button;

protected:
    void OnShow() override;
    virtual void OnButtonClicked() {}  // called before ClickEvent is sent
};

}  // namespace Orvo::View
