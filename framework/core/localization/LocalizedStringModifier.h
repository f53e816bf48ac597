#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "framework/core/localization/LocalizeStringEvent.h"

namespace Entities::Utils {

// Puts something before and behind the text of the localised label on the same object.
class LocalizedStringModifier : public Engine::Component {
public:
    using LocalizedText = Orvo::Localization::ConditionalLocalizedString;

    static void Describe(Engine::TypeBuilder<LocalizedStringModifier>& type);

    // Takes up a text that somebody else has put into the label.
    void RefreshText();
    void SetPrefix(LocalizedText prefix);
    void SetSuffix(LocalizedText suffix);
    void ClearModifications();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { _heard.End(); }

private:
    struct Addition {
        static void Describe(Engine::TypeBuilder<Addition>& type);
        std::string Get() const { return isEnabled ? text.Value() : ""; }

        bool isEnabled = false;
        LocalizedText text;
    };
    void OnTextUpdated(const std::string& text);
    void Show();

    Addition _prefix;
    Addition _suffix;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _label;
    std::string _original;
    std::string _shown;
    Engine::Subscriptions _heard;
};

}  // namespace Entities::Utils
