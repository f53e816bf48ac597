#pragma once

#include "game/level/fight/towers/configs/AttachmentConfig.h"

namespace Entities::Level {

// What helpers do each time their cooldown has run out.
class CoinAttachmentConfig : public AttachmentConfig {
public:
    static void Describe(Engine::TypeBuilder<CoinAttachmentConfig>& type);
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    int CoinGain = 10;
};

class HealAttachmentConfig : public AttachmentConfig {
public:
    static void Describe(Engine::TypeBuilder<HealAttachmentConfig>& type);
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float HealPercentage = 10;  // of all the hero's health
};

class ShieldAttachmentConfig : public AttachmentConfig {
public:
    static void Describe(Engine::TypeBuilder<ShieldAttachmentConfig>& type);
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float ShieldGain = 10;
};

class BoostAbilityRefillAttachmentConfig : public AttachmentConfig {
public:
    static void Describe(Engine::TypeBuilder<BoostAbilityRefillAttachmentConfig>& type);
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float TimeRefill = 5;  // seconds of the boost
};

}  // namespace Entities::Level
