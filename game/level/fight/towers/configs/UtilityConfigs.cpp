/*
 * Gives each of four cooldown-driven configs one attribute that replaces its gain. Any other
 * attribute goes on to AttachmentConfig, while a matching one stops here and never reaches the
 * base class.
 */
#include "game/level/fight/towers/configs/UtilityConfigs.h"

#include "engine/types/Type.h"
#include "game/level/fight/attributes/GlobalAttributes.h"

namespace Entities::Level {

void CoinAttachmentConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    if (!ApplyIfSame(GlobalAttributes::CoinGain(), attribute, value, CoinGain)) AttachmentConfig::ApplyAttribute(attribute, value);
}
void HealAttachmentConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    // The value replaces the percentage and isn't added to it: with the default of 10, a
    // healthGain of 15 gives 15, not 25.
    if (!ApplyIfSame(GlobalAttributes::HealthGain(), attribute, value, HealPercentage)) AttachmentConfig::ApplyAttribute(attribute, value);
}
void ShieldAttachmentConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    if (!ApplyIfSame(GlobalAttributes::ShieldGain(), attribute, value, ShieldGain)) AttachmentConfig::ApplyAttribute(attribute, value);
}
void BoostAbilityRefillAttachmentConfig::ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) {
    if (!ApplyIfSame(GlobalAttributes::BurstGain(), attribute, value, TimeRefill)) AttachmentConfig::ApplyAttribute(attribute, value);
}
// Registers the four classes, which declare no Describe of their own.
static const Engine::Described<CoinAttachmentConfig, HealAttachmentConfig, ShieldAttachmentConfig, BoostAbilityRefillAttachmentConfig> described;

}  // namespace Entities::Level
