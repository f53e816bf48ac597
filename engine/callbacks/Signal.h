#pragma once

#include <any>
#include <span>
#include <typeindex>

#include "engine/callbacks/Listeners.h"

namespace Engine {

// What every signal is to code that doesn't know its values: listeners here get the signal and its values as a list.
class BaseSignal : public Tracked {
public:
    using Values = std::span<const std::any>;
    using UntypedListener = Action<BaseSignal&, Values>;

    void AddListener(UntypedListener listener) { _untyped.AddUnique(std::move(listener)); }
    void AddOnce(UntypedListener listener) { _untypedOnce.AddUnique(std::move(listener)); }
    void RemoveListener(const UntypedListener& listener) { _untyped.Remove(listener); }
    virtual void RemoveAllListeners();
    virtual std::vector<std::type_index> GetTypes() const = 0;

    // Calls the untyped listeners alone.
    void Dispatch(Values values);

protected:
    bool HasUntypedListeners() const { return !_untyped.IsEmpty() || !_untypedOnce.IsEmpty(); }

private:
    Listeners<UntypedListener> _untyped;
    Listeners<UntypedListener> _untypedOnce;
};

// Tells its listeners at once, in the order in which they were added, then those that wanted to hear it only once. One
// of two equal listeners is kept. Listeners may come and go during a dispatch; an exception leaves it.
template <class... Args>
class Signal : public BaseSignal {
public:
    using Listener = Action<Args...>;

    void AddListener(Listener listener) { _listeners.AddUnique(std::move(listener)); }
    void AddOnce(Listener listener) { _once.AddUnique(std::move(listener)); }
    void RemoveListener(const Listener& listener) { _listeners.Remove(listener); }
    using BaseSignal::AddListener;
    using BaseSignal::AddOnce;
    using BaseSignal::RemoveListener;

    void RemoveAllListeners() override {
        _listeners.Clear();
        _once.Clear();
        BaseSignal::RemoveAllListeners();
    }
    bool HasListeners() const { return !_listeners.IsEmpty() || !_once.IsEmpty(); }

    virtual void Dispatch(Passed<Args>... args) {
        _listeners.Call(args...);
        _once.CallOnce(args...);
        DispatchUntyped(args...);
    }

    std::vector<std::type_index> GetTypes() const override { return {std::type_index(typeid(Args))...}; }

protected:
    void DispatchUntyped(Passed<Args>... args) {
        if (HasUntypedListeners()) BaseSignal::Dispatch(std::array<std::any, sizeof...(Args)>{AsAny(args)...});
    }

    Listeners<Listener> _listeners;
    Listeners<Listener> _once;

private:
    // A value that can't be copied is handed on by its address.
    template <class T>
    static std::any AsAny(const T& value) {
        if constexpr (std::is_copy_constructible_v<T>) return value;
        else return &value;
    }
};

}  // namespace Engine
