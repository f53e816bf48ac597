#pragma once

#include <deque>

#include "engine/callbacks/FunctionRef.h"
#include "engine/math/Vector.h"
#include "framework/core/game/AServiceManager.h"
#include "game/level/fight/pooling/IPooledObject.h"

namespace Entities::Level {

class PooledInstance;
class SpawnPool;

// All copies of one template, both in use and waiting.
class PrefabPool : public Engine::Tracked {
public:
    static void Describe(Engine::TypeBuilder<PrefabPool>& type);
    explicit PrefabPool(Engine::StageObject* prefab = nullptr, int preloadAmount = 1) : Prefab(prefab), PreloadAmount(preloadAmount) {}

    Engine::Ref<Engine::StageObject> Prefab;
    int PreloadAmount = 1;        // number of copies that are created at the start
    bool PreloadTime = false;     // if true, the first copies are created over several frames
    int PreloadFrames = 2;        // number of frames in which the first copies are created, if preloadTime is true
    float PreloadDelay = 0;       // seconds before the first copy is created, if preloadTime is true
    bool LimitInstances = false;  // if true, there are at most limitAmount copies
    int LimitAmount = 100;
    bool LimitFifo = false;         // if true, the oldest copy in use is reused when the limit is reached; if false, no copy is available then
    bool DespawnedCulling = false;  // if true, waiting copies that are not needed are destroyed
    int CullAbove = 50;             // number of copies that always remain, if despawnedCulling is true
    int CullDelay = 60;             // seconds between two checks for copies that are not needed
    int CullMaxPerPass = 5;         // greatest number of copies that one check destroys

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
    // Takes a copy from the pool, or creates one. Returns null if the limit is reached.
    PooledInstance* Spawn(SpawnPool& pool, const Engine::Vector3& position, const Engine::Quaternion& rotation);
    PooledInstance* SpawnNew(SpawnPool& pool);
    void AddInstance(SpawnPool& pool, PooledInstance& instance);
    void Despawn(SpawnPool& pool, PooledInstance& instance, bool notify);
    void RemoveInstance(PooledInstance& instance);

    bool _isPreloaded = false;
    bool _isCulling = false;
    std::vector<PooledInstance*> _spawned;  // oldest first
    std::deque<PooledInstance*> _despawned;
};

// Added to every pooled object. Stores the pool to which it belongs.
class PooledInstance : public Engine::Component {
public:
    bool IsSpawned() const { return _spawn > 0; }
    SpawnPool* Pool() const { return _pool.Get(); }

protected:
    void OnDestroy() override;

private:
    friend class PrefabPool;
    friend class SpawnPool;
    void Notify(void (IPooledObject::*hook)()) const;

