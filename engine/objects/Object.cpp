/*
 * Numbers objects from 1 upwards and ends them: End cancels their tasks, while both destroy
 * functions pass non-null objects to the current World.
 */
#include "engine/objects/Object.h"

#include "engine/objects/World.h"

namespace Engine {

Object::Object() {
    static int last = 0;
    _instanceId = ++last;
}

void Object::End() {
    _life = Life::Gone;
    _tasks.CancelAll();
    EndTracking();
}

void Destroy(Object* object) {
    if (object) World::Current().DestroyLater(*object);
}

void DestroyNow(Object* object) {
    if (object) World::Current().DestroyNow(*object);
}

}  // namespace Engine
