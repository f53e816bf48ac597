/*
 * Describes the bubble definitions for content and lets runtime definitions take their settings
 * from a base definition. A runtime definition adds only its data; prefab, timing and closing
 * behaviour are passed through, with fallback values if the base is null.
 */
#include "framework/ui/window/InfoBubbleDefinitions.h"

#include "engine/types/Type.h"
#include "framework/ui/window/AInfoBubbleController.h"

namespace Orvo::InfoBubbles {

void InfoBubbleDefinition::Describe(Engine::TypeBuilder<InfoBubbleDefinition>& type) {
    type.Base<AUniqueDefinition>();
    type.Field<&InfoBubbleDefinition::_prefab>().Needed();
    type.Fields<&InfoBubbleDefinition::_hideAfterTime, &InfoBubbleDefinition::_closeOnDeselect, &InfoBubbleDefinition::_showDuration>();
}

void SimpleInfoBubbleDefinition::Describe(Engine::TypeBuilder<SimpleInfoBubbleDefinition>& type) {
    type.Base<InfoBubbleDefinition>();
    type.Fields<&SimpleInfoBubbleDefinition::_title, &SimpleInfoBubbleDefinition::_description>();
}

// Null here means that there is no bubble to create.
ABaseInfoBubbleController* ABaseRuntimeInfoBubbleDefinition::Prefab() const { return _baseDefinition ? _baseDefinition->Prefab() : nullptr; }
bool ABaseRuntimeInfoBubbleDefinition::HideAfterTime() const { return _baseDefinition && _baseDefinition->HideAfterTime(); }
InfoBubbleCloseOnDeselectTiming ABaseRuntimeInfoBubbleDefinition::CloseOnDeselect() const {
    // Without a base, a touch outside still closes the bubble when the finger is lifted.
    return _baseDefinition ? _baseDefinition->CloseOnDeselect() : InfoBubbleCloseOnDeselectTiming::OnPointerUp;
}
// The 0 goes with HideAfterTime, which is false in the same case, so it doesn't ask for immediate
// hiding.
float ABaseRuntimeInfoBubbleDefinition::ShowDuration() const { return _baseDefinition ? _baseDefinition->ShowDuration() : 0; }

void UniversalInfoBubbleData::Describe(Engine::TypeBuilder<UniversalInfoBubbleData>& type) { type.Field<&UniversalInfoBubbleData::Parameters>(); }

}  // namespace Orvo::InfoBubbles
