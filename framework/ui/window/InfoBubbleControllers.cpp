/*
 * Fills the texts of info bubbles from their definitions. The simple controller sets the terms as
 * they are, while the universal one takes the terms from a base definition and the parameter
 * values from the data of the runtime definition. The text components are optional: a prefab may
 * leave out the title or the description.
 */
#include "framework/ui/window/InfoBubbleControllers.h"

#include "engine/types/Type.h"
#include "framework/core/localization/LocalizeStringEvent.h"

namespace Orvo::InfoBubbles {

using Localization::EngineLocalizedString;
using Localization::LocalizeStringEvent;

void SimpleInfoBubbleController::SetDefinition(const SimpleInfoBubbleDefinition& definition) {
    if (_titleText) _titleText->SetTerm(definition.Title());
    if (_descText) _descText->SetTerm(definition.Description());
}

void SimpleInfoBubbleController::SetDefaultState() {
    AInfoBubbleController::SetDefaultState();
    // Empties both texts, so that the bubble doesn't keep those of an earlier definition.
    for (LocalizeStringEvent* text : {_titleText.Get(), _descText.Get()}) {
        if (text) text->SetTerm(EngineLocalizedString::EMPTY);
    }
}

static void Fill(LocalizeStringEvent* text, const EngineLocalizedString& term, const UniversalInfoBubbleData& data) {
    if (!text) return;
    // The term is set first, so that the values are applied to the new text.
    text->SetTerm(term);
    for (const auto& [key, value] : data.Parameters) text->SetParameterValue(key, value);
}

void UniversalInfoBubbleController::SetDefinition(const UniversalInfoBubbleDefinition& definition) {
    const SimpleInfoBubbleDefinition* texts = definition.BaseDefinition();
    // Without a base definition there are no terms, and the texts stay as they are.
    if (!texts) return;
    Fill(_title.Get(), texts->Title(), definition.Data());
    Fill(_description.Get(), texts->Description(), definition.Data());
}

void SimpleInfoBubbleController::Describe(Engine::TypeBuilder<SimpleInfoBubbleController>& type) {
    type.Base<ABaseInfoBubbleController>();
    type.Fields<&SimpleInfoBubbleController::_titleText, &SimpleInfoBubbleController::_descText>();
}

void UniversalInfoBubbleController::Describe(Engine::TypeBuilder<UniversalInfoBubbleController>& type) {
    type.Base<ABaseInfoBubbleController>();
    type.Fields<&UniversalInfoBubbleController::_title, &UniversalInfoBubbleController::_description>();
}

void InfoBubblePopupTransform::Describe(Engine::TypeBuilder<InfoBubblePopupTransform>& type) {
    // If this is null, AInfoBubbleButton::BubbleRoot falls back to the button itself.
    type.Field<&InfoBubblePopupTransform::_infoBubbleTransform>().Needed();
}

}  // namespace Orvo::InfoBubbles
