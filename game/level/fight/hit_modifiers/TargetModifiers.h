#pragma once

#include "game/level/fight/hit_modifiers/Attack.h"

namespace Entities::Level {

// Whom a hit concerns beside the one that was hit.
class ATargetModifier {
public:
    virtual ~ATargetModifier() = default;
    virtual void GetTargets(const IDamageable& target, const AttackInfo& attack, std::vector<IDamageable*>& targets) const = 0;
    virtual bool operator==(const ATargetModifier& other) const = 0;
};

// All that stand round him, himself among them.
class RangeTargetModifier : public ATargetModifier {
public:
    static void Describe(Engine::TypeBuilder<RangeTargetModifier>& type);
    void GetTargets(const IDamageable& target, const AttackInfo& attack, std::vector<IDamageable*>& targets) const override;
    bool operator==(const ATargetModifier& other) const override;

private:
    float _radius = 0;
};

}  // namespace Entities::Level
