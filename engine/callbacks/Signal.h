#pragma once

#include <any>
#include <span>
#include <typeindex>

#include "engine/callbacks/Listeners.h"

namespace Engine {

// The base of all signals, independent of their values. Listeners added here get the signal and a list of its values.
class BaseSignal : public Tracked {
public:
    using Values = std::span<const std::any>;
    using UntypedListener = Action<BaseSignal&, Values>;

    BaseSignal() = default;
    BaseSignal(const BaseSignal&) = delete;
    ~BaseSignal() override;

    void AddListener(UntypedListener listener) { Hearers().untyped.AddUnique(std::move(listener)); }
    void AddOnce(UntypedListener listener) { Hearers().untypedOnce.AddUnique(std::move(listener)); }
    void RemoveListener(const UntypedListener& listener) {
        if (_audience) _audience->untyped.Remove(listener);
    }
    virtual void RemoveAllListeners();
    virtual std::vector<std::type_index> GetTypes() const = 0;

    // Calls the untyped listeners alone.
    void Dispatch(Values values);

    // Removes a listener that was added by AddListener, without knowing its arguments.
    void Remove(const AnyAction& listener) {
        if (_audience) _audience->always.Remove(listener);
    }

protected:
    // A dispatch holds it: whoever hears of something may end the signal, and the others hear of it all the same.
    struct Audience {
        ListenerList always, once, untyped, untypedOnce;
        BaseSignal* signal;  // none once that has ended
    };
    Audience& Hearers() { return _audience ? *_audience : MakeAudience(); }
    static void TellUntyped(Audience& audience, Values values);

    Held<Audience> _audience;  // none until somebody listens

private:
    Audience& MakeAudience();
};

// Tells its listeners at once, in the order in which they were added, then those that wanted to hear it only once. One
// of two equal listeners is kept. Listeners may come and go during a dispatch, and end the signal; an exception leaves it.
template <class... Args>
class Signal : public BaseSignal {
public:
    using Listener = Action<Args...>;

    void AddListener(Listener listener) { Hearers().always.AddUnique(std::move(listener)); }
    void AddOnce(Listener listener) { Hearers().once.AddUnique(std::move(listener)); }
    void RemoveListener(const Listener& listener) {
        if (_audience) _audience->always.Remove(listener);
    }
    using BaseSignal::AddListener;
    using BaseSignal::AddOnce;
    using BaseSignal::RemoveListener;
    bool HasListeners() const { return _audience && !(_audience->always.IsEmpty() && _audience->once.IsEmpty()); }

    virtual void Dispatch(Passed<Args>... args) {
        Tell([&](const AnyAction& listener) { listener.Call<Passed<Args>...>(args...); }, args...);
    }

    std::vector<std::type_index> GetTypes() const override { return {std::type_index(typeid(Args))...}; }

protected:
    template <class Call>
    void Tell(const Call& call, Passed<Args>... args) {
        if (!_audience) return;
        Held<Audience> audience = _audience;
        auto tell = [&](const AnyAction& listener) {
            if (audience->signal || !HandsOnReferences) call(listener);
        };
        audience->always.ForEach(tell);
        audience->once.TakeEach(tell);
        if (audience->untyped.IsEmpty() && audience->untypedOnce.IsEmpty()) return;
        TellUntyped(*audience, std::array<std::any, sizeof...(Args)>{AsAny(args)...});
    }

private:
    // Such values may have been destroyed together with the signal.
    static constexpr bool HandsOnReferences = ((std::is_reference_v<Passed<Args>> || std::is_pointer_v<Args>) || ...);

    // A value that can't be copied is passed by its address.
    template <class T>
    static std::any AsAny(const T& value) {
        if constexpr (std::is_copy_constructible_v<T>) return value;
        else return &value;
    }
};

}  // namespace Engine
