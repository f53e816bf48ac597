/*
 * Connects a locked item to the info bubble that explains it. When asked for a bubble, the button
 * copies the current data of its view and lets its base class supply the definition. The
 * controller in the opened bubble passes the definition's data on to its own view.
 */
#include "framework/ui/features/LockedDisplayInfoBubbles.h"

#include "engine/types/Type.h"

namespace Entities::Unlockables {

using namespace Orvo::InfoBubbles;

InfoBubbleDefinitionRef LockedDisplayInfoBubbleButton::TryGetBubbleDefinition() {
    if (_view) Data = _view->CurrentData();
    // An item without data or with a hidden display has nothing to explain, so it gets neither a
    // bubble nor a punch.
    if (!Data || Data->State == LockedDisplayState::Hidden) return nullptr;
    if (_punch) _punch->Play();
    return BaseInfoBubbleButton::TryGetBubbleDefinition();
}

void LockedDisplayInfoBubbleController::SetDefinition(const RuntimeInfoBubbleDefinition<LockedDisplayData>& definition) {
    if (_view) _view->SetData(definition.Data());
}

void LockedDisplayInfoBubbleButton::Describe(Engine::TypeBuilder<LockedDisplayInfoBubbleButton>& type) {
    type.Name("Entities.Unlockables.LockedDisplay.LockedDisplayInfoBubbleButton");
    BaseInfoBubbleButton::Describe(type);
    type.Fields<&LockedDisplayInfoBubbleButton::_view, &LockedDisplayInfoBubbleButton::_punch>();
}

void LockedDisplayInfoBubbleController::Describe(Engine::TypeBuilder<LockedDisplayInfoBubbleController>& type) {
    type.Name("Entities.Unlockables.LockedDisplay.LockedDisplayInfoBubbleController").Base<ABaseInfoBubbleController>();
    type.Field<&LockedDisplayInfoBubbleController::_view>();
}

}  // namespace Entities::Unlockables
