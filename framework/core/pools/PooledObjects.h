#pragma once

#include "engine/objects/StageObject.h"

namespace Orvo::Utils {

// A pool of copies of one template. TakeOut returns an active object, which belongs to the caller until it is recycled. Recycled objects
// are deactivated. Objects that are destroyed instead are no longer part of the pool.
class PooledObjects : public Engine::Tracked {
public:
    using StageObject = Engine::StageObject;
    using Vector3 = Engine::Vector3;
    using Quaternion = Engine::Quaternion;

    std::string ObjectID;
    Engine::Ref<StageObject> ParentTransform;  // parent of new objects
    bool RecycleToParentTransform = false;

    // Sets the template, and creates count objects in advance if instantiate is true. Later calls are ignored.
    void Initialize(std::string objectId, const StageObject& prefab, int count, bool instantiate, StageObject* parent = nullptr);

    StageObject& TakeOut();
    StageObject& TakeOut(StageObject* parent, bool worldPositionStays = true);
    StageObject& TakeOut(StageObject* parent, const Vector3& position, const Quaternion& rotation);
    StageObject& TakeOut(StageObject* parent, const Quaternion& rotation);
    StageObject& TakeOut(const Vector3& position, const Quaternion& rotation = {1, 0, 0, 0});
    void Recycle(StageObject& object);

    // Destroys the idle objects. Objects in use aren't changed, and recycling them afterwards does nothing.
    void Destroy();

protected:
    virtual void OnCreated(StageObject& object) { object.SetActive(false); }
    virtual void OnTakenOut(StageObject& object) { object.SetActive(true); }
    virtual void OnRecycled(StageObject& object) { object.SetActive(false); }

    StageObject& GetNew(StageObject* parent = nullptr);
    StageObject& GetNew(StageObject* parent, const Vector3& position, const Quaternion& rotation);
    StageObject* GetFromPool();

private:
    void RequireInitialized() const;
    StageObject& HandOut(StageObject& object);

    Engine::Ref<const StageObject> _prefab;
    std::vector<Engine::Ref<StageObject>> _idle;  // objects that aren't in use; TakeOut returns the last one
    bool _initialized = false;
};

}  // namespace Orvo::Utils
