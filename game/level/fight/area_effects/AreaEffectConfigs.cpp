/*
 * Sets the values of area settings from the fields in the data and from the attributes of a tower,
 * and calculates chances with the active bonuses. An attribute runs down a tree, from an area to
 * its effects and to the areas that follow it. Settings with a scope ID ignore what comes through
 * ApplyAttribute and take their values through ApplyAttributeScopes, so both calls are needed to
 * reach areas of both sorts. The Describe methods define which fields the data can set and within
 * which limits.
 */
#include "game/level/fight/area_effects/AreaEffectConfigs.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/modifiers/ModifierExtensions.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/attributes/GlobalAttributes.h"

namespace Entities::Level {

using A = GlobalAttributes;

// The default shape uses the radius and doesn't grow. It also gives the box attributes a place
// where they can be stored.
AAreaEffectConfig::AAreaEffectConfig() : _shape(std::make_shared<AreaEffectShapeConfig>()) {}

// Doesn't check the scope ID, because ApplyAttribute has done so before, and ApplyAttributeScopes
// calls this with values of the right group. An override must call this version too, or the
// effects and follow-ups miss the attribute.
void AAreaEffectConfig::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    bool isApplied =
        ApplyIfSame(A::AreaEffectDuration(), attribute, value, _duration) || ApplyIfSame(A::AreaEffectRadius(), attribute, value, _areaRadius);
    if (!isApplied && _shape && !ApplyIfSame(A::AreaEffectBoxWidth(), attribute, value, _shape->BoxWidth)) {
        ApplyIfSame(A::AreaEffectBoxDepth(), attribute, value, _shape->BoxDepth);
    }
    // Runs even if the area itself has used the attribute, because effects decide on their own
    // whether it concerns them.
    for (const auto* effects : {&_onEnterEffects, &_intervalEffects}) {
        for (const EffectWithConfig& effect : *effects) {
            if (effect.Config()) effect.Config()->ApplyAttribute(attribute, value);
        }
    }
    // A follow-up without a scope ID inherits what reaches this area, including values from this
    // area's scope. One with an ID ignores the attribute in both calls below.
    for (const auto& followUp : _onEndAreaEffects) {
        if (!followUp) continue;
        followUp->ApplyAttribute(attribute, value);
        if (followUp->AreaEffect.Config) followUp->AreaEffect.Config->ApplyAttribute(attribute, value);
    }
}

void AAreaEffectConfig::ApplyAttributeScopes(const AttributeScopes& scopes, int level) {
    ForEachScopedAttribute(scopes, _attributeScopeID, level,
                           [this](const AttributeDefinition& attribute, AttributeValue value) { ApplyAttributeCore(attribute, value); });
    // Each follow-up looks up its own ID, so the scopes must be passed on whatever the ID of this
    // area is.
    for (const auto& followUp : _onEndAreaEffects) {
        if (!followUp) continue;
        followUp->ApplyAttributeScopes(scopes, level);
        if (followUp->AreaEffect.Config) followUp->AreaEffect.Config->ApplyAttributeScopes(scopes, level);
    }
}

// Sets only the chance. The caller passes the same attribute to the settings of the new area
// separately.
void AreaEffectFollowUp::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    if (AttributeScopeID().empty()) ApplyIfSame(A::AreaEffectChanceToApply(), attribute, value, ChanceToApply);
}

void AreaEffectFollowUp::ApplyAttributeScopes(const AttributeScopes& scopes, int level) {
    ForEachScopedAttribute(scopes, AttributeScopeID(), level, [this](const AttributeDefinition& attribute, AttributeValue value) {
        ApplyIfSame(A::AreaEffectChanceToApply(), attribute, value, ChanceToApply);
    });
}

namespace {

// A short-lived receiver that lets the modifier system change a single number. The filters decide
// which bonuses match.
class ChanceToApply : public WithStats<Engine::Tracked, Stat<IAreaEffectChanceToApplyVariableOwner>>,
                      public Orvo::Modifiers::IModifierReceiverFilter {
public:
    ChanceToApply(float chance, std::vector<std::string> filters) : _filters(std::move(filters)) { AreaEffectChanceToApply() = chance; }
    std::vector<std::string>& ModifierFiltersList() override { return _filters; }

private:
    std::vector<std::string> _filters;
};

}  // namespace

// Puts the chance into a temporary receiver, so that the bonuses change only the result and never
// the shared settings. Without a modifier manager, the chance comes back unchanged.
float ChanceWithBonuses(float chance, std::vector<std::string> modifierFilters) {
    auto* modifiers = Orvo::Core::AGame::Service<Orvo::Modifiers::ModifierManager>();
    if (!modifiers) return chance;
    ChanceToApply receiver(chance, std::move(modifierFilters));
    Orvo::Modifiers::ApplyModifiers(receiver, modifiers->CurrentModifiers());
    return receiver.AreaEffectChanceToApply();
}

void AreaEffectShapeConfig::Describe(Engine::TypeBuilder<AreaEffectShapeConfig>& type) {
    using Self = AreaEffectShapeConfig;
    type.Fields<&Self::Scaling, &Self::WidthIsRelative, &Self::BoxWidth, &Self::DepthIsRelative, &Self::BoxDepth, &Self::GrowthAxes,
                &Self::GrowthPerSecond, &Self::MaxGrowth>();
}
void AreaEffectFollowUp::Describe(Engine::TypeBuilder<AreaEffectFollowUp>& type) {
    type.Fields<&AreaEffectFollowUp::MatchSize, &AreaEffectFollowUp::SizeMultiplier, &AreaEffectFollowUp::AreaEffect>();
    type.Field<&AreaEffectFollowUp::ChanceToApply>().Between(0, 1);
}
void AreaEffectWithConfig::Describe(Engine::TypeBuilder<AreaEffectWithConfig>& type) {
    type.Fields<&AreaEffectWithConfig::Prefab, &AreaEffectWithConfig::Config>();
    // The order of the checks matters: IsConfigValid is called on the prefab with the settings, so
    // both must exist by then.
    type.Check([](const AreaEffectWithConfig& area) {
        if (!area.Config) return "";
        if (!area.Prefab) return "The area has no prefab. Set one, such as templates/areas/fire.";
        if (!area.Prefab->IsConfigValid(*area.Config)) return "The area never appears, because its prefab needs a config of another type.";
        bool reachesNobody = area.Config->AreaRadius() == 0 || area.Config->Duration() == 0;
        return reachesNobody ? "The area affects nobody. Set its areaRadius and duration to more than 0." : "";
    });
}
void CarriedAreaEffect::Describe(Engine::TypeBuilder<CarriedAreaEffect>& type) {
    type.Fields<&CarriedAreaEffect::AreaEffect, &CarriedAreaEffect::TerminateWithCarrier, &CarriedAreaEffect::FollowScale,
                &CarriedAreaEffect::FollowRotation>();
}
void AAreaEffectConfig::Describe(Engine::TypeBuilder<AAreaEffectConfig>& type) {
    using Self = AAreaEffectConfig;
    type.Fields<&Self::_duration, &Self::_applyToSelf>();
    type.Field<&Self::_areaRadius>().Between(0, 20);
    type.Fields<&Self::_shape, &Self::_onEnterEffects, &Self::_intervalEffects, &Self::_onEndAreaEffects, &Self::_attributeScopeID>();
    type.Field<&Self::_effectInterval>().AtLeast(0.1);
}

}  // namespace Entities::Level
