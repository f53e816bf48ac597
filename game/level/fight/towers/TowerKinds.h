/*
 * Defines the kinds of towers, which differ in the type of their config and in whether they are
 * offensive or defensive. TowerDefinitionOf holds the config and implements the accessors of
 * ATowerDefinition for it, and a macro derives a named class from it for each kind.
 * PlaceholderTowerDefinition stands beside them without a config. TowerDefinitionsTranslator gives
 * access to the unlocking settings and to former IDs.
 */
#pragma once

#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/level/fight/towers/configs/BeamWeaponConfigs.h"
#include "game/level/fight/towers/configs/RangedWeaponConfig.h"
#include "game/level/fight/towers/configs/UtilityConfigs.h"

namespace Entities::Level {

// The base of tower definitions whose weapon has settings of the type TConfig.
template <class TConfig, TowerType Type>
class TowerDefinitionOf : public ATowerDefinition {
public:
    // Takes any builder, because each derived class passes the one for its own type. The former
    // names belong to the same field, so keep them as long as data may still use them.
    static void Describe(auto& type) {
        type.template Base<ATowerDefinition>();
        type.template Field<&TowerDefinitionOf::_config>().FormerName("stageData").FormerName("levelData");
        type.template Saved<&TowerDefinitionOf::_config>();
    }
    // The enum needs its namespace here, because the method of the same name hides it inside the
    // class.
    Level::TowerType TowerType() const override { return Type; }
    // Returns the same object as Config(), but as the common base, for code that doesn't know the
    // kind. Both are null if the data sets no config, and the definition keeps ownership.
    AttachmentConfig* BaseConfig() const override { return _config.get(); }
    TConfig* Config() const { return _config.get(); }

protected:
    // Copies the config as a TConfig, so that the fields of the concrete type aren't cut off.
    // Changes to the copy's own fields don't reach the config that all towers of this definition
    // share.
    std::shared_ptr<AttachmentConfig> CopyConfig() const override { return _config ? std::make_shared<TConfig>(*_config) : nullptr; }

private:
    std::shared_ptr<TConfig> _config;  // settings of the weapon that are the same for all tiers
};

// Only declares Describe; TowerKinds.cpp defines it, so a new kind needs an entry in both lists.
// The macro is undefined after use, because TowerKinds.cpp defines another one with the same name
// and fewer parameters.
#define TOWER_KIND(name, config, towerType)                                                                                                          \
    class name : public TowerDefinitionOf<config, TowerType::towerType> {                                                                            \
    public:                                                                                                                                          \
        static void Describe(Engine::TypeBuilder<name>& type);                                                                                       \
    };
// The last argument has consequences for the data: FindMistakesInWeapon demands targets and a
// damage type from offensive towers, but not from defensive ones.
TOWER_KIND(RangedWeaponTowerDefinition, RangedWeaponConfig, Offensive)
TOWER_KIND(DirectionalLaserWeaponTowerDefinition, DirectionalLaserWeaponConfig, Offensive)
TOWER_KIND(TrackingLaserWeaponTowerDefinition, TrackingLaserWeaponConfig, Offensive)
TOWER_KIND(SprayWeaponTowerDefinition, SprayWeaponConfig, Offensive)
TOWER_KIND(CoinTowerDefinition, CoinAttachmentConfig, Defensive)
TOWER_KIND(HealTowerDefinition, HealAttachmentConfig, Defensive)
TOWER_KIND(ShieldTowerDefinition, ShieldAttachmentConfig, Defensive)
TOWER_KIND(BoostAbilityRefillAttachmentDefinition, BoostAbilityRefillAttachmentConfig, Defensive)
#undef TOWER_KIND

// Shown in place of a tower that is announced, but doesn't exist yet.
class PlaceholderTowerDefinition : public ATowerDefinition {
public:
    // A type must be returned, but the demands on offensive towers don't apply, since
    // FindMistakesInTower skips placeholders.
    Level::TowerType TowerType() const override { return Level::TowerType::Offensive; }
    bool IsUnlocked() const override { return false; }
    AttachmentConfig* BaseConfig() const override { return nullptr; }

protected:
    std::shared_ptr<AttachmentConfig> CopyConfig() const override { return nullptr; }
};

class TowerDefinitionsTranslator : public Orvo::Saving::DefinitionsTranslator<ATowerDefinition, TowerDefinitionsTranslator, CoinTowerDefinition> {
public:
    static void Describe(Engine::TypeBuilder<TowerDefinitionsTranslator>& type);
    const TowerUnlockingConfig& UnlockingConfig() const { return _unlockingConfig; }
    // Returns former IDs of the tower, which old saves may still contain.
    std::vector<std::string> FormerIDs(const ATowerDefinition& tower) const;

private:
    TowerUnlockingConfig _unlockingConfig;  // the level of the profile that unlocks each tower
};

}  // namespace Entities::Level
