#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"
#include "engine/types/TypeFwd.h"

namespace Entities::Level {

class GridController;
class PreviewSlot;
class TowerController;
class TowerInstance;

// Makes one tower of two that are alike, a tier better. The newer one flies over to the other and leaves its cell free.
class TowerMerger : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<TowerMerger>& type);
    // False when no other is like it.
    bool TryMerge(TowerController& tower);

private:
    using Tower = std::shared_ptr<TowerInstance>;
    Engine::Task<> Merge(Tower newer, Tower other);
    Engine::Task<> Fly(Tower newer, Tower other);
    static void Join(const Tower& newer, const Tower& other);
    static GridController* Cells();
    static TowerController* OnField(const TowerInstance& tower);
    static void ShowMatch(const TowerInstance& tower, bool isShown);

    Engine::Ref<PreviewSlot> _previewSlot;
    float _showDuration = 0.8f;  // how long both are seen side by side
    float _flightDuration = 0.45f;
    bool _isMerging = false;
};

}  // namespace Entities::Level
