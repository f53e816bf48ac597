/*
 * Defines presets that each copy their PresetState into one property of a target: the forced
 * hiding of a view, or the offset or anchor point of a viewport anchor.
 */
#include "engine/types/Type.h"
#include "framework/core/presentation/AStateValuePreset.h"
#include "framework/ui/view/ABaseViewBehaviour.h"
#include "framework/ui/view/ResponsiveBehaviours.h"

namespace Orvo::StateControls {

// Forces a view to hide in certain states, regardless of its parent view.
class ViewBehaviourForceHiddenPreset : public AStateValuePreset<View::ABaseViewBehaviour, bool> {
    void ApplyTo(View::ABaseViewBehaviour& target) override { target.SetForceHidden(PresetState); }
};

class ViewportAnchorOffsetStatePreset : public AStateValuePreset<View::ViewportAnchor, Engine::Vector3> {
    void ApplyTo(View::ViewportAnchor& target) override { target.SetOffset(PresetState); }
};

// Targets the same type as the offset preset but writes another property, so the two don't
// overwrite each other's value. The point has two components, the offset three.
class ViewportAnchorPointStatePreset : public AStateValuePreset<View::ViewportAnchor, Engine::Vector2> {
    void ApplyTo(View::ViewportAnchor& target) override { target.SetAnchorPoint(PresetState); }
};
static const Engine::Described<ViewBehaviourForceHiddenPreset, ViewportAnchorOffsetStatePreset, ViewportAnchorPointStatePreset> described;

}  // namespace Orvo::StateControls
