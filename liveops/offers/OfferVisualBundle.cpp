#include "liveops/offers/OfferVisualBundle.h"

#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"

namespace Orvo::UniversalOffers {

OfferVisualBundle OfferVisualBundle::OverriddenBy(const OfferVisualBundle& other) const {
    OfferVisualBundle both = *this;
    if (!other.Name.IsEmpty()) both.Name = other.Name;
    if (!other.Description.IsEmpty()) both.Description = other.Description;
    if (other.Icon) both.Icon = other.Icon;
    both.Decorators.insert(both.Decorators.end(), other.Decorators.begin(), other.Decorators.end());
    return both;
}

void OfferDecoratorConfig::Describe(Engine::TypeBuilder<OfferDecoratorConfig>& type) {
    type.Field("decorator", &OfferDecoratorConfig::Decorator);
    type.Field("text", &OfferDecoratorConfig::Text);
}
void OfferVisualBundle::Describe(Engine::TypeBuilder<OfferVisualBundle>& type) {
    type.Field("name", &OfferVisualBundle::Name);
    type.Field("description", &OfferVisualBundle::Description);
    type.Field("icon", &OfferVisualBundle::Icon);
    type.Field("decorators", &OfferVisualBundle::Decorators);
}
static const Engine::Described<OfferDecoratorDefinition> decorator;

}  // namespace Orvo::UniversalOffers
