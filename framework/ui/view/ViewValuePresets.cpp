#include "engine/types/Type.h"
#include "framework/core/presentation/AStateValuePreset.h"
#include "framework/ui/view/ABaseViewBehaviour.h"

namespace Orvo::StateControls {

// Lets a state hide a whole view, whatever its parent wants.
class ViewBehaviourForceHiddenPreset : public AStateValuePreset<View::ABaseViewBehaviour, bool> {
    void ApplyTo(View::ABaseViewBehaviour& target) override { target.SetForceHidden(PresetState); }
};
static const Engine::Described<ViewBehaviourForceHiddenPreset> described;

}  // namespace Orvo::StateControls
