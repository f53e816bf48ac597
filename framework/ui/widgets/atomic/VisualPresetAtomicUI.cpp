#include "framework/ui/widgets/atomic/VisualPresetAtomicUI.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

void VisualPresetBundleAtomicUI::Describe(Engine::TypeBuilder<VisualPresetBundleAtomicUI>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&VisualPresetBundleAtomicUI::_switchers>().FormerName("visualSwitcherBundle");
}
static const Engine::Described<SpritePresetAtomicUI, LocalizationPresetAtomicUI, ColorPresetAtomicUI> described;

}  // namespace Orvo::CustomUI
