#pragma once

#include "framework/core/definitions/ScriptableID.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Engine {
class Sprite;
}

namespace Orvo::UniversalOffers {

// An extra that some offers wear, such as a ribbon. A display says how it looks there.
class OfferDecoratorDefinition : public DataStructures::ScriptableID {};

struct OfferDecoratorConfig {
    static void Describe(Engine::TypeBuilder<OfferDecoratorConfig>& type);
    Engine::Ref<OfferDecoratorDefinition> Decorator;
    Localization::EngineLocalizedString Text;  // where it has one
    Engine::Ref<VisualPresets::VisualPresetDefinition> Look;  // its colours and pictures, where they differ from offer to offer
    std::shared_ptr<Unlockables::IRequirement> Requirement;     // it is worn while that is so
};

// A word that the texts of an offer leave open: {KEY}.
struct LocalizationParamPreset {
    static void Describe(Engine::TypeBuilder<LocalizationParamPreset>& type);
    std::string Value() const { return LocalizedValue.IsEmpty() ? PlainValue : LocalizedValue.ToString(); }

    std::string Key;
    std::string PlainValue;
    Localization::EngineLocalizedString LocalizedValue;  // goes before the plain one
};

// How an offer looks, beyond what it gives.
struct OfferVisualBundle {
    static void Describe(Engine::TypeBuilder<OfferVisualBundle>& type);
    // What the other one says goes before, but for parameters that both have. It wears the decorators of both, unless the other one wants only its own.
    OfferVisualBundle OverriddenBy(const OfferVisualBundle& other) const;
    std::map<std::string, std::string> ParameterValues() const;
    // With its parameters filled in; empty for none.
    std::string TextOf(const Localization::EngineLocalizedString& text) const;

    Localization::EngineLocalizedString Name;
    Localization::EngineLocalizedString Description;
    Engine::Ref<Engine::Sprite> Icon;
    std::vector<OfferDecoratorConfig> Decorators;
    bool UseParentDecorators = true;
    std::vector<LocalizationParamPreset> Parameters;
};

}  // namespace Orvo::UniversalOffers
