#include "game/level/fight/area_effects/AreaEffectConfigs.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/stats/modifiers/ModifierExtensions.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/attributes/GlobalAttributes.h"

namespace Entities::Level {

using A = GlobalAttributes;

AAreaEffectConfig::AAreaEffectConfig() : _shape(std::make_shared<AreaEffectShapeConfig>()) {}
AAreaEffectConfig::~AAreaEffectConfig() = default;

void AAreaEffectConfig::ApplyAttributeCore(const AttributeDefinition& attribute, AttributeValue value) {
    bool isOwn = TakeFor(A::AreaEffectDuration(), attribute, value, _duration) || TakeFor(A::AreaEffectRadius(), attribute, value, _areaRadius);
    if (!isOwn && _shape && !TakeFor(A::AreaEffectBoxWidth(), attribute, value, _shape->BoxWidth)) {
        TakeFor(A::AreaEffectBoxDepth(), attribute, value, _shape->BoxDepth);
    }
    for (const auto* effects : {&_onEnterEffects, &_intervalEffects}) {
        for (const EffectWithConfig& effect : *effects) {
            if (effect.Config()) effect.Config()->ApplyAttribute(attribute, value);
        }
    }
    for (const auto& followUp : _onEndAreaEffects) {
        if (!followUp) continue;
        followUp->ApplyAttribute(attribute, value);
        if (followUp->AreaEffect.Config) followUp->AreaEffect.Config->ApplyAttribute(attribute, value);
    }
}

void AAreaEffectConfig::ApplyAttributeScopes(const AttributeScopes& scopes, int level) {
    ForEachScopedAttribute(scopes, _attributeScopeID, level,
                           [this](const AttributeDefinition& attribute, AttributeValue value) { ApplyAttributeCore(attribute, value); });
    for (const auto& followUp : _onEndAreaEffects) {
        if (!followUp) continue;
        followUp->ApplyAttributeScopes(scopes, level);
        if (followUp->AreaEffect.Config) followUp->AreaEffect.Config->ApplyAttributeScopes(scopes, level);
    }
}

void AreaEffectFollowUp::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    if (AttributeScopeID().empty()) TakeFor(A::AreaEffectChanceToApply(), attribute, value, ChanceToApply);
}

void AreaEffectFollowUp::ApplyAttributeScopes(const AttributeScopes& scopes, int level) {
    ForEachScopedAttribute(scopes, AttributeScopeID(), level, [this](const AttributeDefinition& attribute, AttributeValue value) {
        TakeFor(A::AreaEffectChanceToApply(), attribute, value, ChanceToApply);
    });
}

namespace {

class ChanceToApply : public WithStats<Engine::Tracked, Stat<IAreaEffectChanceToApplyVariableOwner>>, public Orvo::Modifiers::IModifierReceiverFilter {
public:
    ChanceToApply(float chance, std::vector<std::string> filters) : _filters(std::move(filters)) { AreaEffectChanceToApply() = chance; }
    std::vector<std::string>& ModifierFiltersList() override { return _filters; }

private:
    std::vector<std::string> _filters;
};

}  // namespace

float ChanceWithBonuses(float chance, std::vector<std::string> modifierFilters) {
    auto* modifiers = Orvo::Core::AGame::Service<Orvo::Modifiers::ModifierManager>();
    if (!modifiers) return chance;
    ChanceToApply asked(chance, std::move(modifierFilters));
    Orvo::Modifiers::ApplyModifiers(asked, modifiers->CurrentModifiers());
    return asked.AreaEffectChanceToApply();
}

void AreaEffectShapeConfig::Describe(Engine::TypeBuilder<AreaEffectShapeConfig>& type) {
    type.Field("scaling", &AreaEffectShapeConfig::Scaling);
    type.Field("widthIsRelative", &AreaEffectShapeConfig::WidthIsRelative);
    type.Field("boxWidth", &AreaEffectShapeConfig::BoxWidth);
    type.Field("depthIsRelative", &AreaEffectShapeConfig::DepthIsRelative);
    type.Field("boxDepth", &AreaEffectShapeConfig::BoxDepth);
    type.Field("growthAxes", &AreaEffectShapeConfig::GrowthAxes);
    type.Field("growthPerSecond", &AreaEffectShapeConfig::GrowthPerSecond);
    type.Field("maxGrowth", &AreaEffectShapeConfig::MaxGrowth);
}
void AreaEffectFollowUp::Describe(Engine::TypeBuilder<AreaEffectFollowUp>& type) {
    type.Field("chanceToApply", &AreaEffectFollowUp::ChanceToApply);
    type.Field("matchSize", &AreaEffectFollowUp::MatchSize);
    type.Field("sizeMultiplier", &AreaEffectFollowUp::SizeMultiplier);
    type.Field("areaEffect", &AreaEffectFollowUp::AreaEffect);
}
void AreaEffectWithConfig::Describe(Engine::TypeBuilder<AreaEffectWithConfig>& type) {
    type.Field("prefab", &AreaEffectWithConfig::Prefab);
    type.Field("config", &AreaEffectWithConfig::Config);
}
void CarriedAreaEffect::Describe(Engine::TypeBuilder<CarriedAreaEffect>& type) {
    type.Field("areaEffect", &CarriedAreaEffect::AreaEffect);
    type.Field("terminateWithCarrier", &CarriedAreaEffect::TerminateWithCarrier);
    type.Field("followScale", &CarriedAreaEffect::FollowScale);
    type.Field("followRotation", &CarriedAreaEffect::FollowRotation);
}
void AAreaEffectConfig::Describe(Engine::TypeBuilder<AAreaEffectConfig>& type) {
    type.Field("duration", &AAreaEffectConfig::_duration);
    type.Field("applyToSelf", &AAreaEffectConfig::_applyToSelf);
    type.Field("areaRadius", &AAreaEffectConfig::_areaRadius).AtLeast(0);
    type.Field("shape", &AAreaEffectConfig::_shape);
    type.Field("onEnterEffects", &AAreaEffectConfig::_onEnterEffects);
    type.Field("intervalEffects", &AAreaEffectConfig::_intervalEffects);
    type.Field("effectInterval", &AAreaEffectConfig::_effectInterval);
    type.Field("onEndAreaEffects", &AAreaEffectConfig::_onEndAreaEffects);
    type.Field("attributeScopeID", &AAreaEffectConfig::_attributeScopeID);
}

}  // namespace Entities::Level
