/*
 * Gives a level one SpawnPool and the loaded templates from which its copies are made. Templates
 * are loaded by key, ideally through PreloadAsync, and their handles stay in _handles until the
 * pools are cleared. Spawning and returning are passed on to the SpawnPool; while there is none,
 * spawning gives null and returned objects are destroyed.
 */
#include "game/level/fight/pooling/LevelPools.h"

#include "engine/objects/Names.h"
#include "engine/objects/StageObject.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "game/level/fight/pooling/SpawnPool.h"

namespace Entities::Level {

using Engine::StageObject;

void LevelPools::OnCreate() {
    AService::OnCreate();
    CreatePool();
}

void LevelPools::OnDestroy() {
    // The copies go before the handles of the templates they were made from.
    DestroyPool();
    ReleaseHandles();
    AService::OnDestroy();
}

void LevelPools::CreatePool() { _pool = &StageObject::Create(PoolName, &GetObject()).AddComponent<SpawnPool>(); }

// Removes the pool from the manager at once, because the object only ends with the frame, but its name must be free for the next pool.
void LevelPools::DestroyPool() {
    SpawnPool* pool = _pool.Get();
    _pool = nullptr;
    if (!pool) return;
    // The pool calls RemovePool again when its object ends. That does nothing then, because the
    // manager compares the pool and not just the name.
    if (auto* manager = Orvo::Core::AGame::Service<PoolManager>()) manager->RemovePool(*pool);
    Engine::Destroy(&pool->GetObject());
}

// A running level always has loaded templates, because it preloads them first. If there are none, the level is closing.
bool LevelPools::IsOpen() const { return _pool && !_handles.empty(); }

void LevelPools::ReleaseHandles() { _handles.clear(); }

StageObject* LevelPools::SpawnInstance(StageObject& prefab, const Engine::Vector3& position, const Engine::Quaternion& rotation,
                                       Engine::Transform* parent) {
    return _pool ? _pool->Spawn(prefab, position, rotation, parent) : nullptr;
}

// Returns the object to its pool. If the pool was cleared in the meantime, destroys the object.
void LevelPools::ReturnInstance(StageObject* instance) {
    if (!instance) return;
    auto* pooled = instance->GetComponent<PooledInstance>();
    // Objects without a PooledInstance and copies of another pool are destroyed too. The check for
    // null matters, because a copy without a pool would otherwise match an empty _pool.
    if (pooled && pooled->Pool() && pooled->Pool() == _pool.Get()) _pool->Despawn(instance);
    else Engine::Destroy(instance);
}

void LevelPools::Preload(StageObject* prefab, int count) {
    if (prefab && _pool) _pool->GetOrCreatePrefabPool(*prefab, count);
}

StageObject* LevelPools::GetLoadedPrefab(const TemplateReference& reference) {
    if (!reference.HasValidKey()) return nullptr;
    auto found = _handles.find(reference.Key());
    // A handle that is still loading doesn't count, so the template is then loaded synchronously
    // below and the new handle replaces the old one.
    if (found != _handles.end() && found->second.IsDone()) return found->second.Result();
    Debug::LogWarning(fmt::format("[LevelPools] '{}' was not preloaded — loading synchronously (one-frame stall).", reference.Key()), this);
    auto handle = reference.LoadAsync();
    handle.WaitUntilDone();
    if (handle.Result()) _handles.insert_or_assign(reference.Key(), handle);
    else ReportFailedLoad(reference);
    return handle.Result();
}

Engine::Task<StageObject*> LevelPools::PreloadAsync(TemplateReference reference, int count) {
    if (!reference.HasValidKey()) {
        Debug::LogWarning("[LevelPools] Preload skipped — invalid asset reference.", this);
        co_return nullptr;
    }
    // Calls for the same key share one handle, so a second call during loading waits for the first
    // load instead of starting another.
    auto [entry, isNew] = _handles.try_emplace(reference.Key());
    if (isNew) entry->second = reference.LoadAsync();
    // Keeps its own copy of the handle, because the map may be cleared or changed during the wait,
    // which would make entry invalid.
    Engine::AssetHandle<StageObject> handle = entry->second;
    if (!handle.IsDone()) co_await Engine::Until([handle] { return handle.IsDone(); });
    StageObject* prefab = handle.Result();
    if (prefab) {
        Preload(prefab, count);
    } else {
        // Forgets the failed handle, so that a later call tries to load again instead of getting
        // the old failure.
        _handles.erase(reference.Key());
        ReportFailedLoad(reference);
    }
    co_return prefab;
}

void LevelPools::LogIfNotPreloaded(const StageObject& prefab) const {
    // A prefab without a pool was not preloaded; a pool without waiting copies was preloaded too
    // small or is used up.
    const PrefabPool* pool = _pool ? _pool->GetPrefabPool(prefab) : nullptr;
    if (pool && pool->DespawnedCount() > 0) return;
    Debug::LogWarning(fmt::format("[LevelPools] No {} instance available for '{}' — a new object will be instantiated.",
                                  pool ? "available" : "preloaded", prefab.Name()),
                      this);
}

void LevelPools::ReportFailedLoad(const TemplateReference& reference) const {
    Debug::LogError(fmt::format("[LevelPools] Failed to load fetchable prefab '{}'.", reference.Key()), this);
}

void LevelPools::ReportMissing(const StageObject& prefab, const std::type_info& type) const {
    Debug::LogError(fmt::format("[LevelPools] '{}' has no {}.", prefab.Name(), Engine::ShortName(type)), this);
}

Engine::Task<> LevelPools::ClearAsync() {
    DestroyPool();
    // The object of the pool ends with the frame, so the templates are kept until its copies are
    // gone. Until then _pool is null and GetInstance returns null.
    co_await Engine::NextFrame();
    ReleaseHandles();
    // Clear may have created a new pool during the wait, and a second one would have the same
    // name.
    if (!_pool) CreatePool();
}

void LevelPools::Clear() {
    DestroyPool();
    ReleaseHandles();
    CreatePool();
}

static const Engine::Described<LevelPools> described;

}  // namespace Entities::Level
