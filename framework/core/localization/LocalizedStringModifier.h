#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "framework/core/localization/LocalizeStringEvent.h"

namespace Entities::Utils {

// Adds a prefix and a suffix to the text of the LocalizeStringEvent on the same object.
class LocalizedStringModifier : public Engine::Component {
public:
    using LocalizedText = Orvo::Localization::ConditionalLocalizedString;

    static void Describe(Engine::TypeBuilder<LocalizedStringModifier>& type);

    // Call this after other code has changed the text, so that the prefix and suffix are added to the new one.
    void RefreshText();
    void SetPrefix(LocalizedText prefix);
    void SetSuffix(LocalizedText suffix);
    void ClearModifications();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override { _subscriptions.End(); }

private:
    struct Addition {
        static void Describe(Engine::TypeBuilder<Addition>& type);
        std::string Get() const { return isEnabled ? text.Value() : ""; }

        bool isEnabled = false;
        LocalizedText text;
    };
    void OnTextUpdated(const std::string& text);
    void Show();
    // Tries again in the next frame, because other code may set the text later in this frame.
    Engine::Task<> ShowLater();

    Addition _prefix;
    Addition _suffix;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _label;
    std::string _original;
    std::string _shown;
    Engine::Subscriptions _subscriptions;
};

}  // namespace Entities::Utils
