#pragma once

#include "game/level/fight/towers/configs/AttachmentConfig.h"

namespace Entities::Level {

// The settings of towers that don't attack, but do something at the end of each cooldown.

// Earns coins for the run.
class CoinAttachmentConfig : public AttachmentConfig {
public:
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    int CoinGain = 10;  // coins after each cooldown; the attribute coinGain replaces it
};

// Heals the hero.
class HealAttachmentConfig : public AttachmentConfig {
public:
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float HealPercentage = 10;  // percent of the hero's maximum health; the attribute healthGain replaces it
};

// Adds to the hero's shield.
class ShieldAttachmentConfig : public AttachmentConfig {
public:
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float ShieldGain = 10;  // shield after each cooldown; the attribute shieldGain replaces it
};

// Refills part of the boost ability's time.
class BoostAbilityRefillAttachmentConfig : public AttachmentConfig {
public:
    void ApplyAttribute(const AttributeDefinition& attribute, AttributeValue value) override;
    float TimeRefill = 5;  // seconds of the boost that are refilled; the attribute burstGain replaces it
};

}  // namespace Entities::Level
