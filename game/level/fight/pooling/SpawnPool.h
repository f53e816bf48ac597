#pragma once

#include <deque>

#include "engine/callbacks/FunctionRef.h"
#include "engine/math/Vector.h"
#include "framework/core/game/AServiceManager.h"
#include "game/level/fight/pooling/IPooledObject.h"

namespace Engine {
class ParticleSystem;
}

namespace Entities::Level {

class PooledInstance;
class SpawnPool;

// The copies of one template: those that are in use, and those that wait to be used again.
class PrefabPool : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<PrefabPool>& type);
    explicit PrefabPool(Engine::StageObject* prefab = nullptr, int preloadAmount = 1) : Prefab(prefab), PreloadAmount(preloadAmount) {}

    Engine::Ref<Engine::StageObject> Prefab;
    int PreloadAmount = 1;
    bool PreloadTime = false;  // over several frames
    int PreloadFrames = 2;
    float PreloadDelay = 0;
    bool LimitInstances = false;
    int LimitAmount = 100;
    bool LimitFifo = false;         // at the limit the oldest one in use serves again
    bool DespawnedCulling = false;  // destroys what waits in vain
    int CullAbove = 50;
    int CullDelay = 60;
    int CullMaxPerPass = 5;

    int SpawnedCount() const { return static_cast<int>(_spawned.size()); }
    int DespawnedCount() const { return static_cast<int>(_despawned.size()); }
    int TotalCount() const { return SpawnedCount() + DespawnedCount(); }

private:
    friend class SpawnPool;
    friend class PooledInstance;

    void Preload(SpawnPool& pool);
    static Engine::Task<> PreloadOverTime(Engine::Ref<PrefabPool> self, Engine::Ref<SpawnPool> pool);
    static Engine::Task<> CullDespawned(Engine::Ref<PrefabPool> self, Engine::Ref<SpawnPool> pool);
    void EnsureCount(SpawnPool& pool, int count);
    // None at the limit.
    PooledInstance* Spawn(SpawnPool& pool, const Engine::Vector3& position, const Engine::Quaternion& rotation);
    PooledInstance* SpawnNew(SpawnPool& pool);
    void Adopt(SpawnPool& pool, PooledInstance& instance);
    void Despawn(SpawnPool& pool, PooledInstance& instance, bool tell);
    void Forget(PooledInstance& instance);

    bool _isPreloaded = false;
    bool _isCulling = false;
    std::vector<PooledInstance*> _spawned;  // oldest first
    std::deque<PooledInstance*> _despawned;
};

// On every pooled object: where it belongs.
class PooledInstance : public Engine::Component {
public:
    bool IsSpawned() const { return _spawn > 0; }
    SpawnPool* Pool() const { return _pool.Get(); }

protected:
    void OnDestroy() override;

private:
    friend class PrefabPool;
    friend class SpawnPool;
    void Tell(void (IPooledObject::*hook)()) const;

    Engine::Ref<SpawnPool> _pool;
    Engine::Ref<PrefabPool> _home;
    std::vector<IPooledObject*> _listeners;  // on the same object
    std::uint64_t _spawn = 0;                // which spawn of its pool this was; 0 while it waits
};

