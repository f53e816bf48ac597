#pragma once

#include "game/level/draft/mod_behaviours/AModBehaviour.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"

// Rules that add areas, status effects and overrides for weapons.
namespace Entities::Level {

// Overrides the configs of weapons while the rule is active.
class ApplyAttachmentConfigOverridesBehaviourTemplate : public ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<ApplyAttachmentConfigOverridesBehaviourTemplate>& type);
    std::shared_ptr<IModBehaviourInstance> GenerateInstance(IModBehaviourDefinition& definition,
                                                            std::shared_ptr<ITowerFilter> = nullptr) const override;
    bool IsConflictingWith(const IModBehaviourTemplate&) const override { return false; }

    std::shared_ptr<ITowerFilter> TowerFilter;                   // the towers whose weapons are changed; all if null
    Level::AttachmentConfigOverrides AttachmentConfigOverrides;  // the new values for the configs of these weapons
};

}  // namespace Entities::Level