    Engine::Ref<SpawnPool> _pool;
    Engine::Ref<PrefabPool> _prefabPool;
    std::vector<IPooledObject*> _listeners;  // components of the same object
    std::uint64_t _spawn = 0;                // increases with each use; 0 while the object waits
};

// Reuses objects instead of creating and destroying them each time.
class SpawnPool : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SpawnPool>& type);
    const std::string& PoolName() const { return _poolName; }

    // Places a copy in the scene and returns it. Returns null if the limit for its template is reached. If parent is null, the copy becomes a child
    // of the pool.
    Engine::StageObject* Spawn(Engine::StageObject& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                               Engine::Transform* parent = nullptr);
    template <std::derived_from<Engine::Component> T>
    T* Spawn(const T& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, Engine::Transform* parent = nullptr) {
        Engine::StageObject* object = Spawn(prefab.GetObject(), position, rotation, parent);
        return object ? object->template GetComponent<T>() : nullptr;
    }
    // Places a copy of the template with this name in the scene. Logs an error and returns null if the pool has no such template.
    Engine::StageObject* Spawn(std::string_view prefabName, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                               Engine::Transform* parent = nullptr);
    // Places a copy in the scene and plays its particles. The copy returns to the pool automatically when its last particle has disappeared.
    Engine::ParticleSystem* SpawnParticles(const Engine::ParticleSystem& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                                           Engine::Transform* parent = nullptr);
    void Despawn(Engine::StageObject* instance);
    void DespawnAfter(Engine::StageObject* instance, float seconds);
    void DespawnAll();
    bool IsSpawned(const Engine::StageObject& instance) const;

    PrefabPool* GetPrefabPool(const Engine::StageObject& prefab) const;
    // Returns the pool of this template, and creates it if it doesn't exist. Also creates copies until the pool has at least count.
    PrefabPool& GetOrCreatePrefabPool(Engine::StageObject& prefab, int count);
    // Adds an object that was placed in a scene to the pool.
    void Add(Engine::StageObject& instance, std::string_view prefabName, bool despawn, bool reparent);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    friend class PrefabPool;
    friend class PoolManager;
    PrefabPool& CreatePrefabPool(std::unique_ptr<PrefabPool> pool);
    PrefabPool* FindPrefabPool(std::string_view prefabName);  // logs an error if there is none
    Engine::Task<> ReturnWhenDone(Engine::Ref<Engine::ParticleSystem> particles);
    Engine::Task<> ReturnAfter(Engine::Ref<Engine::StageObject> instance, float seconds);

    std::string _poolName;
    bool _matchPoolScale = false;
    bool _matchPoolLayer = false;
    bool _dontReparent = false;
    float _maxParticleDespawnTime = 300;  // seconds after which a warning is logged if particles don't end
    std::vector<std::unique_ptr<PrefabPool>> _perPrefabPoolOptions;
    Engine::Ref<Engine::StageObject> _inactiveRoot;  // inactive parent of new copies, so that their hooks aren't called yet
    std::unordered_map<const Engine::StageObject*, std::unique_ptr<PrefabPool>> _prefabPools;
    std::uint64_t _spawns = 0;
};

// Manages all pools by their names.
class PoolManager : public Orvo::Core::AServiceManager<PoolManager> {
public:
    // Creates a pool. Returns null if the name is blank or already in use.
    SpawnPool* CreatePool(const std::string& name);
    SpawnPool* TryGetPool(const std::string& name) const;
    SpawnPool* GetOrCreatePool(const std::string& name);
    SpawnPool* GetClearPool(const std::string& name);  // replaces an existing pool by a new one
    bool DestroyPool(const std::string& name);
    void DestroyAllPools();
    // Frees the name of the pool. Called automatically when a pool is destroyed.
    void RemovePool(const SpawnPool& pool);
    Engine::Signal<SpawnPool&>& PoolCreatedSignal() { return _poolCreated; }

private:
    friend class SpawnPool;
    void AddPool(SpawnPool& pool);

    std::map<std::string, Engine::Ref<SpawnPool>> _pools;
    Engine::Signal<SpawnPool&> _poolCreated;
};

// The number of copies of a template that a feature needs in one pool.
struct PoolingRequirement {
    std::string PoolID;
    Engine::Ref<Engine::StageObject> Prefab;
    int Count = 0;
};

struct PoolingRequirements {
    std::vector<PoolingRequirement> Requirements;

    PoolingRequirement* TryGetRequirement(std::string_view poolID, const Engine::StageObject* prefab);
    PoolingRequirement& GetOrAddRequirement(const std::string& poolID, Engine::StageObject* prefab);
    // Creates a new pool for each requirement. A pool with the same ID is replaced, so if several requirements have the same PoolID, only the last
    // one counts.
    void InitializePools() const;

    // Change the counts in target: countOf combines the count of each requirement with its count in other. Requirements that only other contains are
    // ignored. If target or other is null, return the one that isn't null.
    using Resolve = Engine::FunctionRef<int(int, int)>;
    static PoolingRequirements* Merge(PoolingRequirements* target, PoolingRequirements* other, Resolve countOf);
    static PoolingRequirements* MergeAdditive(PoolingRequirements* target, PoolingRequirements* other);
    static PoolingRequirements* MergeExcessive(PoolingRequirements* target, PoolingRequirements* other);  // uses the greater of the two counts
};

// Adds an object of the scene to a pool.
class PreRuntimePoolItem : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<PreRuntimePoolItem>& type);

protected:
    void OnCreate() override;

private:
    void AddToPool(PoolManager& manager);

    std::string _poolName;
    std::string _prefabName;
    bool _despawnOnStart = true;
    bool _doNotReparent = false;
};

}  // namespace Entities::Level
