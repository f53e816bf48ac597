#pragma once

#include "engine/objects/ClassInfo.h"
#include "engine/objects/StageObject.h"

namespace Orvo::StateControls {

// Sets one property of the object that it is applied to. Does nothing if the object was destroyed or has another type.
class IStateValuePreset {
public:
    virtual ~IStateValuePreset() = default;
    virtual void ApplyTo(Engine::Object* target) = 0;
    virtual const Engine::ClassInfo& TargetType() const = 0;
    virtual bool IsValidFor(Engine::Object* target) const = 0;
};

// A preset for components of type T, or for stage objects.
template <class T, class U = void>
class AStateValuePreset : public IStateValuePreset {
public:
    void ApplyTo(Engine::Object* target) final {
        if (T* fitting = Engine::As<T>(target)) ApplyTo(*fitting);
    }
    virtual void ApplyTo(T& target) = 0;

    const Engine::ClassInfo& TargetType() const override { return Engine::ClassInfoOf<T>; }
    bool IsValidFor(Engine::Object* target) const override { return Engine::Is<T>(target); }
};

// A preset with one value. A derived class only needs ApplyTo and a static Described object:
//
//     class TimerRunningPreset : public AStateValuePreset<TimerDisplay, bool> {
//         void ApplyTo(TimerDisplay& target) override { target.SetRunning(PresetState); }
//     };
template <class T, class U>
    requires(!std::is_void_v<U>)
class AStateValuePreset<T, U> : public AStateValuePreset<T> {
public:
    U PresetState{};

    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.Field("value", &Kind::PresetState).FormerName("presetState");
    }
};

}  // namespace Orvo::StateControls
