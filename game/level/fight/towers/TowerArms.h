#pragma once

#include "game/level/fight/Fwd.h"
#include "game/level/fight/attributes/IAttributeApplier.h"

namespace Entities::Level {

using HitModifiers = std::vector<std::shared_ptr<AHitModifier>>;

// Creates the settings of a tower's weapon for each tier and level. They combine the designers' settings with the upgrades of the level.
class TowerArms {
public:
    virtual ~TowerArms() = default;

    // Returns the settings of the tier at the current level, or null if there is no such tier.
    AttachmentConfig* TryGetAttachmentConfig(int tier);
    // Returns the settings as written by designers, without the values of tiers and levels.
    virtual AttachmentConfig* BaseConfig() const = 0;
    // Returns the hit modifiers of the tower's weapon at this level. If level is nullopt, uses the player's current level of the tower.
    HitModifiers GetRuntimeHitModifiers(std::optional<int> level = {}) const;

protected:
    void ClearConfigs() { _attachmentConfigs.clear(); }
    virtual std::shared_ptr<AttachmentConfig> CopyConfig() const = 0;

    Level::AttributeScopes _attributeScopes;  // named groups of stats; they apply to the hit modifiers and areas that refer to the group's ID

private:
    virtual const ATowerDefinition& Tower() const = 0;  // the tower of which this object is a base class
    std::shared_ptr<AttachmentConfig> MakeAttachmentConfig(const TowerTierData& tier, int level) const;

    std::map<std::pair<int, int>, std::shared_ptr<AttachmentConfig>> _attachmentConfigs;  // by tier and level
};

}  // namespace Entities::Level
