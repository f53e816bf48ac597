#include "framework/ui/widgets/buttons/ToggleObserverButton.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/text/Debug.h"

namespace Orvo::CustomUI {

void ToggleObserverButton::OnStart() {
    if (Button) {
        Button->Clicked.AddListener({this, &ToggleObserverButton::OnButtonClicked});
    } else {
        Debug::LogError(fmt::format("[{}] => ToggleObserverButton missing reference", Name()), this);
    }
}

void ToggleObserverButton::OnButtonClicked() {
    if (std::optional<bool> value = TryGetObservedValue()) TrySetObservedValue(!*value);
}

void ToggleObserverButton::OnValueChanged(bool newValue, bool) {
    if (ToggleableBehaviour) ToggleableBehaviour->SetState(newValue);
}

void ToggleObserverButton::Describe(Engine::TypeBuilder<ToggleObserverButton>& type) {
    type.Field<&ToggleObserverButton::Button>();
    type.Field("toggle", &ToggleObserverButton::ToggleableBehaviour).FormerName("toggleableBehaviour");
}

}  // namespace Orvo::CustomUI
