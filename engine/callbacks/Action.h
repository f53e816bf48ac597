#pragma once

#include <array>
#include <cstring>
#include <memory>
#include <type_traits>

#include "engine/objects/Ref.h"

namespace Engine {

class BaseSignal;

// The type in which an argument of type T is passed to a callback: small values are passed by value, others by reference, so that nothing is copied.
template <class T>
struct PassedAs : std::conditional<std::is_trivially_copyable_v<T> && sizeof(T) <= 16, T, const T&> {};
template <class T>
struct PassedAs<T&> {
    using type = T&;
};
template <class T>
using Passed = typename PassedAs<T>::type;

// The base of all actions, independent of their arguments. Actions can be compared and kept in one list, and report if their object is gone.
class AnyAction {
public:
    // Returns true if a call would reach a function: false if the action is unbound, or if its object was destroyed.
    explicit operator bool() const { return _call && !_owner.HasEnded(); }
    bool IsBound() const { return _call; }
    bool IsLambda() const { return _lambda != nullptr; }
    ObjectId Owner() const { return _owner; }

    bool operator==(const AnyAction& other) const;
    bool operator==(std::nullptr_t) const { return !*this; }
    std::size_t Hash() const;

    // Calls the function. Each argument must have the type Passed<T>, where T is the type of the Action's argument. Returns false if nothing was
    // called.
    template <class... Args>
    bool Call(Args... args) const {
        if (!*this) return false;
        reinterpret_cast<void (*)(const AnyAction&, Args...)>(_call)(*this, args...);
        return true;
    }

private:
    template <class... Args>
    friend class Action;
    AnyAction() = default;

    template <class Function>
    void SetFunction(Function function) {
        static_assert(sizeof(Function) <= sizeof(_function));
        std::memcpy(_function.data(), &function, sizeof(Function));
    }
    template <class Function>
    Function GetFunction() const {
        Function function;
        std::memcpy(&function, _function.data(), sizeof(Function));
        return function;
    }

    void (*_call)() = nullptr;
    void* _object = nullptr;
    ObjectId _owner;
    std::array<std::size_t, 2> _function{};
    std::shared_ptr<void> _lambda;
};

// A callback that can be compared. Two actions are equal if they are bound to the same object and function, so that a listener can be removed with a
// newly built action. The action doesn't own its object, and does nothing after the object was destroyed. A lambda only equals its own copies. If an
// object is given with the lambda, the callback ends with that object.
// A method can take all arguments of the notification or none.
//
//     signal.AddListener({this, &Shop::OnPriceChanged});
template <class... Args>
class Action : public AnyAction {
    // True if a method without parameters can be bound. It can't if the signal itself is an argument, because AddListener would then accept the
    // method both as a typed and as an untyped listener.
    static constexpr bool MayIgnoreArguments = !(std::is_same_v<Args, BaseSignal&> || ...);
    template <class Method, class Owner>
    static constexpr bool Fits = std::is_invocable_v<Method, Owner, Passed<Args>...> || (MayIgnoreArguments && std::is_invocable_v<Method, Owner>);

public:
    Action() = default;
    Action(std::nullptr_t) {}

    template <class T, class Owner, class R, class... P>
        requires std::is_convertible_v<T*, Owner*> && Fits<R (Owner::*)(P...), Owner&>
    Action(T* object, R (Owner::*method)(P...)) {
        BindMethod<Owner>(object, method);
    }
    template <class T, class Owner, class R, class... P>
        requires std::is_convertible_v<T*, const Owner*> && Fits<R (Owner::*)(P...) const, const Owner&>
    Action(T* object, R (Owner::*method)(P...) const) {
        BindMethod<const Owner>(object, method);
    }

    template <class F>
        requires(!std::is_base_of_v<AnyAction, std::remove_cvref_t<F>> && std::is_invocable_v<std::decay_t<F>&, Passed<Args>...>)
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
        std::shared_ptr<void> lambda = _lambda;  // keeps the lambda alive if its action is deleted during the call
        Call<Passed<Args>...>(args...);
    }

private:
    void SetCall(void (*call)(const AnyAction&, Passed<Args>...)) { _call = reinterpret_cast<void (*)()>(call); }

    template <class Owner, class T, class Method>
    void BindMethod(T* object, Method method) {
        if (!object) return;
        Owner* owner = object;
        _object = const_cast<std::remove_const_t<Owner>*>(owner);
        _owner = Ref<T>(object).Id();
        SetFunction(method);
        SetCall([](const AnyAction& self, Passed<Args>... args) {
            if constexpr (std::is_invocable_v<Method, Owner&, Passed<Args>...>) {
                (static_cast<Owner*>(self._object)->*self.GetFunction<Method>())(args...);
            } else {
                (static_cast<Owner*>(self._object)->*self.GetFunction<Method>())();
            }
        });
    }

    template <class F>
    void BindFunction(F&& function) {
        using Stored = std::decay_t<F>;
        if constexpr (std::is_pointer_v<Stored>) {
            if (!function) return;
            SetFunction<Stored>(function);
            SetCall([](const AnyAction& self, Passed<Args>... args) { self.GetFunction<Stored>()(args...); });
        } else {
            _lambda = std::make_shared<Stored>(std::forward<F>(function));
            SetCall([](const AnyAction& self, Passed<Args>... args) { (*static_cast<Stored*>(self._lambda.get()))(args...); });
        }
    }
};

}  // namespace Engine

template <>
struct std::hash<Engine::AnyAction> {
    std::size_t operator()(const Engine::AnyAction& action) const noexcept { return action.Hash(); }
};

template <class... Args>
struct std::hash<Engine::Action<Args...>> : std::hash<Engine::AnyAction> {};
