/*
 * Connects a localized string to a Text component: when the string reports a change, its text is
 * built again, written to the component and passed on through TextUpdated.
 */
#include "framework/core/localization/LocalizeStringEvent.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"

namespace Orvo::Localization {

void LocalizeStringEvent::Describe(Engine::TypeBuilder<LocalizeStringEvent>& type) {
    type.Field<&LocalizeStringEvent::_string>();
    type.Fields<&LocalizeStringEvent::_text, &LocalizeStringEvent::_valueStyle, &LocalizeStringEvent::_valueStyles>();
}
static const Engine::Reviewed<LocalizeStringEvent> reviewed([](const LocalizeStringEvent& label, Engine::AssetReview& review) {
    if (!label.GetText()) review.Report("The object can't show the text. Add a Text component.", label.GetObject().Path().substr(1));
});

Engine::Text* LocalizeStringEvent::GetText() const { return _text.WasSet() ? _text.Get() : GetComponent<Engine::Text>(); }

void LocalizeStringEvent::SetText(Engine::Text* text) { _text = text; }

void LocalizeStringEvent::SetTerm(const EngineLocalizedString& string) {
    _string = string;
    // The assignment notifies listeners from the base class, before the fallback is copied. An
    // empty string shows its fallback, so it has to be shown again here.
    if (_string.IsEmpty()) OnLocalize();
}

void LocalizeStringEvent::OnLocalize() {
    std::string text = _string.IsEmpty() ? _string.Fallback().value_or("") : _string.GetLocalizedString({}, _valueStyle, _valueStyles);
    // TextUpdated follows even if there is no Text. It comes after SetText, so a listener can
    // replace what is shown.
    if (Engine::Text* textElement = GetText()) textElement->SetText(text);
    TextUpdated.Dispatch(text);
}

void LocalizeStringEvent::OnEnable() {
    ListenWhileEnabled(_string.StringChanged(), {this, &LocalizeStringEvent::OnLocalize});
    // An empty string leaves the Text as it is, because SetTerm has already shown any fallback.
    if (!_string.IsEmpty()) OnLocalize();
}

}  // namespace Orvo::Localization
