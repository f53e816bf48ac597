#pragma once

#include "framework/stats/Fwd.h"
#include "game/level/fight/towers/ATowerDefinition.h"

namespace Entities::Level {

// Selects towers.
class ITowerFilter {
public:
    virtual ~ITowerFilter() = default;
    virtual std::vector<ATowerDefinition*> GetTowers() const = 0;
    virtual bool Check(const ATowerDefinition* tower) const = 0;
    // Returns a constraint that limits bonuses to these towers.
    virtual std::shared_ptr<Orvo::Modifiers::AModifierApplyConstraint> GetModifierConstraint() const;
};

// Selects all towers of some categories.
class TowerCategoryFilter : public ITowerFilter {
public:
    static void Describe(Engine::TypeBuilder<TowerCategoryFilter>& type);
    std::vector<ATowerDefinition*> GetTowers() const override;
    bool Check(const ATowerDefinition* tower) const override;
    std::vector<Engine::Ref<TowerCategoryDefinition>> Categories;  // the categories of the towers
};

// Selects the towers in a list.
class TowerDefinitionFilter : public ITowerFilter {
public:
    static void Describe(Engine::TypeBuilder<TowerDefinitionFilter>& type);
    std::vector<ATowerDefinition*> GetTowers() const override;
    bool Check(const ATowerDefinition* tower) const override;
    std::shared_ptr<Orvo::Modifiers::AModifierApplyConstraint> GetModifierConstraint() const override;
    std::vector<Engine::Ref<ATowerDefinition>> Definitions;  // the selected towers
};

}  // namespace Entities::Level
