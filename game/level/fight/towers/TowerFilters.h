#pragma once

#include "game/level/fight/towers/ATowerDefinition.h"

namespace Orvo::Modifiers {
class AModifierApplyConstraint;
}

namespace Entities::Level {

// Says which towers something concerns.
class ITowerFilter {
public:
    virtual ~ITowerFilter() = default;
    virtual std::vector<ATowerDefinition*> GetTowers() const = 0;
    virtual bool Check(const ATowerDefinition* tower) const = 0;
    // Lets bonuses reach exactly those.
    virtual std::shared_ptr<Orvo::Modifiers::AModifierApplyConstraint> GetModifierConstraint() const;
};

class TowerCategoryFilter : public ITowerFilter {
public:
    static void Describe(Engine::TypeBuilder<TowerCategoryFilter>& type);
    std::vector<ATowerDefinition*> GetTowers() const override;
    bool Check(const ATowerDefinition* tower) const override;
    std::vector<Engine::Ref<TowerCategoryDefinition>> Categories;
};

class TowerDefinitionFilter : public ITowerFilter {
public:
    static void Describe(Engine::TypeBuilder<TowerDefinitionFilter>& type);
    std::vector<ATowerDefinition*> GetTowers() const override;
    bool Check(const ATowerDefinition* tower) const override;
    std::shared_ptr<Orvo::Modifiers::AModifierApplyConstraint> GetModifierConstraint() const override;
    std::vector<Engine::Ref<ATowerDefinition>> Definitions;
};

}  // namespace Entities::Level
