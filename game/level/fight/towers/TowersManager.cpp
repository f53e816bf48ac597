/*
 * Puts towers on the grid and swaps the tower object when its instance changes tier. TowerFactory
 * builds a controller from the prefab of an instance, and TowersManager places it in a cell and
 * subscribes to the instance. The instance outlives the swap: OnTierChanged builds another
 * controller for the same instance in the same cell, so one subscription covers all its tiers.
 * Initialize must come before any placement, because the grid and the factory are fetched from the
 * scene.
 */
#include "game/level/fight/towers/TowersManager.h"

#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/run/Battlefield.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/units/PlayerController.h"

namespace Entities::Level {

// The caller has to place the returned tower or destroy it. Outside a battlefield, the tower is
// initialized with a null player.
TowerController* TowerFactory::CreateTowerController(const std::shared_ptr<TowerInstance>& instance) {
    TowerController* prefab = instance->GetPrefab();
    if (!prefab) {
        std::string name = instance->Definition() ? instance->Definition()->Name() : "";
        Debug::LogError("Tower prefab from '" + name + "' is null", this);
        return nullptr;
    }
    TowerController& tower = Engine::Instantiate(*prefab, &GetObject());
    tower.GetTransform().SetLocalPosition({0, 0, 0});
    Battlefield* field = CurrentLevel::Battlefield();
    tower.Initialize(instance, field ? field->Player() : nullptr);
    return &tower;
}

void TowerFactory::DestroyTowerController(TowerController* tower) {
    // Destroys the whole object that carries the controller, not just this component.
    if (tower) Engine::Destroy(&tower->GetObject());
}

void TowersManager::Initialize(LevelScene& scene) { _scene = &scene; }

void TowersManager::Terminate() {
    _tierChanges.End();
    // The list must be cleared together with the subscriptions, or ListenTo would take these
    // instances for observed and not subscribe to them again.
    _observedTowers.clear();
}

TowerController* TowersManager::TrySpawnTower(ATowerDefinition& definition, CellController* cell) {
    if (!cell && _scene) cell = _scene->Get<GridController>()->TryGetFreeCell();
    if (!cell) {
        Debug::LogError("No free cell available", this);
        return nullptr;
    }
    std::shared_ptr<TowerInstance> instance = definition.CreateInstance();
    // Must be set before the controller is created, because the factory asks the instance for its
    // prefab.
    instance->SetPrefabVisualID(cell->TowerVisualID());
    return TryInstantiateTowerController(instance, *cell, TowerPlacementSource::Default);
}

TowerController* TowersManager::TryInstantiateTowerController(const std::shared_ptr<TowerInstance>& instance, CellController& cell,
                                                              TowerPlacementSource source) {
    // Remembered before the placement, because ListenTo subscribes only afterwards and would miss
    // a change made in between.
    int tier = instance->Tier();
    TowerController* tower = _scene->Get<TowerFactory>()->CreateTowerController(instance);
    if (!tower || !TryPlace(*tower, cell, source)) return nullptr;
    ListenTo(instance);
    if (source == TowerPlacementSource::Default) {
        // The new tower grows from this scale in this number of seconds; game time is stopped during the skill choice, so it only grows afterwards.
        constexpr float Smallest = 0.01f, Time = 0.35f;
        tower->ChangeScale(Smallest);
        tower->ChangeScale(1, Time);
        cell.PlayArrivalAnimation();
    }
    if (instance->Tier() != tier) OnTierChanged(instance);  // a listener of the placement may have changed the tier
    // Reads the cell again instead of returning tower, because OnTierChanged may have destroyed
    // that one and put another in its place.
    return cell.OccupiedTower();
}

// Takes over the tower on failure: it is destroyed here, so the caller must not touch it after
// false.
bool TowersManager::TryPlace(TowerController& tower, CellController& cell, TowerPlacementSource source) {
    if (!_scene->Get<GridController>()->TryPlaceTower(tower, cell, source)) {
        Debug::LogError("Could not place tower '" + tower.Definition()->UniqueID() + "'", this);
        TowerFactory::DestroyTowerController(&tower);
        return false;
    }
    // A tower placed outside the battle state stays inactive here.
    if (_scene->Get<LevelStateController>()->CurrentStateType() == LevelStateType::Battle) tower.EnableBehaviour();
    return true;
}

// Replaces the tower on the field whenever its tier changes.
void TowersManager::ListenTo(const std::shared_ptr<TowerInstance>& instance) {
    // A second subscription for the same instance would replace its tower twice per change.
    if (std::ranges::find(_observedTowers, instance) != _observedTowers.end()) return;
    _observedTowers.push_back(instance);
    // The listener doesn't keep the instance alive; _observedTowers does, until Terminate clears
    // it.
    std::weak_ptr<TowerInstance> weakInstance = instance;
    Engine::Action<> listener(this, [this, weakInstance] {
        if (auto tower = weakInstance.lock()) OnTierChanged(tower);
    });
    _tierChanges.Listen(instance->SignalTierChanged(), std::move(listener));
}

// Creates the tower for the new tier. Keeps the old one if there is no template for the new tier.
void TowersManager::OnTierChanged(const std::shared_ptr<TowerInstance>& instance) {
    for (const auto& cell : _scene->Get<GridController>()->CellControllers()) {
        TowerController* tower = cell->OccupiedTower();
        if (!tower || tower->Instance() != instance) continue;
        // Created before the old tower is removed, so that a failure leaves the field unchanged.
        TowerController* newTower = _scene->Get<TowerFactory>()->CreateTowerController(instance);
        if (!newTower) return;
        tower->DisableBehaviour();
        // Emptied before the old tower is destroyed, so that the cell doesn't keep a pointer to
        // it.
        cell->SetOccupiedTower(nullptr);
        TowerFactory::DestroyTowerController(tower);
        // On failure newTower is already destroyed, so the animations must be skipped.
        if (!TryPlace(*newTower, *cell, TowerPlacementSource::Upgrade)) return;
        newTower->PlayMergeAppearAnimation();
        cell->PlayMergeAnimation(instance->Tier());
        return;
    }
}

static const Engine::Described<TowerFactory, TowersManager> described;

}  // namespace Entities::Level
