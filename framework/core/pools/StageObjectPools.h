#pragma once

#include "framework/core/game/IService.h"
#include "framework/core/pools/PooledObjects.h"

namespace Orvo::Utils {

// Pools that features share, by object ID. After DestroyPool, users of the pool can still recycle objects into it.
class StageObjectPools : public Engine::Tracked, public Core::IService {
public:
    using Pool = std::shared_ptr<PooledObjects>;

    // Creates a pool. Returns null if the ID is already in use.
    Pool CreatePool(std::string objectId, const Engine::StageObject* prefab, int capacity = 10, bool instantiate = true,
                    Engine::StageObject* initialParent = nullptr);
    bool CreatePool(std::string objectId, Pool pool);

    Pool GetPool(std::string_view objectId) const;
    int GetPoolIndex(std::string_view objectId) const;  // returns the index of the pool, or -1 if there is no pool with this ID

    // Destroys the pool and its idle objects.
    void DestroyPool(std::string_view objectId);
    void DestroyAllPools();

private:
    std::vector<Pool> _pools;
};

// Registers the global StageObjectPools if there are none yet, and then destroys itself.
class RegisterGlobalStageObjectPools : public Engine::Component {
    void OnStart() override;
};

}  // namespace Orvo::Utils
