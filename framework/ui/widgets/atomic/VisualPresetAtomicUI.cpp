/*
 * Adds a display that applies a whole bundle through its switchers, and lists the single-preset
 * displays of the header in a Described object.
 */
#include "framework/ui/widgets/atomic/VisualPresetAtomicUI.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

// Applies all presets of a bundle.
class VisualPresetBundleAtomicUI : public AChildAtomicDisplay<IVisualPresetBundleSource> {
public:
    static void Describe(Engine::TypeBuilder<VisualPresetBundleAtomicUI>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&VisualPresetBundleAtomicUI::_switchers>().FormerName("visualSwitcherBundle");
    }

protected:
    // Runs only if the object is a bundle source. For other objects the switchers aren't called.
    void DisplayTargetType(IVisualPresetBundleSource& target) override { _switchers.ApplyPresets(target.GetVisualPresetBundle()); }

private:
    VisualPresets::VisualSwitcherBundle _switchers;
};
static const Engine::Described<SpritePresetAtomicUI, LocalizationPresetAtomicUI, ColorPresetAtomicUI> described;

}  // namespace Orvo::CustomUI
