#pragma once

#include <exception>
#include <tuple>

#include "engine/callbacks/Listeners.h"

namespace Engine {

enum class PromiseState { Fulfilled = 0, Failed = 1, Pending = 2 };

// The part of a promise that doesn't depend on the types of its values. A promise is either fulfilled or fails. Then it calls its listeners and removes
// them. Adding the same listener twice has no effect.
class BasePromise : public Tracked {
public:
    PromiseState State() const { return _state; }

    // Fail adds a listener that is only called if the promise fails. Finally adds one that is called in both cases. If the promise has already ended in
    // that way, the listener is called immediately. Progress adds a listener for ReportProgress.
    BasePromise& Fail(Action<std::exception_ptr> listener);
    BasePromise& Finally(Action<> listener);
    BasePromise& Progress(Action<float> listener);

    // Makes the promise fail, even if it was fulfilled before.
    void ReportFail(std::exception_ptr error);
    void ReportProgress(float progress) { _onProgress.Call(progress); }

    void RemoveFailListeners() { _onFail.Clear(); }
    void RemoveProgressListeners() { _onProgress.Clear(); }
    virtual void RemoveAllListeners();
    virtual int ListenerCount() const = 0;

protected:
    virtual void Keep(ListenerList& listeners, AnyAction listener) { listeners.AddUnique(std::move(listener)); }
    bool Fulfill();
    // Passes each of the listeners to `call`, then calls the listeners that Finally has added, and removes all. If listeners throw, the others are still
    // called, and the first exception is thrown at the end. Listeners may destroy the promise.
    void Close(const ListenerList& listeners = {}, FunctionRef<void(const AnyAction&)> call = [](const AnyAction&) {});

private:
    PromiseState _state = PromiseState::Pending;
    std::exception_ptr _error;
    Listeners<Action<std::exception_ptr>> _onFail;
    Listeners<Action<>> _onFinally;
    Listeners<Action<float>> _onProgress;
};

// An event that happens once. Listeners are called in the order in which they were added, or immediately if it has already happened. Further calls of
// Dispatch have no effect.
template <class... Args>
class Promise : public BasePromise {
public:
    using Listener = Action<Args...>;

    Promise& Then(Listener listener) {
        if (State() == PromiseState::Fulfilled) {
            ObjectId self = Id();
            std::apply(listener, *std::shared_ptr(_values));
            if (!self.HasEnded()) Close();
        } else if (State() == PromiseState::Pending) {
            Keep(_onFulfill, std::move(listener));
        }
        return *this;
    }
    void RemoveListener(const Listener& listener) { _onFulfill.RemoveEvery(listener); }

    void Dispatch(Passed<Args>... values) {
        if (!Fulfill()) return;
        auto storedValues = _values = std::make_shared<Values>(values...);
        Close(_onFulfill,
              [&](const AnyAction& listener) { std::apply([&](auto&... value) { listener.Call<Passed<Args>...>(value...); }, *storedValues); });
    }

    void RemoveAllListeners() override {
        BasePromise::RemoveAllListeners();
        _onFulfill.Clear();
    }
    // Returns the number of listeners added by Then whose object still exists.
    int ListenerCount() const override { return static_cast<int>(_onFulfill.CountLiving()); }

private:
    using Values = std::tuple<std::decay_t<Args>...>;
    std::shared_ptr<Values> _values;
    Listeners<Listener> _onFulfill;
};

}  // namespace Engine
