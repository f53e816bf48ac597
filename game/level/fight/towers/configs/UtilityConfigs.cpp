#include "game/level/fight/towers/configs/UtilityConfigs.h"

#include "engine/types/Type.h"
#include "game/level/fight/attributes/GlobalAttributes.h"

namespace Entities::Level {

#define UTILITY_CONFIG(name, attributeOf, member)                                                                                                    \
    void name::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {                                                          \
        if (TakeFor(GlobalAttributes::attributeOf(), attribute, value, member)) return;                                                              \
        AttachmentConfig::ApplyAttribute(attribute, value);                                                                                          \
    }                                                                                                                                                \
    void name::Describe(Engine::TypeBuilder<name>& type) { type.Base<AttachmentConfig>(); }                                                          \
    static const Engine::Described<name> describes##name;

UTILITY_CONFIG(CoinAttachmentConfig, CoinGain, CoinGain)
UTILITY_CONFIG(HealAttachmentConfig, HealthGain, HealPercentage)
UTILITY_CONFIG(ShieldAttachmentConfig, ShieldGain, ShieldGain)
UTILITY_CONFIG(BoostAbilityRefillAttachmentConfig, BurstGain, TimeRefill)
#undef UTILITY_CONFIG

}  // namespace Entities::Level
