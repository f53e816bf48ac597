#pragma once

#include "engine/callbacks/Signal.h"
#include "framework/core/game/IService.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/containers/PersistentSaveTree.h"

namespace Entities::Level {

class ATowerDefinition;

// What the player has made of one tower outside the levels.
class TowerSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<TowerSaveData>& type);
    int Level = 1;
    int MaxSeenStage = 0;
    int Materials = 0;
};

// The towers that the player takes along, and their levels. Until the loadout is built, a level registers a plain one.
class ILoadout : public Orvo::Core::IService {
public:
    virtual std::vector<ATowerDefinition*> AllUnlockedTowers() const = 0;
    virtual bool IsEquipped(const ATowerDefinition& tower) const = 0;
    // The hero's own weapon, where he has one.
    virtual ATowerDefinition* HeroTower() const = 0;
    virtual bool UpgradeTower(ATowerDefinition& tower) = 0;
    // What its next level costs, beside its own materials.
    virtual std::vector<Orvo::Currencies::CurrencyAmount> GetNextUpgradePrices(const ATowerDefinition&) const { return {}; }
    virtual bool HasEnoughMaterialForNextUpgrade(const ATowerDefinition&) const { return true; }
    virtual Engine::Signal<ATowerDefinition&>& TowerUpgradedSignal() = 0;
};

}  // namespace Entities::Level
