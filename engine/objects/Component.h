#pragma once

#include "engine/callbacks/Subscriptions.h"
#include "engine/objects/Object.h"

namespace Engine {

// Tells which of the hooks that run in every frame or fixed step a class overrides. The engine doesn't call the others.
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
    mutable const Type* description = nullptr;  // the description of the class; null until it is looked up for the first time
};

// Adds behaviour to an object of a scene. Hooks run immediately, inside the call that causes them. An exception in a hook is logged and only ends
// that hook. An override must also call the hook of its base class.
class Component : public Object {
public:
    // Returns the name of its object.
    const std::string& Name() const override;
    void SetName(std::string name) override;

    StageObject& GetObject() const { return *_object; }
    Transform& GetTransform() const { return *_transform; }
    template <class T>
    T* GetComponent() const;

    // Disabling a component doesn't affect the other components of its object.
    bool IsEnabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;

    // Cancels a running task when the object is deactivated. Returns the same task.
    Task<> StartRoutine(Task<> task) const {
        task.LapseWhenInactive();
        return task;
    }

protected:
    Component() = default;

    virtual void OnCreate() {}  // called once, when the component first becomes active in the scene
    virtual void OnEnable() {}  // called each time the component becomes active and enabled
    virtual void OnStart() {}   // called once, before the first frame of the component
    virtual void OnFixedStep() {}
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}  // only called if OnCreate was called
    virtual void OnParentChanged() {}
    virtual void OnPause(bool) {}  // called when the application goes to the background, and when it returns
    virtual void OnQuit() {}
    // In each frame and fixed step, the components with the lowest order are called first.
    virtual int ExecutionOrder() const { return 0; }

    // Listens until the component is disabled: ListenWhileEnabled(_button->Clicked, {this, &Shop::OnClicked});
    template <class... Args>
    void ListenWhileEnabled(Signal<Args...>& signal, std::type_identity_t<Action<Args...>> listener) {
        if (!_subscriptions) _subscriptions = std::make_unique<Subscriptions>();
        _subscriptions->Listen(signal, std::move(listener));
    }

private:
    friend class World;
    friend class StageObject;
    friend struct FrameHooks;
    friend class HookList;
    friend class Copier;

    static constexpr ComponentClass Unknown{};

    StageObject* _object = nullptr;
    Transform* _transform = nullptr;  // cached, because it is used very often
    const ComponentClass* _class = &Unknown;
    bool _enabled = true;
    bool _created = false;
    bool _live = false;  // true if OnEnable was called after the last OnDisable
    bool _started = false;
    std::int32_t _places[3] = {-1, -1, -1};         // the index of the component in each of the lists for OnFixedStep, OnFrame and OnLateFrame, or -1
    std::unique_ptr<Subscriptions> _subscriptions;  // the signals to which the component listens; null if there are none, as for most components
};

template <class T>
constexpr FrameHooks FrameHooks::Of() {
    // A hook is overridden if the type of its member pointer differs, or if it isn't accessible here.
    constexpr bool frame = !requires { requires std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>; };
    constexpr bool fixedStep = !requires { requires std::is_same_v<decltype(&T::OnFixedStep), void (Component::*)()>; };
    constexpr bool lateFrame = !requires { requires std::is_same_v<decltype(&T::OnLateFrame), void (Component::*)()>; };
    constexpr bool others = !requires {
        requires std::is_same_v<decltype(&T::OnCreate), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnEnable), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnStart), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnDisable), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnDestroy), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnParentChanged), void (Component::*)()>;
        requires std::is_same_v<decltype(&T::OnPause), void (Component::*)(bool)>;
        requires std::is_same_v<decltype(&T::OnQuit), void (Component::*)()>;
    };
    return {.frame = frame, .fixedStep = fixedStep, .lateFrame = lateFrame, .any = frame || fixedStep || lateFrame || others};
}

}  // namespace Engine
