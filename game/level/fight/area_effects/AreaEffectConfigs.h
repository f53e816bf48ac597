#pragma once

#include "game/level/fight/area_effects/AAreaEffect.h"

namespace Entities::Level {

enum class AreaEffectScaling { Radius = 0, Box = 1 };

// The shape of an area and its growth.
class AreaEffectShapeConfig {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectShapeConfig>& type);

    AreaEffectScaling Scaling = AreaEffectScaling::Radius;  // Radius uses areaRadius, Box uses the width and depth below
    bool WidthIsRelative = false;                           // if true, boxWidth is a fraction of the arena's depth; if false, it is in world units
    float BoxWidth = 0;                                     // width of a box; 0 keeps the width of the template
    bool DepthIsRelative = false;                           // if true, boxDepth is a fraction of the arena's depth; if false, it is in world units
    float BoxDepth = 0;                                     // depth of a box; 0 keeps the depth of the template
    Engine::Vector3 GrowthAxes{1, 0, 1};                    // factor of the growth for each axis: 0 for an axis along which the area doesn't grow
    float GrowthPerSecond = 0;
    float MaxGrowth = 0;  // greatest increase of the area's scale; 0 means that the area doesn't grow
};

// An area that may appear when another area ends.
class AreaEffectFollowUp {
public:
    static void Describe(Engine::TypeBuilder<AreaEffectFollowUp>& type);
    bool IsValid() const { return AreaEffect.IsValid(); }
    // Returns the ID of the group of tower attributes that sets the values of the new area.
    std::string_view AttributeScopeID() const { return AreaEffect.Config ? std::string_view(AreaEffect.Config->AttributeScopeID()) : ""; }
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value);
    void ApplyAttributeScopes(const AttributeScopes& scopes, int level);

    float ChanceToApply = 1;  // 0 to 1
    bool MatchSize = true;    // if true, the new area gets the final size of the ended area, multiplied by sizeMultiplier
    float SizeMultiplier = 1;
    AreaEffectWithConfig AreaEffect;
};

// Returns the chance after applying all active bonuses that match one of the modifierFilters.
float ChanceWithBonuses(float chance, std::vector<std::string> modifierFilters);

}  // namespace Entities::Level
