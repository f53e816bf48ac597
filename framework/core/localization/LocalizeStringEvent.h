#pragma once

#include "engine/objects/StageObject.h"
#include "framework/core/localization/LocalizedString.h"

namespace Engine {
class Text;
}

namespace Orvo::Localization {

// Shows a localised string in a text, and follows the language and the string's variables while it is active.
//
//     _title->SetTerm(quest.Title());
//     _count->SetParameterValue("AMOUNT", 5);
class LocalizeStringEvent : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LocalizeStringEvent>& type);

    // "Table/Entry", without the parameters that were set before.
    void SetTerm(std::string_view term) { SetTerm(EngineLocalizedString(term)); }
    // The text goes empty with an empty string that has no fallback.
    void SetTerm(const EngineLocalizedString& string);
    void SetParameterValue(const std::string& name, LocalizedString::Value value) { _string.SetParameterValue(name, std::move(value)); }
    EngineLocalizedString& StringReference() { return _string; }

    // Shows the text anew.
    void OnLocalize();
    // Called with each new text, after it was shown.
    Engine::Signal<std::string> TextUpdated;

    // That of its own object unless another is set.
    Engine::Text* GetText() const;
    void SetText(Engine::Text* text);

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    EngineLocalizedString _string;
    RichTextModifiers _valueStyle;                           // of the parameters,
    std::map<std::string, RichTextModifiers> _valueStyles;  // and of some by their names
    Engine::Ref<Engine::Text> _text;
};

}  // namespace Orvo::Localization
