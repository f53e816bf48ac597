#pragma once

#include <any>
#include <span>
#include <typeindex>

#include "engine/callbacks/Listeners.h"

namespace Engine {

// The base of all signals, independent of their arguments. Listeners that are added with the functions of this class receive the signal and a list of
// its values.
class BaseSignal : public Tracked {
public:
    using Values = std::span<const std::any>;
    using UntypedListener = Action<BaseSignal&, Values>;

    BaseSignal() = default;
    BaseSignal(const BaseSignal&) = delete;
    ~BaseSignal() override;

    void AddListener(UntypedListener listener) { GetOrMakeAudience().untyped.AddUnique(std::move(listener)); }
    void AddOnce(UntypedListener listener) { GetOrMakeAudience().untypedOnce.AddUnique(std::move(listener)); }
    void RemoveListener(const UntypedListener& listener) {
        if (_audience) _audience->untyped.Remove(listener);
    }
    virtual void RemoveAllListeners();
    virtual std::vector<std::type_index> GetTypes() const = 0;

    // Only calls the untyped listeners, which were added by AddListener and AddOnce of this class.
    void Dispatch(Values values);

    // Removes a listener that was added by Signal::AddListener. The caller needn't know the types of its arguments.
    void Remove(const AnyAction& listener) {
        if (_audience) _audience->always.Remove(listener);
    }

protected:
    // The listeners of a signal. Running dispatches share the ownership, so that the remaining listeners are still called if one of them destroys the
    // signal.
    struct Audience {
        ListenerList always, once, untyped, untypedOnce;
        BaseSignal* signal;  // null after the signal was destroyed
    };
    Audience& GetOrMakeAudience() { return _audience ? *_audience : MakeAudience(); }
    static void CallUntyped(Audience& audience, Values values);

    Held<Audience> _audience;  // empty until the first listener is added

private:
    Audience& MakeAudience();
};

// An event with listeners. Dispatch calls them immediately: first the permanent ones in the order in which they were added, then those added by
// AddOnce. Adding an equal listener twice has no effect. Listeners may add and remove others or destroy the signal during a dispatch. An exception of
// a listener ends the dispatch and is thrown to the caller.
template <class... Args>
class Signal : public BaseSignal {
public:
    using Listener = Action<Args...>;

    void AddListener(Listener listener) { GetOrMakeAudience().always.AddUnique(std::move(listener)); }
    void AddOnce(Listener listener) { GetOrMakeAudience().once.AddUnique(std::move(listener)); }
    void RemoveListener(const Listener& listener) {
        if (_audience) _audience->always.Remove(listener);
    }
    using BaseSignal::AddListener;
    using BaseSignal::AddOnce;
    using BaseSignal::RemoveListener;
    bool HasListeners() const { return _audience && !(_audience->always.IsEmpty() && _audience->once.IsEmpty()); }

    virtual void Dispatch(Passed<Args>... args) {
        CallListeners([&](const AnyAction& listener) { listener.Call<Passed<Args>...>(args...); }, args...);
    }

    std::vector<std::type_index> GetTypes() const override { return {std::type_index(typeid(Args))...}; }

protected:
    template <class Call>
    void CallListeners(const Call& call, Passed<Args>... args) {
        if (!_audience) return;
        Held<Audience> audience = _audience;
        auto callIfAlive = [&](const AnyAction& listener) {
            if (audience->signal || !PassesReferences) call(listener);
        };
        audience->always.ForEach(callIfAlive);
        audience->once.TakeEach(callIfAlive);
        if (audience->untyped.IsEmpty() && audience->untypedOnce.IsEmpty()) return;
        CallUntyped(*audience, std::array<std::any, sizeof...(Args)>{AsAny(args)...});
    }

private:
    // True if the signal passes references or pointers. They may point to objects that were destroyed together with the signal, so they aren't passed
    // on after that.
    static constexpr bool PassesReferences = ((std::is_reference_v<Passed<Args>> || std::is_pointer_v<Args>) || ...);

    // If a value can't be copied, its address is passed instead.
    template <class T>
    static std::any AsAny(const T& value) {
        if constexpr (std::is_copy_constructible_v<T>) return value;
        else return &value;
    }
};

}  // namespace Engine
