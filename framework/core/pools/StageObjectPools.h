#pragma once

#include "framework/core/game/IService.h"
#include "framework/core/pools/PooledObjects.h"

namespace Orvo::Utils {

// The pools that several features share, each under the ID of its objects. Whoever keeps a pool may go on recycling into
// it after it was destroyed here.
class StageObjectPools : public Engine::Tracked, public Core::IService {
public:
    using Pool = std::shared_ptr<PooledObjects>;

    // None, and nothing changes, when the ID has a pool already.
    Pool CreatePool(std::string objectId, const Engine::StageObject* prefab, int capacity = 10, bool instantiate = true,
                    Engine::StageObject* initialParent = nullptr);
    bool CreatePool(std::string objectId, Pool pool);

    Pool GetPool(std::string_view objectId) const;
    int GetPoolIndex(std::string_view objectId) const;  // -1 for none

    // The idle objects go with their pool.
    void DestroyPool(std::string_view objectId);
    void DestroyAllPools();

private:
    std::vector<Pool> _pools;
};

}  // namespace Orvo::Utils
