#pragma once

#include <string>

#include "engine/Fwd.h"
#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"

namespace Engine {

// The base of everything that the engine creates, owns and destroys: objects in a scene, their components, and designers' data sheets. Other
// code refers to them by Ref. Their member coroutines end with them.
class Object : public Tracked {
public:
    virtual const std::string& Name() const { return _name; }
    virtual void SetName(std::string name) { _name = std::move(name); }
    // Returns a number that no other object has in this run of the program.
    int InstanceId() const { return _instanceId; }
    bool IsDestroyed() const { return _life == Life::Gone; }

    friend TaskOwner& OwnerOf(const Object& object) { return object._tasks; }

    ~Object() override = default;

protected:
    Object();

private:
    friend class World;
    friend class StageObject;
    friend class Copier;
    enum class Life : std::uint8_t { Alive, Ending, Gone };
    void End();

    std::string _name;
    int _instanceId;
    Life _life = Life::Alive;
    mutable Object* _copy = nullptr;  // the copy of this object; only set while the object is being copied
    mutable TaskOwner _tasks;
};

// Destroys an object before the frame is drawn, or at the end of the frame if it is already drawn: its OnDisable and OnDestroy are called, and its
// tasks are cancelled. Its memory is released at the end of the frame. Has no effect if object is null or already destroyed.
void Destroy(Object* object);
// Destroys an object: calls its OnDisable and OnDestroy immediately, and releases its memory at the end of the frame.
void DestroyNow(Object* object);

}  // namespace Engine
