#pragma once

#include "engine/objects/StageObject.h"
#include "framework/core/localization/LocalizedString.h"

namespace Orvo::Localization {

// Shows a localized string in a Text component, and updates it when the language or a parameter changes.
//
//     _title->SetTerm(quest.Title());
//     _count->SetParameterValue("AMOUNT", 5);
class LocalizeStringEvent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LocalizeStringEvent>& type);

    // Sets the term, such as "Table/Entry", and clears the parameters.
    void SetTerm(std::string_view term) { SetTerm(EngineLocalizedString(term)); }
    // Sets the localized string that is shown. If its term is empty, its fallback text is shown. If it has no fallback either, the text is cleared.
    void SetTerm(const EngineLocalizedString& string);
    void SetParameterValue(const std::string& name, LocalizedString::Value value) { _string.SetParameterValue(name, std::move(value)); }
    EngineLocalizedString& StringReference() { return _string; }
    const EngineLocalizedString& StringReference() const { return _string; }

    // Updates the shown text.
    void OnLocalize();
    // Dispatched after a new text was shown.
    Engine::Signal<std::string> TextUpdated;

    // Returns the Text that was set, or else the one on the same object.
    Engine::Text* GetText() const;
    void SetText(Engine::Text* text);

protected:
    void OnEnable() override;

private:
    EngineLocalizedString _string;
    RichTextModifiers _valueStyle;                          // formats the values of all parameters
    std::map<std::string, RichTextModifiers> _valueStyles;  // formats the values of single parameters, by their name
    Engine::Ref<Engine::Text> _text;
};

}  // namespace Orvo::Localization
