#pragma once

#include "framework/core/definitions/ScriptableID.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Orvo::UniversalOffers {

// An additional decoration of some offers, such as a ribbon. Each display defines its look.
class OfferDecoratorDefinition : public DataStructures::ScriptableID {};

struct OfferDecoratorConfig {
    static void Describe(Engine::TypeBuilder<OfferDecoratorConfig>& type);
    Engine::Ref<OfferDecoratorDefinition> Decorator;
    Localization::EngineLocalizedString Text;  // optional
    Engine::Ref<VisualPresets::VisualPresetDefinition> Look;  // colours and images, if they differ between offers
    std::shared_ptr<Unlockables::IRequirement> Requirement;     // shown while this is met
};

// A parameter for the texts of an offer: {KEY}.
struct LocalizationParamPreset {
    static void Describe(Engine::TypeBuilder<LocalizationParamPreset>& type);
    std::string Value() const { return LocalizedValue.IsEmpty() ? PlainValue : LocalizedValue.ToString(); }

    std::string Key;
    std::string PlainValue;
    Localization::EngineLocalizedString LocalizedValue;  // preferred to PlainValue
};

// The look of an offer, in addition to its reward.
struct OfferVisualBundle {
    static void Describe(Engine::TypeBuilder<OfferVisualBundle>& type);
    // Returns a copy in which the values of other are preferred. Parameters of this bundle win if both have the same key. The decorators of both are
    // used, unless other.UseParentDecorators is false.
    OfferVisualBundle OverriddenBy(const OfferVisualBundle& other) const;
    std::map<std::string, std::string> ParameterValues() const;
    // Returns the text with its parameters. Returns an empty string if there is no text.
    std::string TextOf(const Localization::EngineLocalizedString& text) const;

    Localization::EngineLocalizedString Name;
    Localization::EngineLocalizedString Description;
    Engine::Ref<Engine::Sprite> Icon;
    std::vector<OfferDecoratorConfig> Decorators;
    bool UseParentDecorators = true;
    std::vector<LocalizationParamPreset> Parameters;
};

}  // namespace Orvo::UniversalOffers
