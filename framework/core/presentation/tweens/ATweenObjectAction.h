#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/content/Assets.h"
#include "engine/objects/ClassInfo.h"
#include "framework/core/presentation/tweens/EaseBundle.h"

namespace Orvo::Tweening {

// An animation of one object that designers can use in a sequence.
class ATweenAction {
public:
    static void Describe(Engine::TypeBuilder<ATweenAction>& type);
    virtual ~ATweenAction() = default;

    // Creates the tween for the target. Returns null if the target has the wrong type.
    virtual Engine::Tween* TryGetTween(Engine::Object* target) const = 0;
    virtual const Engine::ClassInfo& TargetType() const = 0;
    virtual bool IsValidFor(Engine::Object* target) const = 0;

    float Delay = 0;     // seconds before the start
    float Duration = 1;  // seconds
    EaseBundle Ease;     // ignored if Duration is 0

protected:
    Engine::Tween& Build(Engine::FunctionRef<Engine::Tween&()> getTween) const;
};

// Base of all actions. A derived class only creates the tween; delay and ease are added automatically. If the target is an object, the
// action is applied to its component of type T.
//
//     class ZoomTweenAction : public ATweenObjectAction<LevelCamera> {
//         Engine::Tween& GetTween(LevelCamera& camera) const override { return camera.ZoomTo(EndValue, Duration); }
//     };
template <class T>
class ATweenObjectAction : public ATweenAction {
public:
    Engine::Tween* TryGetTween(Engine::Object* target) const override {
        T* fitting = Engine::AssetAs<T>(target);
        return fitting ? &Build([&]() -> Engine::Tween& { return GetTween(*fitting); }) : nullptr;
    }
    const Engine::ClassInfo& TargetType() const override { return Engine::ClassInfoOf<T>; }
    bool IsValidFor(Engine::Object* target) const override { return Engine::AssetAs<T>(target) != nullptr; }

protected:
    virtual Engine::Tween& GetTween(T& target) const = 0;
};

}  // namespace Orvo::Tweening
