#pragma once

#include "game/level/fight/attributes/IAttributeApplier.h"

namespace Entities::Level {

class AHitModifier;
class ATowerDefinition;
class AttachmentConfig;
using HitModifiers = std::vector<std::shared_ptr<AHitModifier>>;
struct TowerTierData;

// Makes the settings of a tower's weapon or helper, for each of its tiers and levels, out of what designers and levels say.
class TowerArms {
public:
    virtual ~TowerArms() = default;

    // With the values that the tier has at the current level. None where there is no such tier.
    AttachmentConfig* TryGetAttachmentConfig(int tier);
    // The same as designers left it, without those values.
    virtual AttachmentConfig* BaseConfig() const = 0;
    // Without a level, at the current one.
    HitModifiers GetRuntimeHitModifiers(std::optional<int> level = {}) const;

protected:
    void ForgetConfigs() { _attachmentConfigs.clear(); }
    virtual std::shared_ptr<AttachmentConfig> CopyConfig() const = 0;

    Level::AttributeScopes _attributeScopes;

private:
    virtual const ATowerDefinition& Tower() const = 0;  // whose they are
    std::shared_ptr<AttachmentConfig> MakeAttachmentConfig(const TowerTierData& tier, int level) const;

    std::map<std::pair<int, int>, std::shared_ptr<AttachmentConfig>> _attachmentConfigs;  // for a tier at a level
};

}  // namespace Entities::Level
