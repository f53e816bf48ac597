/*
 * Combines the look of an offer with that of a variant, fills placeholders in its texts, and
 * describes how looks and decorators are loaded. A look is built in layers: OverriddenBy leaves
 * both bundles unchanged and returns a new one. TextOf then resolves a text of the result with the
 * parameters the bundle holds.
 */
#include "liveops/offers/OfferVisualBundle.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

OfferVisualBundle OfferVisualBundle::OverriddenBy(const OfferVisualBundle& other) const {
    OfferVisualBundle combined = *this;
    // An empty value means "not set", so another look can replace a name, a description or an icon
    // but can't remove it.
    if (!other.Name.IsEmpty()) combined.Name = other.Name;
    if (!other.Description.IsEmpty()) combined.Description = other.Description;
    if (other.Icon) combined.Icon = other.Icon;
    // The flag is read from the overriding look. If this look has two decorators and the other has
    // one, the result has three, or just the other's one if the flag is off.
    if (!other.UseParentDecorators) combined.Decorators.clear();
    combined.Decorators.insert(combined.Decorators.end(), other.Decorators.begin(), other.Decorators.end());
    combined.Parameters.insert(combined.Parameters.end(), other.Parameters.begin(), other.Parameters.end());
    return combined;
}

std::map<std::string, std::string> OfferVisualBundle::ParameterValues() const {
    std::map<std::string, std::string> values;
    for (const auto& parameter : Parameters) values.emplace(parameter.Key, parameter.Value());  // the first of several with the same key is used
    return values;
}

std::string OfferVisualBundle::TextOf(const Localization::EngineLocalizedString& text) const {
    // An empty text shows its fallback as it is, without filling placeholders, or nothing if it
    // has none. Otherwise a copy receives the parameters, because the text itself must stay
    // unchanged.
    return text.IsEmpty() ? text.Fallback().value_or("") : Localization::EngineLocalizedString(text).WithLocalizedParameters(ParameterValues());
}

void LocalizationParamPreset::Describe(Engine::TypeBuilder<LocalizationParamPreset>& type) {
    type.BothCapitalized<&LocalizationParamPreset::Key>().field.Names("placeholder");
    type.Field("value", &LocalizationParamPreset::PlainValue);
    type.Field<&LocalizationParamPreset::LocalizedValue>();
    // Leads to the same member as "value" above, so data with either name can be read.
    type.Saved("Value", &LocalizationParamPreset::PlainValue);
    type.Saved("LocValue", &LocalizationParamPreset::LocalizedValue);
    type.Saved("Localize", &LocalizationParamPreset::Localizes);
}

void OfferDecoratorConfig::SetContext(const Context& context) {
    Text.SetFallback(context.Text);
    // The original product is preferred, and the price stands in if that has no ID.
    // DiscountedProduct is set in either case, even to a product without an ID.
    PricedProduct = context.OriginalProduct.ID().empty() ? context.Price : context.OriginalProduct;
    DiscountedProduct = context.CurrentProduct;
}

void OfferDecoratorConfig::Context::Describe(Engine::TypeBuilder<Context>& type) {
    type.Saved("text", &Context::Text);
    type.Saved("price", &Context::Price);
    type.Saved("origProduct", &Context::OriginalProduct);
    type.Saved("currentProduct", &Context::CurrentProduct);
}
void OfferDecoratorConfig::Describe(Engine::TypeBuilder<OfferDecoratorConfig>& type) {
    type.Fields<&OfferDecoratorConfig::Decorator, &OfferDecoratorConfig::Text, &OfferDecoratorConfig::Look, &OfferDecoratorConfig::Requirement,
                &OfferDecoratorConfig::PricedProduct, &OfferDecoratorConfig::DiscountedProduct>();
    type.Saved("dec", &OfferDecoratorConfig::Decorator);
    // Goes through a method, because the context has no member of its own here: its contents are
    // spread over Text, PricedProduct and DiscountedProduct.
    type.Read("ctx", &OfferDecoratorConfig::SetContext);
}
void OfferVisualBundle::Describe(Engine::TypeBuilder<OfferVisualBundle>& type) {
    using Self = OfferVisualBundle;
    type.Fields<&Self::Name, &Self::Description, &Self::Icon, &Self::Decorators, &Self::UseParentDecorators, &Self::Parameters>();
    type.Saved("Name", &Self::Name);
    type.Saved("Desc", &Self::Description);
    type.Saved("Params", &Self::Parameters).Replace();
    type.Saved("Decors", &Self::Decorators).Replace();
    type.Saved("UseParentDecors", &Self::UseParentDecorators);
}
static const Engine::Described<OfferDecoratorDefinition> decorator;

}  // namespace Orvo::UniversalOffers
