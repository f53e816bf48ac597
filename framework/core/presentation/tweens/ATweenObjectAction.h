#pragma once

#include "engine/callbacks/FunctionRef.h"
#include "engine/content/Assets.h"
#include "engine/objects/ClassInfo.h"
#include "framework/core/presentation/tweens/EaseBundle.h"

namespace Orvo::Tweening {

// What designers do to one object in a sequence.
class ATweenAction {
public:
    static void Describe(Engine::TypeBuilder<ATweenAction>& type);
    virtual ~ATweenAction() = default;

    // None when the target isn't what the action works on.
    virtual Engine::Tween* TryGetTween(Engine::Object* target) const = 0;
    virtual const Engine::ClassInfo& TargetType() const = 0;
    virtual bool IsValidFor(Engine::Object* target) const = 0;

    float Delay = 0;
    float Duration = 1;
    EaseBundle Ease;  // without a meaning when it takes no time

protected:
    Engine::Tween& Build(Engine::FunctionRef<Engine::Tween&()> getTween) const;
};

// The base of every kind: it says what it works on and makes the tween, and gets the ease and the delay by itself. Where an
// object is named, it works on the component of that object.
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
