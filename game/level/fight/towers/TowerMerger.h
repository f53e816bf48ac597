#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"
#include "game/level/fight/Fwd.h"

namespace Entities::Level {

// Merges two equal towers into one of the next tier. The newer one moves to the other one, so that its cell becomes free.
class TowerMerger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerMerger>& type);
    // Merges the tower with an equal one. Returns false if there is no equal tower.
    bool TryMerge(TowerController& tower);

private:
    using Tower = std::shared_ptr<TowerInstance>;
    Engine::Task<> Merge(Tower newer, Tower other);
    Engine::Task<> Fly(Tower newer, Tower other);
    static void FinishMerge(const Tower& newer, const Tower& other);
    static GridController* Cells();
    static TowerController* OnField(const TowerInstance& tower);
    // Returns whether both towers are still on the field and can merge. A card may have changed their tiers.
    static bool CanStillMerge(const TowerInstance& newer, const TowerInstance& other);
    static void ShowMatch(const TowerInstance& tower, bool isShown);

    Engine::Ref<PreviewSlot> _previewSlot;
    float _showDuration = 0.8f;     // seconds before the newer tower moves
    float _flightDuration = 0.45f;  // seconds that the newer tower needs to reach the other one
    bool _isMerging = false;
};

}  // namespace Entities::Level
