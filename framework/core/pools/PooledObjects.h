#pragma once

#include "engine/objects/StageObject.h"

namespace Orvo::Utils {

// The idle copies of one template, handed out active and taken back asleep. What is handed out belongs to the caller
// until it is recycled; what is destroyed instead, alone or with its scene, is simply no longer there.
class PooledObjects : public Engine::Tracked {
public:
    using StageObject = Engine::StageObject;
    using Vector3 = Engine::Vector3;
    using Quaternion = Engine::Quaternion;

    std::string ObjectID;
    Engine::Ref<StageObject> ParentTransform;  // of new objects
    bool RecycleToParentTransform = false;

    // Only the first call counts. It can make the given number of objects in advance.
    void Initialize(std::string objectId, const StageObject& prefab, int count, bool instantiate, StageObject* parent = nullptr);

    StageObject& TakeOut();
    StageObject& TakeOut(StageObject* parent, bool worldPositionStays = true);
    StageObject& TakeOut(StageObject* parent, const Vector3& position, const Quaternion& rotation);
    StageObject& TakeOut(StageObject* parent, const Quaternion& rotation);
    StageObject& TakeOut(const Vector3& position, const Quaternion& rotation = {1, 0, 0, 0});
    void Recycle(StageObject& object);

    // Destroys the idle objects. Those that are out stay, and recycling them does nothing any more.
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
    std::vector<Engine::Ref<StageObject>> _idle;  // the last one goes first
    bool _initialized = false;
};

}  // namespace Orvo::Utils
