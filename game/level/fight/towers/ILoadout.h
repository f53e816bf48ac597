#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/IService.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/containers/PersistentSaveTree.h"

namespace Entities::Level {

class ATowerDefinition;

// The saved progress of one tower. Each change is saved at the end of the frame.
class TowerSaveData : public Orvo::Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<TowerSaveData>& type);

    int CurrentLoadoutLevel() const { return _currentLoadoutLevel; }
    void SetCurrentLoadoutLevel(int level) { Set(_currentLoadoutLevel, level); }
    int MaterialCount() const { return _materialCount; }
    void SetMaterialCount(int count) { Set(_materialCount, count); }
    // The highest tier of this tower that the player has ever had in a level.
    int MaxSeenStage() const { return _maxSeenStage; }
    void SetMaxSeenStage(int stage) { Set(_maxSeenStage, stage); }
    // Returns whether the player has got the tower, but hasn't looked at it yet.
    bool IsNew() const { return _isNew; }
    void SetNew(bool isNew) { Set(_isNew, isNew); }

    Orvo::Utils::SafeSignal<> StateChanged;

private:
    template <class T>
    void Set(T& member, T value) {
        member = value;
        SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
        StateChanged.Dispatch();
    }

    int _materialCount = 0;
    int _currentLoadoutLevel = 1;
    int _maxSeenStage = 0;
    bool _isNew = false;
};

// The equipped towers and their levels.
class ILoadout : public Orvo::Core::IService {
public:
    virtual std::vector<ATowerDefinition*> AllUnlockedTowers() const = 0;
    virtual bool IsEquipped(const ATowerDefinition& tower) const = 0;
    // Returns the hero's own weapon, or null.
    virtual ATowerDefinition* HeroTower() const = 0;
    virtual bool UpgradeTower(ATowerDefinition& tower) = 0;
    // Returns the part of the next level's price that is paid in currencies. An upgrade also costs materials of this tower.
    virtual std::vector<Orvo::Currencies::CurrencyAmount> GetNextUpgradePrices(const ATowerDefinition& tower) const = 0;
    virtual bool HasEnoughMaterialForNextUpgrade(const ATowerDefinition& tower) const = 0;
    virtual Engine::Signal<ATowerDefinition&>& TowerUpgradedSignal() = 0;
    Orvo::Utils::SafeSignal<> StateChangedSignal;  // sent after changes of levels, cards, equipped towers and of currencies that upgrades cost
    // Returns the power of the hero's equipment.
    virtual int ItemPower() const { return 0; }
};

}  // namespace Entities::Level
