#pragma once

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "framework/core/presentation/tweens/ATweenObjectAction.h"

namespace Orvo::Tweening {

// Deduces the target and the value type of a setter, which is a member function or a free one.
template <class Setter>
struct SetterParts;
template <class T, class V>
struct SetterParts<void (T::*)(V)> {
    using Target = T;
    using Value = std::remove_cvref_t<V>;
};
template <class T, class V>
struct SetterParts<void (*)(T&, V)> {
    using Target = T;
    using Value = std::remove_cvref_t<V>;
};

// Animates one property to an end value, from its current value or from a given one. If Relative is true, the end value is added to the start.
//
//     class BeltSpeedTweenAction : public APropertyTweenAction<&Belt::Speed, &Belt::SetSpeed> {};
template <auto Get, auto Set, class Parts = SetterParts<decltype(Set)>>
class APropertyTweenAction : public ATweenObjectAction<typename Parts::Target> {
public:
    using Value = typename Parts::Value;

    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<ATweenAction>();
        type.Field("to", &Kind::EndValue).FormerName("endValue");
        type.Field("from", &Kind::StartValue);
        type.template Field<&Kind::Relative>();
    }

    Value EndValue{};
    std::optional<Value> StartValue;
    bool Relative = false;  // adds the end value to the start value

protected:
    Engine::Tween& GetTween(typename Parts::Target& target) const override {
        Engine::ValueTween<Value>& tween = Engine::Animate(target, Get, Set, EndValue, this->Duration);
        if (StartValue) tween.From(*StartValue);
        if (Relative) tween.Relative();
        return tween;
    }
};

}  // namespace Orvo::Tweening
