/*
 * Manages a list of pools that are found by their object ID. Both CreatePool methods refuse an ID
 * that is in use, which keeps the IDs unique as long as nobody changes a pool's ObjectID. Lookups
 * go through GetPoolIndex, a linear search. Pools are shared pointers, so a caller can hold one
 * after it has left the list.
 */
#include "framework/core/pools/StageObjectPools.h"

#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Utils {

using Pool = StageObjectPools::Pool;

Pool StageObjectPools::CreatePool(std::string objectId, const Engine::StageObject* prefab, int capacity, bool instantiate,
                                  Engine::StageObject* initialParent) {
    if (!prefab) throw std::invalid_argument("CreatePool - prefab null");
    // Checked before the pool is made, so a refused call creates no objects.
    if (GetPool(objectId)) return nullptr;
    auto pool = std::make_shared<PooledObjects>();
    pool->Initialize(std::move(objectId), *prefab, capacity, instantiate, initialParent);
    return _pools.emplace_back(std::move(pool));
}

bool StageObjectPools::CreatePool(std::string objectId, Pool pool) {
    if (GetPool(objectId)) return false;
    // The given pool takes over the new ID. If the call is refused, it keeps its old one.
    pool->ObjectID = std::move(objectId);
    _pools.push_back(std::move(pool));
    return true;
}

Pool StageObjectPools::GetPool(std::string_view objectId) const {
    int index = GetPoolIndex(objectId);
    return index < 0 ? nullptr : _pools[static_cast<std::size_t>(index)];
}

// An index is valid only until a pool is removed: after index 0 is erased, the pool at 2 is at 1.
int StageObjectPools::GetPoolIndex(std::string_view objectId) const {
    auto found = std::ranges::find_if(_pools, [&](const auto& pool) { return pool->ObjectID == objectId; });
    return found == _pools.end() ? -1 : static_cast<int>(found - _pools.begin());
}

void StageObjectPools::DestroyPool(std::string_view objectId) {
    int index = GetPoolIndex(objectId);
    if (index < 0) return;
    // Erasing alone wouldn't be enough, since other owners may keep the pool and its idle objects
    // alive.
    _pools[static_cast<std::size_t>(index)]->Destroy();
    _pools.erase(_pools.begin() + index);
}

void StageObjectPools::DestroyAllPools() {
    for (const auto& pool : _pools) pool->Destroy();
    _pools.clear();
}

void RegisterGlobalStageObjectPools::OnStart() {
    static std::unique_ptr<StageObjectPools> global;
    if (!Core::AGame::IsServiceRegistered<StageObjectPools>()) {
        global = std::make_unique<StageObjectPools>();
        Core::AGame::RegisterService(global.get());
    }
    Engine::Destroy(this);
}

static const Engine::Described<RegisterGlobalStageObjectPools> described;

}  // namespace Orvo::Utils
