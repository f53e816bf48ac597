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
    type.Field("text", &NameTextAtomicUI::_nameText).FormerName("nameText");
}
static const Engine::Described<NameTextAtomicUI> name;

void DescriptionTextAtomicUI::Describe(Engine::TypeBuilder<DescriptionTextAtomicUI>& type) {
    type.Base<AViewBehaviour>();
    type.Field("text", &DescriptionTextAtomicUI::_descriptionText).FormerName("descriptionText");
}
static const Engine::Described<DescriptionTextAtomicUI> description;

static const Engine::Described<NameTextAvailabilityAtomicUI> nameAvailability;
static const Engine::Described<DescriptionTextAvailabilityAtomicUI> descriptionAvailability;

}  // namespace Orvo::CustomUI
