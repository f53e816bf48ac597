#pragma once

#include "game/level/fight/hit_modifiers/Attack.h"

namespace Entities::Level {

// Chooses the units that a hit modifier affects.
class ATargetModifier {
public:
    virtual ~ATargetModifier() = default;
    virtual void GetTargets(const IDamageable& target, const AttackInfo& attack, std::vector<IDamageable*>& targets) const = 0;
    virtual bool operator==(const ATargetModifier& other) const = 0;
};

// Chooses the target and all units within a radius around it.
class RangeTargetModifier : public ATargetModifier {
public:
    static void Describe(Engine::TypeBuilder<RangeTargetModifier>& type);
    void GetTargets(const IDamageable& target, const AttackInfo& attack, std::vector<IDamageable*>& targets) const override;
    bool operator==(const ATargetModifier& other) const override;

private:
    float _radius = 0;
};

}  // namespace Entities::Level
