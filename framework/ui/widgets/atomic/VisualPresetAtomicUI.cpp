#include "framework/ui/widgets/atomic/VisualPresetAtomicUI.h"

#include "engine/types/Type.h"

namespace Orvo::CustomUI {

static const Engine::Described<SpritePresetAtomicUI> sprite;
static const Engine::Described<LocalizationPresetAtomicUI> localization;
static const Engine::Described<ColorPresetAtomicUI> color;

void VisualPresetBundleAtomicUI::Describe(Engine::TypeBuilder<VisualPresetBundleAtomicUI>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&VisualPresetBundleAtomicUI::_switchers>().FormerName("visualSwitcherBundle");
}
static const Engine::Described<VisualPresetBundleAtomicUI> bundle;

}  // namespace Orvo::CustomUI
