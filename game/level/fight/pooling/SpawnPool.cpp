/*
 * Lends out copies of prefabs and takes them back, so that objects are reused instead of created
 * and destroyed each time. A SpawnPool has one PrefabPool per prefab, which keeps spawned and
 * waiting copies in separate lists. Each copy carries a PooledInstance with its pool and the
 * number of its current spawn, which is 0 while it waits. Spawning places a copy, activates it and
 * notifies its listeners; despawning notifies them, deactivates the copy and puts it back. Pools
 * register by name in PoolManager, through which PoolingRequirements and PreRuntimePoolItem reach
 * them.
 */
#include "game/level/fight/pooling/SpawnPool.h"

#include "engine/draw/world/ParticleSystem.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/pace/Clock.h"

namespace Entities::Level {

using Engine::StageObject;

void PrefabPool::Preload(SpawnPool& pool) {
    // Runs once per prefab pool; later calls return here, even if the first one failed.
    if (std::exchange(_isPreloaded, true)) return;
    if (!Prefab) return Debug::LogError(fmt::format("SpawnPool {} (): Prefab cannot be null.", pool.PoolName()), &pool);
    // Copies above the limit couldn't be created anyway, so a limit of 5 lowers a preload amount
    // of 8 to 5.
    if (LimitInstances) PreloadAmount = std::min(PreloadAmount, LimitAmount);
    if (PreloadTime) PreloadOverTime(this, &pool);
    else EnsureCount(pool, PreloadAmount);
}

// Spreads the creation of copies over several frames. Both references are checked after each wait,
// because the pool may end in the meantime.
Engine::Task<> PrefabPool::PreloadOverTime(Engine::Ref<PrefabPool> self, Engine::Ref<SpawnPool> pool) {
    co_await Engine::Seconds(self->PreloadDelay);
    // Uses at most one frame per copy, so 3 copies with a setting of 10 frames take 3 frames.
    int frames = self ? std::clamp(self->PreloadFrames, 1, std::max(self->PreloadAmount, 1)) : 0;
    int firstCount = self ? self->TotalCount() : 0;
    for (int i = 1; i <= frames && self && pool; ++i) {
        // Computes the goal from the start and not from the previous step, so rounding loses no
        // copy: 10 copies in 3 frames give goals of 3, 6 and 10.
        self->EnsureCount(*pool, firstCount + (self->PreloadAmount - firstCount) * i / frames);
        co_await Engine::NextFrame();
    }
}

// Creates waiting copies until there are count in total, spawned ones included. Each is created as
// spawned and put back at once, without notifying its listeners, because nobody has used it.
void PrefabPool::EnsureCount(SpawnPool& pool, int count) {
    while (TotalCount() < count) {
        PooledInstance* instance = SpawnNew(pool);
        // Without a prefab or at the limit no copy can be created, and the loop would not end.
        if (!instance) return;
        Despawn(pool, *instance, false);
    }
}

PooledInstance* PrefabPool::Spawn(SpawnPool& pool, const Engine::Vector3& position, const Engine::Quaternion& rotation) {
    // At the limit with LimitFifo, the copy that was spawned first is taken back to make room.
    // Without LimitFifo, the call returns null when the limit is reached and no copy waits.
    if (LimitInstances && LimitFifo && !_spawned.empty() && SpawnedCount() >= LimitAmount) pool.Despawn(&_spawned.front()->GetObject());
    PooledInstance* instance = nullptr;
    if (_despawned.empty()) {
        instance = SpawnNew(pool);
        if (!instance) return nullptr;
    } else {
        instance = _despawned.front();
        _despawned.pop_front();
        // A new number for each spawn lets ReturnAfter notice that a copy was reused. As numbers
        // only grow, adding at the end keeps _spawned sorted by them, which RemoveInstance needs.
        instance->_spawn = ++pool._spawns;
        _spawned.push_back(instance);
    }
    // Sets the place before SpawnPool::Spawn activates the object and calls OnSpawned.
    instance->GetTransform().SetPosition(position);
    instance->GetTransform().SetRotation(rotation);
    return instance;
}

PooledInstance* PrefabPool::SpawnNew(SpawnPool& pool) {
    if (!Prefab || (LimitInstances && TotalCount() >= LimitAmount)) return nullptr;
    // Creates the copy below the inactive root, so it isn't active before its own flag is cleared
    // on the next line. With that flag cleared, it also stays inactive when it moves to the pool's
    // object.
    StageObject& object = Engine::Instantiate(*Prefab, pool._inactiveRoot.Get());
    object.SetActive(false);
    if (!pool._dontReparent) object.SetParent(&pool.GetObject(), false);
    if (pool._matchPoolScale) object.GetTransform().SetLocalScale({1, 1, 1});
    if (pool._matchPoolLayer)
        object.ForEachInChildren<Engine::Transform>(true, [&](Engine::Transform& part) { part.GetObject().SetLayer(pool.GetObject().Layer()); });
    auto& instance = object.AddComponent<PooledInstance>();
    AddInstance(pool, instance);
    return &instance;
}

// Registers a copy as spawned, whether it was created by the pool or handed over through Add. A
// caller that wants it to wait must despawn it afterwards.
void PrefabPool::AddInstance(SpawnPool& pool, PooledInstance& instance) {
    StageObject& object = instance.GetObject();
    // Numbers the copies by the current total: with two copies present, the next object named Orc
    // becomes Orc003.
    object.SetName(fmt::format("{}{:03}", object.Name(), TotalCount() + 1));
    instance._pool = &pool;
    instance._prefabPool = this;
    // The listeners are collected once here, so a listener added to the object later isn't
    // notified.
    instance._listeners = object.GetComponents<IPooledObject>();
    instance._spawn = ++pool._spawns;
    _spawned.push_back(&instance);
}

void PrefabPool::Despawn(SpawnPool& pool, PooledInstance& instance, bool notify) {
    // Must come before the number is set to 0, because the number decides in which list the copy
    // is searched and where.
    RemoveInstance(instance);
    instance._spawn = 0;
    // Notifies the listeners before this copy is added to the pool, because they may take copies from the pool.
    if (notify) instance.Notify(&IPooledObject::OnDespawned);
    instance.GetObject().SetActive(false);
    _despawned.push_back(&instance);
    // The flag allows one culling coroutine per prefab pool; without it, each return above the
    // threshold would start another.
    if (DespawnedCulling && TotalCount() > CullAbove && !std::exchange(_isCulling, true)) CullDespawned(this, &pool);
}

// Takes a copy out of the list it is in, and does nothing if it is in neither.
void PrefabPool::RemoveInstance(PooledInstance& instance) {
    if (!instance.IsSpawned()) {
        std::erase(_despawned, &instance);
        return;
    }
    // Binary search by spawn number, so that returning a copy stays quick with many spawned ones.
    // It relies on _spawned being sorted.
    auto found = std::ranges::lower_bound(_spawned, instance._spawn, {}, [](const PooledInstance* spawned) { return spawned->_spawn; });
    if (found != _spawned.end() && *found == &instance) _spawned.erase(found);
}

// Destroys waiting copies in passes until the total is no longer above CullAbove. With CullAbove
// 50, 53 copies and 2 per pass, the first pass destroys 2 and the second 1. If all copies are in
// use, it waits for the next pass.
Engine::Task<> PrefabPool::CullDespawned(Engine::Ref<PrefabPool> self, Engine::Ref<SpawnPool> pool) {
    while (self && pool && self->TotalCount() > self->CullAbove) {
        co_await Engine::Seconds(self->CullDelay);
        for (int i = 0; self && i < self->CullMaxPerPass && self->TotalCount() > self->CullAbove && !self->_despawned.empty(); ++i) {
            PooledInstance* oldest = self->_despawned.front();
            self->_despawned.pop_front();
            // The copy has already left the list, so its OnDestroy must not search for it again.
            oldest->_prefabPool = nullptr;
            Engine::Destroy(&oldest->GetObject());
        }
    }
    if (self) self->_isCulling = false;
}

void PooledInstance::Notify(void (IPooledObject::*hook)()) const {
    for (std::size_t i = 0; i < _listeners.size(); ++i) {
        Engine::Guarded("A hook of a pooled object", [&] { (_listeners[i]->*hook)(); });
    }
}

void PooledInstance::OnDestroy() {
    // Keeps the lists free of dangling pointers when a copy is destroyed from outside, for example
    // together with its parent. Code that has already removed the copy clears _prefabPool first.
    if (_prefabPool) _prefabPool->RemoveInstance(*this);
}

void SpawnPool::OnCreate() {
    _inactiveRoot = &StageObject::Create("InactiveRoot", &GetObject());
    _inactiveRoot->SetActive(false);
    // A blank name is replaced by the name of the object without its clone marks, so
    // Effects(Clone)(Clone) becomes Effects.
    if (_poolName.find_first_not_of(' ') == std::string::npos) {
        constexpr std::string_view CloneMark = "(Clone)";
        _poolName = Name();
        while (_poolName.ends_with(CloneMark)) _poolName.resize(_poolName.size() - CloneMark.size());
    }
    // Moves the options out of the field, because each PrefabPool now belongs to _prefabPools.
    for (auto& options : std::exchange(_perPrefabPoolOptions, {})) {
        if (options && options->Prefab) CreatePrefabPool(std::move(options));
        else
            Debug::LogWarning(fmt::format("Initialization Warning: Pool '{}' contains a PrefabPool with no prefab reference. Skipping.", _poolName),
                              this);
    }
    // Registers last, so that listeners to the creation of a pool find its name and its configured
    // prefab pools ready.
    if (auto* manager = Orvo::Core::AGame::Service<PoolManager>()) manager->AddPool(*this);
}

void SpawnPool::OnDestroy() {
    if (auto* manager = Orvo::Core::AGame::Service<PoolManager>()) manager->RemovePool(*this);
    // Destroys the copies explicitly, because some may have been moved to other parents and wouldn't be destroyed with the pool.
    for (auto& [prefab, pool] : std::exchange(_prefabPools, {})) {
        for (PooledInstance* instance : pool->_spawned) {
            // Without this, OnDestroy of the copy could erase it from the list that this loop is
            // walking through.
            instance->_prefabPool = nullptr;
            Engine::Destroy(&instance->GetObject());
        }
        for (PooledInstance* instance : pool->_despawned) instance->_prefabPool = nullptr;
    }
}

// Takes ownership of the pool and preloads it. Throws std::logic_error if the prefab already has
// an entry, even one whose prefab has ended, so GetOrCreatePrefabPool removes such an entry first.
PrefabPool& SpawnPool::CreatePrefabPool(std::unique_ptr<PrefabPool> pool) {
    // Read before the move below, after which pool may be empty; the error message needs it as
    // well.
    const StageObject* prefab = pool->Prefab.Get();
    auto [entry, isNew] = _prefabPools.try_emplace(prefab, std::move(pool));
    if (!isNew) {
        throw std::logic_error(
            fmt::format("Prefab '{}' is already in  SpawnPool '{}'. Prefabs can be in more than 1 SpawnPool but cannot be in the same SpawnPool "
                        "twice.",
                        prefab->Name(), _poolName));
    }
    entry->second->Preload(*this);
    return *entry->second;
}

PrefabPool* SpawnPool::GetPrefabPool(const StageObject& prefab) const {
    auto entry = _prefabPools.find(&prefab);
    // A prefab may be destroyed while its entry remains, and its pool could create no more copies,
    // so it counts as missing.
    return entry == _prefabPools.end() || !entry->second->Prefab ? nullptr : entry->second.get();
}

PrefabPool& SpawnPool::GetOrCreatePrefabPool(StageObject& prefab, int count) {
    if (PrefabPool* existing = GetPrefabPool(prefab)) {
        existing->EnsureCount(*this, count);
        return *existing;
    }
    // Removes an entry left by a destroyed prefab. A new prefab can get the same address, and
    // CreatePrefabPool would reject it as a duplicate.
    _prefabPools.erase(&prefab);
    return CreatePrefabPool(std::make_unique<PrefabPool>(&prefab, count));
}

StageObject* SpawnPool::Spawn(StageObject& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation, Engine::Transform* parent) {
    PrefabPool* prefabPool = GetPrefabPool(prefab);
    // A prefab that is not known yet gets its own pool at the first spawn.
    if (!prefabPool) prefabPool = &GetOrCreatePrefabPool(prefab, 1);
    PooledInstance* instance = prefabPool->Spawn(*this, position, rotation);
    if (!instance) return nullptr;
    StageObject& object = instance->GetObject();
    bool staysThere = _dontReparent && object.Parent() != _inactiveRoot;  // objects below _inactiveRoot would stay inactive
    // A given parent comes first. Otherwise the copy keeps its place if _dontReparent allows it,
    // or goes below the pool's object.
    StageObject* newParent = parent ? &parent->GetObject() : staysThere ? object.Parent() : &GetObject();
    if (object.Parent() != newParent) object.SetParent(newParent);
    object.SetActive(true);
    // Comes last, so that listeners find the copy placed, below its final parent and activated.
    instance->Notify(&IPooledObject::OnSpawned);
    return &object;
}

StageObject* SpawnPool::Spawn(std::string_view prefabName, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                              Engine::Transform* parent) {
    PrefabPool* prefabPool = FindPrefabPool(prefabName);
    return prefabPool ? Spawn(*prefabPool->Prefab, position, rotation, parent) : nullptr;
}

void SpawnPool::Despawn(StageObject* object) {
    if (!object) return;
    auto* instance = object->GetComponent<PooledInstance>();
    // Rejects objects without a PooledInstance, copies of other pools and copies that have been
    // detached from their prefab pool.
    if (!instance || instance->_pool != this || !instance->_prefabPool) {
        return Debug::LogError(fmt::format("SpawnPool {}: {} not found in SpawnPool", _poolName, object->Name()), this);
    }
    // A second return would put the same copy into the waiting list twice, and two later spawns
    // would then share one object.
    if (!instance->IsSpawned()) {
        return Debug::LogError(
            fmt::format("SpawnPool {}: {} has already been despawned. You cannot despawn something more than once!", _poolName, object->Name()),
            this);
    }
    instance->_prefabPool->Despawn(*this, *instance, true);
    // Brings the copy back below the pool, because it would otherwise be destroyed together with
    // the parent it was spawned under.
    if (object->Parent() != &GetObject()) object->SetParent(&GetObject());
}

void SpawnPool::DespawnAfter(StageObject* instance, float seconds) {
    if (seconds <= 0) Despawn(instance);
    else ReturnAfter(instance, seconds);
}

// Returns the copy after the given time, counted down frame by frame: 0.05 seconds at 0.02 per
// frame take 3 frames.
Engine::Task<> SpawnPool::ReturnAfter(Engine::Ref<StageObject> instance, float seconds) {
    auto* pooled = instance->GetComponent<PooledInstance>();
    std::uint64_t spawn = pooled ? pooled->_spawn : 0;
    for (; seconds > 0; seconds -= FrameSeconds()) {
        co_await Engine::NextFrame();
        // Gives up if the object is gone or inactive, or if its number has changed. In that last
        // case it was returned and spawned again, and this call would end the new use too early.
        if (!instance || !instance->IsActiveInHierarchy() || (pooled && pooled->_spawn != spawn)) co_return;
    }
    Despawn(instance.Get());
}

void SpawnPool::DespawnAll() {
    for (const auto& [prefab, pool] : _prefabPools) {
        while (!pool->_spawned.empty()) Despawn(&pool->_spawned.front()->GetObject());
    }
}

bool SpawnPool::IsSpawned(const StageObject& object) const {
    auto* instance = object.GetComponent<PooledInstance>();
    return instance && instance->_pool == this && instance->IsSpawned();
}

// Searches by the name of the prefab, one pool after the other, so spawning by reference is
// quicker. Logs an error if there is no match.
PrefabPool* SpawnPool::FindPrefabPool(std::string_view prefabName) {
    for (const auto& [prefab, pool] : _prefabPools) {
        if (pool->Prefab && pool->Prefab->Name() == prefabName) return pool.get();
    }
    Debug::LogError(fmt::format("SpawnPool {}: PrefabPool {} not found.", _poolName, prefabName), this);
    return nullptr;
}

// Hands an existing object over to the pool of the named prefab, as if it had been spawned there.
// With despawn it waits for its first use at once, without notifying its listeners.
void SpawnPool::Add(StageObject& object, std::string_view prefabName, bool despawn, bool reparent) {
    PrefabPool* pool = FindPrefabPool(prefabName);
    if (!pool) return;
    auto& instance = object.AddComponent<PooledInstance>();
    pool->AddInstance(*this, instance);
    if (reparent) object.SetParent(&GetObject());
    if (despawn) pool->Despawn(*this, instance, false);
}

Engine::ParticleSystem* SpawnPool::SpawnParticles(const Engine::ParticleSystem& prefab, const Engine::Vector3& position,
                                                  const Engine::Quaternion& rotation, Engine::Transform* parent) {
    Engine::ParticleSystem* particles = Spawn(prefab, position, rotation, parent);
    if (particles) ReturnWhenDone(particles);
    return particles;
}

Engine::Task<> SpawnPool::ReturnWhenDone(Engine::Ref<Engine::ParticleSystem> particles) {
    constexpr float Margin = 0.25f;
    // Waits for the start delay and a margin, so that a system that has not emitted yet isn't
    // taken for finished. A delay of 1 second gives a first check after 1.25 seconds.
    co_await Engine::Seconds(particles->StartDelay + Margin);
    float waited = 0;
    while (particles && particles->GetObject().IsActiveInHierarchy() && particles->IsAlive()) {
        float before = std::exchange(waited, waited + FrameSeconds());
        // True only in the frame in which the time passes the limit, so the warning appears once.
        // With a limit of 60, the step from 59.99 to 60.01 logs it and the next one doesn't. The
        // wait itself goes on.
        if (before <= _maxParticleDespawnTime && waited > _maxParticleDespawnTime) {
            Debug::LogWarning(fmt::format("SpawnPool {}: Timed out while listening for all particles to die. Waited for {}sec.", _poolName,
                                          _maxParticleDespawnTime),
                              this);
        }
        co_await Engine::NextFrame();
    }
    // The copy may already have been returned by other code, and Despawn would log an error for
    // that.
    if (particles && IsSpawned(particles->GetObject())) Despawn(&particles->GetObject());
}

void PoolManager::AddPool(SpawnPool& pool) {
    auto& entry = _pools[pool.PoolName()];
    // The first pool keeps the name, and a second one with the same name is not registered. An
    // entry whose pool has ended is empty and can be taken over.
    if (entry && entry != &pool) {
        return Debug::LogError(
            fmt::format("A pool with the name '{}' already exists. This should only happen if a SpawnPool with this name is added to a scene twice.",
                        pool.PoolName()),
            this);
    }
    entry = &pool;
    _poolCreated.Dispatch(pool);
}

void PoolManager::RemovePool(const SpawnPool& pool) {
    auto entry = _pools.find(pool.PoolName());
    // Compares the pool too, because the name may belong to another pool by now, for example after
    // GetClearPool.
    if (entry != _pools.end() && entry->second == &pool) _pools.erase(entry);
}

SpawnPool* PoolManager::TryGetPool(const std::string& name) const {
    auto entry = _pools.find(name);
    return entry == _pools.end() ? nullptr : entry->second.Get();
}

SpawnPool* PoolManager::CreatePool(const std::string& name) {
    if (name.find_first_not_of(' ') == std::string::npos) {
        Debug::LogError("Pool with empty name is not allowed!", this);
        return nullptr;
    }
    // Returns null if the name is taken. Otherwise the new component registers itself in
    // SpawnPool::OnCreate, under the name of its object.
    return TryGetPool(name) ? nullptr : &StageObject::Create(name, &GetObject()).AddComponent<SpawnPool>();
}

SpawnPool* PoolManager::GetOrCreatePool(const std::string& name) {
    SpawnPool* existing = TryGetPool(name);
    return existing ? existing : CreatePool(name);
}

SpawnPool* PoolManager::GetClearPool(const std::string& name) {
    // DestroyPool frees the name at once, although the old object ends later, so the new pool can
    // be created in the same call. Checking first avoids its error for a missing pool.
    if (TryGetPool(name)) DestroyPool(name);
    return CreatePool(name);
}

bool PoolManager::DestroyPool(const std::string& name) {
    SpawnPool* pool = TryGetPool(name);
    if (!pool) {
        Debug::LogError(fmt::format("PoolManager: Unable to destroy '{}'. Not in PoolManager", name), this);
        return false;
    }
    _pools.erase(name);
    Engine::Destroy(&pool->GetObject());
    return true;
}

void PoolManager::DestroyAllPools() {
    // Empties _pools before the loop, so that pools which unregister while they end don't change
    // the map it walks through.
    for (const auto& [name, pool] : std::exchange(_pools, {})) {
        if (pool) Engine::Destroy(&pool->GetObject());
    }
}

PoolingRequirement* PoolingRequirements::TryGetRequirement(std::string_view poolID, const StageObject* prefab) {
    auto isSame = [&](const PoolingRequirement& requirement) { return requirement.PoolID == poolID && requirement.Prefab == prefab; };
    auto found = std::ranges::find_if(Requirements, isSame);
    return found == Requirements.end() ? nullptr : &*found;
}

PoolingRequirement& PoolingRequirements::GetOrAddRequirement(const std::string& poolID, StageObject* prefab) {
    PoolingRequirement* existing = TryGetRequirement(poolID, prefab);
    // A new requirement starts with a count of 0, which the caller is expected to raise.
    return existing ? *existing : Requirements.emplace_back(poolID, prefab, 0);
}

void PoolingRequirements::InitializePools() const {
    auto* manager = Orvo::Core::AGame::Service<PoolManager>();
    for (const PoolingRequirement& requirement : Requirements) {
        SpawnPool* pool = manager && requirement.Prefab ? manager->GetClearPool(requirement.PoolID) : nullptr;
        if (pool) pool->GetOrCreatePrefabPool(*requirement.Prefab, requirement.Count);
    }
}

// Changes target in place and returns it. If one of the two is null, returns the other one itself
// and not a copy.
PoolingRequirements* PoolingRequirements::Merge(PoolingRequirements* target, PoolingRequirements* other, Resolve countOf) {
    if (!target || !other) return target ? target : other;
    for (const PoolingRequirement& requirement : other->Requirements) {
        if (PoolingRequirement* same = target->TryGetRequirement(requirement.PoolID, requirement.Prefab.Get()))
            same->Count = countOf(same->Count, requirement.Count);
    }
    return target;
}

PoolingRequirements* PoolingRequirements::MergeAdditive(PoolingRequirements* target, PoolingRequirements* other) {
    // For the same prefab in the same pool, counts of 5 and 8 become 13 here and 8 in
    // MergeExcessive.
    return Merge(target, other, std::plus());
}

PoolingRequirements* PoolingRequirements::MergeExcessive(PoolingRequirements* target, PoolingRequirements* other) {
    return Merge(target, other, [](int first, int second) { return std::max(first, second); });
}

// Waits for the PoolManager, because this object may be created before that service exists.
void PreRuntimePoolItem::OnCreate() { Orvo::Core::AGame::WhenService<PoolManager>().Then({this, &PreRuntimePoolItem::AddToPool}); }

void PreRuntimePoolItem::AddToPool(PoolManager& manager) {
    // The pool must be registered by the time the manager is available; otherwise the object stays
    // outside any pool and an error is logged.
    SpawnPool* pool = manager.TryGetPool(_poolName);
    if (pool) pool->Add(GetObject(), _prefabName, _despawnOnStart, !_doNotReparent);
    else Debug::LogError(fmt::format("PreRuntimePoolItem Error ('{}'): No pool with the name '{}' exists!", Name(), _poolName), this);
}

void PrefabPool::Describe(Engine::TypeBuilder<PrefabPool>& type) {
    using Self = PrefabPool;
    type.Fields<&Self::Prefab, &Self::PreloadAmount, &Self::PreloadTime, &Self::PreloadFrames, &Self::PreloadDelay, &Self::LimitInstances,
                &Self::LimitAmount, &Self::LimitFifo, &Self::DespawnedCulling, &Self::CullAbove, &Self::CullDelay, &Self::CullMaxPerPass>();
    type.Check([](const Self& pool) {
        return pool.LimitInstances && pool.LimitAmount < pool.PreloadAmount
                   ? "You turned ON 'Limit Instances' and entered a 'Limit Amount' greater than the 'Preload Amount'! Setting preload amount to limit amount."
                   : "";
    });
    type.Check([](const Self& pool) {
        // Preloading puts each new copy back through Despawn, so with CullAbove 5 and a preload
        // amount of 10 the sixth copy would already start the culling.
        return pool.DespawnedCulling && pool.CullAbove < pool.PreloadAmount
                   ? "You turned ON Culling and entered a 'Cull Above' threshold greater than the 'Preload Amount'! This will cause the culling feature to "
                     "trigger immediatly, which is wrong conceptually. Only use culling for extreme situations. See the docs."
                   : "";
    });
    type.Check([](const Self& pool) {
        return pool.PreloadTime && pool.PreloadAmount < pool.PreloadFrames
                   ? "Preloading over-time is on but the frame duration is greater than the number of instances to preload. The minimum spawned per "
                     "frame is 1, so the maximum time is the same as the number of instances. Changing the preloadFrames value..."
                   : "";
    });
}

void SpawnPool::Describe(Engine::TypeBuilder<SpawnPool>& type) {
    type.Fields<&SpawnPool::_poolName, &SpawnPool::_matchPoolScale, &SpawnPool::_matchPoolLayer, &SpawnPool::_dontReparent,
                &SpawnPool::_maxParticleDespawnTime, &SpawnPool::_perPrefabPoolOptions>();
}

void PreRuntimePoolItem::Describe(Engine::TypeBuilder<PreRuntimePoolItem>& type) {
    type.Fields<&PreRuntimePoolItem::_poolName, &PreRuntimePoolItem::_prefabName, &PreRuntimePoolItem::_despawnOnStart,
                &PreRuntimePoolItem::_doNotReparent>();
}

static const Engine::Described<PoolManager, PooledInstance> described;

}  // namespace Entities::Level
