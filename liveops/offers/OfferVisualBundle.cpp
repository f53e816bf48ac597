#include "liveops/offers/OfferVisualBundle.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

OfferVisualBundle OfferVisualBundle::OverriddenBy(const OfferVisualBundle& other) const {
    OfferVisualBundle both = *this;
    if (!other.Name.IsEmpty()) both.Name = other.Name;
    if (!other.Description.IsEmpty()) both.Description = other.Description;
    if (other.Icon) both.Icon = other.Icon;
    if (!other.UseParentDecorators) both.Decorators.clear();
    both.Decorators.insert(both.Decorators.end(), other.Decorators.begin(), other.Decorators.end());
    both.Parameters.insert(both.Parameters.end(), other.Parameters.begin(), other.Parameters.end());
    return both;
}

std::string OfferVisualBundle::TextOf(const Localization::EngineLocalizedString& text) const {
    std::map<std::string, std::string> values;
    for (const auto& parameter : Parameters) values.emplace(parameter.Key, parameter.Value());  // the first of a name counts
    return text.IsEmpty() ? "" : Localization::EngineLocalizedString(text).WithLocalizedParameters(values);
}

void LocalizationParamPreset::Describe(Engine::TypeBuilder<LocalizationParamPreset>& type) {
    type.Field("key", &LocalizationParamPreset::Key);
    type.Field("value", &LocalizationParamPreset::PlainValue);
    type.Field("localizedValue", &LocalizationParamPreset::LocalizedValue);
}

void OfferDecoratorConfig::Describe(Engine::TypeBuilder<OfferDecoratorConfig>& type) {
    type.Field("decorator", &OfferDecoratorConfig::Decorator);
    type.Field("text", &OfferDecoratorConfig::Text);
    type.Field("look", &OfferDecoratorConfig::Look);
    type.Field("requirement", &OfferDecoratorConfig::Requirement);
}
void OfferVisualBundle::Describe(Engine::TypeBuilder<OfferVisualBundle>& type) {
    type.Field("name", &OfferVisualBundle::Name);
    type.Field("description", &OfferVisualBundle::Description);
    type.Field("icon", &OfferVisualBundle::Icon);
    type.Field("decorators", &OfferVisualBundle::Decorators);
    type.Field("useParentDecorators", &OfferVisualBundle::UseParentDecorators);
    type.Field("parameters", &OfferVisualBundle::Parameters);
}
static const Engine::Described<OfferDecoratorDefinition> decorator;

}  // namespace Orvo::UniversalOffers
