#pragma once

#include "framework/core/definitions/ScriptableID.h"
#include "framework/core/localization/LocalizedString.h"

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
};

// How an offer looks, beyond what it gives.
struct OfferVisualBundle {
    static void Describe(Engine::TypeBuilder<OfferVisualBundle>& type);
    // What the other one says goes before; it wears the decorators of both.
    OfferVisualBundle OverriddenBy(const OfferVisualBundle& other) const;

    Localization::EngineLocalizedString Name;
    Localization::EngineLocalizedString Description;
    Engine::Ref<Engine::Sprite> Icon;
    std::vector<OfferDecoratorConfig> Decorators;
};

}  // namespace Orvo::UniversalOffers
