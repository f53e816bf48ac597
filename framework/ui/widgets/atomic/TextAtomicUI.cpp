#include "framework/ui/widgets/atomic/TextAtomicUI.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"

namespace Orvo::CustomUI {

void NameTextAtomicUI::DisplayTargetType(INameTextSource& target) {
    if (_nameText) _nameText->SetText(target.Name());
}

void DescriptionTextAtomicUI::DisplayTargetType(IDescriptionTextSource& target) {
    if (_descriptionText) _descriptionText->SetText(target.Description());
}

void NameTextAtomicUI::Describe(Engine::TypeBuilder<NameTextAtomicUI>& type) {
    type.Base<AViewBehaviour>();
    type.Field("text", &NameTextAtomicUI::_nameText).FormerName("nameText").Needed();
}

void DescriptionTextAtomicUI::Describe(Engine::TypeBuilder<DescriptionTextAtomicUI>& type) {
    type.Base<AViewBehaviour>();
    type.Field("text", &DescriptionTextAtomicUI::_descriptionText).FormerName("descriptionText").Needed();
}

static const Engine::Described<NameTextAvailabilityAtomicUI, DescriptionTextAvailabilityAtomicUI> described;

}  // namespace Orvo::CustomUI