// Objects that come and go are taken from here and returned, in place of being made and destroyed.
class SpawnPool : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SpawnPool>& type);
    const std::string& PoolName() const { return _poolName; }

    // Without a parent it stands under the pool. None when the limit of its template is reached.
    Engine::StageObject* Spawn(Engine::StageObject& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                               Engine::Transform* parent = nullptr);
    template <class T>
    T* Spawn(const T& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, Engine::Transform* parent = nullptr) {
        Engine::StageObject* object = Spawn(prefab.GetObject(), position, rotation, parent);
        return object ? object->template GetComponent<T>() : nullptr;
    }
    // Comes back by itself when its last particle has gone.
    Engine::ParticleSystem* SpawnParticles(const Engine::ParticleSystem& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                                           Engine::Transform* parent = nullptr);
    void Despawn(Engine::StageObject* instance);
    void DespawnAfter(Engine::StageObject* instance, float seconds);
    void DespawnAll();
    bool IsSpawned(const Engine::StageObject& instance) const;

    PrefabPool* GetPrefabPool(const Engine::StageObject& prefab) const;
    // Sees to it that there are at least so many copies.
    PrefabPool& GetOrCreatePrefabPool(Engine::StageObject& prefab, int count);
    // Takes an object in that was placed in a scene.
    void Add(Engine::StageObject& instance, std::string_view prefabName, bool despawn, bool reparent);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    friend class PrefabPool;
    friend class PoolManager;
    PrefabPool& CreatePrefabPool(std::unique_ptr<PrefabPool> pool);
    Engine::Task<> ReturnWhenDone(Engine::Ref<Engine::ParticleSystem> particles);
    Engine::Task<> ReturnAfter(Engine::Ref<Engine::StageObject> instance, float seconds);

    std::string _poolName;
    bool _matchPoolScale = false;
    bool _matchPoolLayer = false;
    bool _dontReparent = false;
    float _maxParticleDespawnTime = 300;
    std::vector<std::unique_ptr<PrefabPool>> _perPrefabPoolOptions;
    Engine::Ref<Engine::StageObject> _inactiveRoot;  // where new copies are made, so that they sleep
    std::unordered_map<const Engine::StageObject*, std::unique_ptr<PrefabPool>> _prefabPools;
    std::uint64_t _spawns = 0;
};

// All pools, by name.
class PoolManager : public Orvo::Core::AServiceManager<PoolManager> {
public:
    // None for a name that is taken or blank.
    SpawnPool* CreatePool(const std::string& name);
    SpawnPool* TryGetPool(const std::string& name) const;
    SpawnPool* GetOrCreatePool(const std::string& name);
    SpawnPool* GetClearPool(const std::string& name);  // a new one in place of the old
    bool DestroyPool(const std::string& name);
    void DestroyAllPools();
    // Its name is free from now on. A pool that is destroyed does so by itself.
    void RemovePool(const SpawnPool& pool);
    Engine::Signal<SpawnPool&>& PoolCreatedSignal() { return _poolCreated; }

private:
    friend class SpawnPool;
    void AddPool(SpawnPool& pool);

    std::map<std::string, Engine::Ref<SpawnPool>> _pools;
    Engine::Signal<SpawnPool&> _poolCreated;
};

// How many copies of a template a feature wants ready, in a pool of its own.
struct PoolingRequirement {
    std::string PoolID;
    Engine::Ref<Engine::StageObject> Prefab;
    int Count = 0;
};

struct PoolingRequirements {
    std::vector<PoolingRequirement> Requirements;

    PoolingRequirement* TryGetRequirement(std::string_view poolID, const Engine::StageObject* prefab);
    PoolingRequirement& GetOrAddRequirement(const std::string& poolID, Engine::StageObject* prefab);
    // Makes all these pools anew.
    void InitializePools() const;

    // Only what the first one requires as well is merged into it. Where one is missing, the other remains.
    using Resolve = Engine::FunctionRef<int(int, int)>;
    static PoolingRequirements* Merge(PoolingRequirements* target, PoolingRequirements* other, Resolve countOf);
    static PoolingRequirements* MergeAdditive(PoolingRequirements* target, PoolingRequirements* other);
    static PoolingRequirements* MergeExcessive(PoolingRequirements* target, PoolingRequirements* other);  // the greater count
};

// Makes an object of the scene one of a pool's.
class PreRuntimePoolItem : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PreRuntimePoolItem>& type);

protected:
    void OnCreate() override;

private:
    void Join(PoolManager& manager);

    std::string _poolName;
    std::string _prefabName;
    bool _despawnOnStart = true;
    bool _doNotReparent = false;
};

}  // namespace Entities::Level
