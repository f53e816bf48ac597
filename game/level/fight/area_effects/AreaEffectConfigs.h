#pragma once

#include "game/level/fight/area_effects/AAreaEffect.h"

namespace Entities::Level {

enum class AreaEffectScaling { Radius = 0, Box = 1 };

// How large an area is, and how it grows.
class AreaEffectShapeConfig {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectShapeConfig>& type);

    AreaEffectScaling Scaling = AreaEffectScaling::Radius;
    bool WidthIsRelative = false;  // a part of the arena
    float BoxWidth = 0;            // as the template's, where it is 0
    bool DepthIsRelative = false;
    float BoxDepth = 0;
    Engine::Vector3 GrowthAxes{1, 0, 1};
    float GrowthPerSecond = 0;
    float MaxGrowth = 0;
};

// An area that may come when another ends.
class AreaEffectFollowUp {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectFollowUp>& type);
    bool IsValid() const { return AreaEffect.IsValid(); }
    // That of the area which it brings.
    std::string_view AttributeScopeID() const { return AreaEffect.Config ? std::string_view(AreaEffect.Config->AttributeScopeID()) : ""; }
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value);
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level);

    float ChanceToApply = 1;
    bool MatchSize = true;  // as large as the one before had become...
    float SizeMultiplier = 1;  // ... times this
    AreaEffectWithConfig AreaEffect;
};

// How likely an area is to come, with the bonuses that find these filters at this moment.
float ChanceWithBonuses(float chance, std::vector<std::string> modifierFilters);

}  // namespace Entities::Level
