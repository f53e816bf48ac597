#pragma once

#include <array>
#include <cstring>
#include <memory>
#include <type_traits>

#include "engine/Ref.h"

namespace Engine {

// How a value of a notification travels: small ones by value, the rest by reference, so that nobody copies.
template <class T>
using Passed = std::conditional_t<std::is_reference_v<T> || (std::is_trivially_copyable_v<T> && sizeof(T) <= 16), T, const T&>;

// A callback that can be compared: equal when bound to the same object and function, so that a listener is removed with
// a newly built one. It doesn't own its object and is passed over once that is gone. A lambda equals only its own
// copies; give it an object as well and it ends with that object.
//
//     signal.AddListener({this, &Shop::OnPriceChanged});
template <class... Args>
class Action {
public:
    Action() = default;
    Action(std::nullptr_t) {}

    template <class T, class Owner, class R, class... P>
        requires std::is_convertible_v<T*, Owner*> && std::is_invocable_v<R (Owner::*)(P...), Owner&, Passed<Args>...>
    Action(T* object, R (Owner::*method)(P...)) {
        BindMethod<Owner>(object, method);
    }
    template <class T, class Owner, class R, class... P>
        requires std::is_convertible_v<T*, const Owner*> && std::is_invocable_v<R (Owner::*)(P...) const, const Owner&, Passed<Args>...>
    Action(T* object, R (Owner::*method)(P...) const) {
        BindMethod<const Owner>(object, method);
    }

    template <class F>
        requires(!std::is_same_v<std::remove_cvref_t<F>, Action> && std::is_invocable_v<std::decay_t<F>&, Passed<Args>...>)
    Action(F&& function) {
        BindFunction(std::forward<F>(function));
    }
    template <class T, class F>
        requires(!std::is_member_pointer_v<std::decay_t<F>> && std::is_invocable_v<std::decay_t<F>&, Passed<Args>...>)
    Action(T* object, F&& function) {
        _owner = Ref<T>(object).Id();
        BindFunction(std::forward<F>(function));
    }

    void operator()(Passed<Args>... args) const {
        if (_call && !_owner.HasEnded()) _call(*this, args...);
    }

    // Whether a call would reach anything: false when unbound and once the object is gone.
    explicit operator bool() const { return _call && !_owner.HasEnded(); }
    bool IsBound() const { return _call; }
    ObjectId Owner() const { return _owner; }

    bool operator==(const Action& other) const {
        return _call == other._call && _owner == other._owner && _function == other._function && _lambda == other._lambda;
    }
    bool operator==(std::nullptr_t) const { return !*this; }

    std::size_t Hash() const {
        std::size_t hash = std::hash<ObjectId>()(_owner) ^ reinterpret_cast<std::size_t>(_lambda.get());
        for (std::size_t word : _function) hash = hash * 31 + word;
        return hash;
    }

private:
    using Function = std::array<std::size_t, 2>;

    template <class Owner, class T, class Method>
    void BindMethod(T* object, Method method) {
        if (!object) return;
        static_assert(sizeof(Method) <= sizeof(Function));
        std::memcpy(_function.data(), &method, sizeof(Method));
        Owner* owner = object;
        _owner = Ref<T>(object).Id();
        _object = const_cast<std::remove_const_t<Owner>*>(owner);
        _call = [](const Action& self, Passed<Args>... args) {
            Method method;
            std::memcpy(&method, self._function.data(), sizeof(Method));
            (static_cast<Owner*>(self._object)->*method)(args...);
        };
    }

    template <class F>
    void BindFunction(F&& function) {
        using Stored = std::decay_t<F>;
        if constexpr (std::is_pointer_v<Stored>) {
            if (!function) return;
            std::memcpy(_function.data(), &function, sizeof(Stored));
            _call = [](const Action& self, Passed<Args>... args) {
                Stored function;
                std::memcpy(&function, self._function.data(), sizeof(Stored));
                function(args...);
            };
        } else {
            _lambda = std::make_shared<Stored>(std::forward<F>(function));
            _call = [](const Action& self, Passed<Args>... args) { (*static_cast<Stored*>(self._lambda.get()))(args...); };
        }
    }

    void (*_call)(const Action&, Passed<Args>...) = nullptr;
    void* _object = nullptr;
    ObjectId _owner;
    Function _function{};
    std::shared_ptr<void> _lambda;
};

}  // namespace Engine

template <class... Args>
struct std::hash<Engine::Action<Args...>> {
    std::size_t operator()(const Engine::Action<Args...>& action) const noexcept { return action.Hash(); }
};
