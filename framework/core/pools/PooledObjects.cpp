/*
 * Keeps unused copies of a template in a list and hands them out again instead of creating new
 * ones. Initialize must come first. Each TakeOut asks GetFromPool for an idle object, falls back
 * to GetNew, places the object and ends in HandOut, whose hook activates it by default. Recycle
 * puts the object back at the end of the list, so the one recycled last is reused first.
 */
#include "framework/core/pools/PooledObjects.h"

#include "engine/objects/Instantiate.h"

namespace Orvo::Utils {

void PooledObjects::Initialize(std::string objectId, const StageObject& prefab, int count, bool instantiate, StageObject* parent) {
    // The flag stays set after Destroy, so a destroyed pool can't be initialized again.
    if (_initialized) return;
    _initialized = true;
    ObjectID = std::move(objectId);
    ParentTransform = parent;
    _prefab = &prefab;
    // A negative count would become a huge number in the cast and make reserve throw, so it is
    // raised to 0.
    _idle.reserve(static_cast<std::size_t>(std::max(count, 0)));
    for (int i = 0; instantiate && i < count; ++i) _idle.emplace_back(&GetNew(parent));
}

void PooledObjects::RequireInitialized() const {
    if (!_initialized) throw std::logic_error("Pool not initialized!");
}

Engine::StageObject& PooledObjects::TakeOut() {
    StageObject* idle = GetFromPool();
    return HandOut(idle ? *idle : GetNew(ParentTransform.Get()));
}

Engine::StageObject& PooledObjects::TakeOut(StageObject* parent, bool worldPositionStays) {
    StageObject* idle = GetFromPool();
    // A new object is created directly under the parent, so worldPositionStays matters only for
    // reused ones.
    if (!idle) return HandOut(GetNew(parent));
    idle->SetParent(parent, worldPositionStays);
    return HandOut(*idle);
}

Engine::StageObject& PooledObjects::TakeOut(StageObject* parent, const Vector3& position, const Quaternion& rotation) {
    StageObject* idle = GetFromPool();
    if (!idle) return HandOut(GetNew(parent, position, rotation));
    // The parent is set first, since changing it afterwards could alter the position and rotation.
    // HandOut comes last, so that the object is already in place when it is activated.
    idle->SetParent(parent);
    idle->GetTransform().SetPosition(position);
    idle->GetTransform().SetRotation(rotation);
    return HandOut(*idle);
}

Engine::StageObject& PooledObjects::TakeOut(StageObject* parent, const Quaternion& rotation) {
    StageObject* idle = GetFromPool();
    if (idle) idle->SetParent(parent, false);
    StageObject& object = idle ? *idle : GetNew(parent);
    object.GetTransform().SetRotation(rotation);
    return HandOut(object);
}

// A reused object keeps the parent it has; only a new one is put under ParentTransform.
Engine::StageObject& PooledObjects::TakeOut(const Vector3& position, const Quaternion& rotation) {
    StageObject* idle = GetFromPool();
    if (!idle) return HandOut(GetNew(ParentTransform.Get(), position, rotation));
    idle->GetTransform().SetPosition(position);
    idle->GetTransform().SetRotation(rotation);
    return HandOut(*idle);
}

Engine::StageObject& PooledObjects::HandOut(StageObject& object) {
    OnTakenOut(object);
    return object;
}

void PooledObjects::Recycle(StageObject& object) {
    RequireInitialized();
    // Ignores an object that is recycled twice, which would otherwise be handed out to two
    // callers. Active objects skip the search, so overrides of OnRecycled must leave the object
    // inactive.
    bool isIdle = !object.IsActive() && Engine::Holds(_idle, &object);
    if (!_prefab.WasSet() || isIdle) return;
    if (RecycleToParentTransform) object.SetParent(ParentTransform.Get(), false);
    _idle.emplace_back(&object);
    OnRecycled(object);
}

void PooledObjects::Destroy() {
    for (const Engine::Ref<StageObject>& idle : _idle) Engine::Destroy(idle.Get());
    _idle.clear();
    _prefab = nullptr;
}

Engine::StageObject& PooledObjects::GetNew(StageObject* parent) {
    StageObject& object = Engine::Instantiate(*_prefab, parent);
    OnCreated(object);
    return object;
}

Engine::StageObject& PooledObjects::GetNew(StageObject* parent, const Vector3& position, const Quaternion& rotation) {
    StageObject& object = Engine::Instantiate(*_prefab, position, rotation, parent);
    OnCreated(object);
    return object;
}

// Drops entries whose object was destroyed in the meantime. With [A, destroyed, destroyed], two
// entries are removed and A is returned. Null tells the caller to create an object.
Engine::StageObject* PooledObjects::GetFromPool() {
    RequireInitialized();
    while (!_idle.empty()) {
        StageObject* last = _idle.back().Get();
        _idle.pop_back();
        if (last) return last;
    }
    return nullptr;
}

}  // namespace Orvo::Utils
