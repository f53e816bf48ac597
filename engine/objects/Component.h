#pragma once

#include "engine/objects/Object.h"

namespace Engine {

class Component;
class StageObject;
class Transform;
class Type;

// Which hooks a class really has, so that nobody is called in vain.
struct FrameHooks {
    bool frame = false;
    bool fixedStep = false;
    bool lateFrame = false;
    bool any = true;

    template <class T>
    static constexpr FrameHooks Of();
};

// The information that the engine needs about the class of a component.
struct ComponentClass {
    FrameHooks hooks;
    std::unique_ptr<Component> (*make)() = nullptr;
    mutable const Type* description = nullptr;  // once somebody has looked it up
};

// Gives an object of the scene its behaviour. Hooks run inside the call that causes them; an error in one is logged and
// ends only that hook. A class that overrides a hook calls its base's first.
class Component : public Object {
public:
    // The name of its object.
    const std::string& Name() const override;
    void SetName(std::string name) override;

    StageObject& GetObject() const { return *_object; }
    Transform& GetTransform() const { return *_transform; }
    template <class T>
    T* GetComponent() const;

    // Disabling a component isn't deactivating its object: the others there go on.
    bool IsEnabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;

    // A task that also ends when the object is deactivated.
    Task<> StartRoutine(Task<> task) const {
        task.LapseWhenInactive();
        return task;
    }

protected:
    Component() = default;

    virtual void OnCreate() {}         // once, when first active in the scene
    virtual void OnEnable() {}         // each time it becomes active and enabled
    virtual void OnStart() {}          // once, before its first frame
    virtual void OnFixedStep() {}
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}        // only if it was ever created
    virtual void OnParentChanged() {}
    virtual void OnPause(bool) {}      // the application went to the background, or came back
    virtual void OnQuit() {}
    // Components with a lower order have their repeated hooks called first.
    virtual int ExecutionOrder() const { return 0; }

private:
    friend class World;
    friend class StageObject;
    friend struct FrameHooks;
    friend class HookList;
    friend class Copier;

    static constexpr ComponentClass Unknown{};

    StageObject* _object = nullptr;
    Transform* _transform = nullptr;  // that of its object, which everybody asks for all the time
    const ComponentClass* _class = &Unknown;
    bool _enabled = true;
    bool _created = false;
    bool _live = false;  // its enable hook was the last to run, not its disable hook
    bool _started = false;
    std::int32_t _places[3] = {-1, -1, -1};  // in the lists of the repeated hooks
};

template <class T>
constexpr FrameHooks FrameHooks::Of() {
    // An override has another type, or can't be named from here.
    FrameHooks hooks{
        .frame = !requires { requires std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>; },
        .fixedStep = !requires { requires std::is_same_v<decltype(&T::OnFixedStep), void (Component::*)()>; },
        .lateFrame = !requires { requires std::is_same_v<decltype(&T::OnLateFrame), void (Component::*)()>; },
    };
    constexpr bool hasOthers = !requires {
        requires std::is_same_v<decltype(&T::OnCreate), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnEnable), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnStart), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnDisable), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnDestroy), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnParentChanged), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnPause), void (Component::*)(bool)>;
        requires std::is_same_v<decltype(&T::OnQuit), void (Component::*)()>;
    };
    hooks.any = hooks.frame || hooks.fixedStep || hooks.lateFrame || hasOthers;
    return hooks;
}

}  // namespace Engine
