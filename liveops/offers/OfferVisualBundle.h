#pragma once

#include "framework/core/definitions/ScriptableID.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "services/purchasing/ProductID.h"

namespace Orvo::UniversalOffers {

// An additional decoration of some offers, such as a ribbon. Each display defines how the decoration looks.
class OfferDecoratorDefinition : public DataStructures::ScriptableID {};

struct OfferDecoratorConfig {
    static void Describe(Engine::TypeBuilder<OfferDecoratorConfig>& type);
    Engine::Ref<OfferDecoratorDefinition> Decorator;
    Localization::EngineLocalizedString Text;                 // the text on the decoration; optional
    Engine::Ref<VisualPresets::VisualPresetDefinition> Look;  // colours and images, if they differ between offers
    std::shared_ptr<Unlockables::IRequirement> Requirement;   // the decoration is shown while this is met
    Purchasing::ProductID PricedProduct;                      // the decoration shows the price of this product in the store
    // If set, the decoration shows by how many percent this product is cheaper than PricedProduct. It is hidden if the product isn't cheaper.
    Purchasing::ProductID DiscountedProduct;

private:
    // The settings of a decoration in remote data, with a text that isn't translated.
    struct Context {
        static void Describe(Engine::TypeBuilder<Context>& type);
        std::string Text;
        Purchasing::ProductID Price, OriginalProduct, CurrentProduct;
    };
    void SetContext(const Context& context);
};

// A parameter for the texts of an offer: {KEY}.
struct LocalizationParamPreset {
    static void Describe(Engine::TypeBuilder<LocalizationParamPreset>& type);
    std::string Value() const { return LocalizedValue.IsEmpty() || !Localizes ? PlainValue : LocalizedValue.ToString(); }

    std::string Key;
    std::string PlainValue;
    Localization::EngineLocalizedString LocalizedValue;  // used instead of PlainValue if it isn't empty
    bool Localizes = true;                               // if false, LocalizedValue is ignored; only set by remote data
};

// The look of an offer, in addition to its reward.
struct OfferVisualBundle {
    static void Describe(Engine::TypeBuilder<OfferVisualBundle>& type);
    // Returns a copy of this bundle in which the name, description and icon of other are used if they are set. If both bundles have a parameter with
    // the same key, the parameter of this bundle is used. The decorators of both are used, unless other.UseParentDecorators is false.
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
