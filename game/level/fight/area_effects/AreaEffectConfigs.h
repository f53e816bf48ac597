#pragma once

#include "game/level/fight/area_effects/AAreaEffect.h"

namespace Entities::Level {

enum class AreaEffectScaling { Radius = 0, Box = 1 };

// The shape of an area and its growth.
class AreaEffectShapeConfig {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectShapeConfig>& type);

    AreaEffectScaling Scaling = AreaEffectScaling::Radius;  // Radius uses areaRadius, Box uses the width and depth below
    bool WidthIsRelative = false;                           // boxWidth is a fraction of the arena's depth
    float BoxWidth = 0;                                     // 0 keeps the width of the template
    bool DepthIsRelative = false;                           // boxDepth is a fraction of the arena's depth
    float BoxDepth = 0;                                     // 0 keeps the depth of the template
    Engine::Vector3 GrowthAxes{1, 0, 1};                    // directions in which it grows
    float GrowthPerSecond = 0;
    float MaxGrowth = 0;  // greatest growth; 0 never grows
};

// An area that may appear when another ends.
class AreaEffectFollowUp {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectFollowUp>& type);
    bool IsValid() const { return AreaEffect.IsValid(); }
    // Returns the group of attributes of the new area.
    std::string_view AttributeScopeID() const { return AreaEffect.Config ? std::string_view(AreaEffect.Config->AttributeScopeID()) : ""; }
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value);
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level);

    float ChanceToApply = 1;  // 0 to 1
    bool MatchSize = true;    // takes the final size of the area before it, multiplied by sizeMultiplier
    float SizeMultiplier = 1;
    AreaEffectWithConfig AreaEffect;
};

// Returns the chance including all current bonuses for these filters.
float ChanceWithBonuses(float chance, std::vector<std::string> modifierFilters);

}  // namespace Entities::Level
