#pragma once

#include <exception>
#include <tuple>

#include "engine/callbacks/Listeners.h"

namespace Engine {

enum class PromiseState { Fulfilled = 0, Failed = 1, Pending = 2 };

// The base of all promises, independent of their values. Adding an equal listener twice has no effect. All listeners are released once the
// promise is settled.
class BasePromise : public Tracked {
public:
    PromiseState State() const { return _state; }

    // Called at once where it has happened already.
    BasePromise& Fail(Action<std::exception_ptr> listener);
    BasePromise& Finally(Action<> listener);
    BasePromise& Progress(Action<float> listener);

    // Even a fulfilled promise can still fail.
    void ReportFail(std::exception_ptr error);
    void ReportProgress(float progress) { _onProgress.Call(progress); }

    void RemoveFailListeners() { _onFail.Clear(); }
    void RemoveProgressListeners() { _onProgress.Clear(); }
    virtual void RemoveAllListeners();
    virtual int ListenerCount() const = 0;

protected:
    virtual void Keep(ListenerList& listeners, AnyAction listener) { listeners.AddUnique(std::move(listener)); }
    bool Fulfill();
    // Tells these listeners, then everyone who waits for any end, and lets go of all. Whoever hears of it may end the promise.
    // The error of a listener that there was comes last.
    void Close(const ListenerList& listeners = {}, FunctionRef<void(const AnyAction&)> tell = [](const AnyAction&) {});

private:
    PromiseState _state = PromiseState::Pending;
    std::exception_ptr _error;
    Listeners<Action<std::exception_ptr>> _onFail;
    Listeners<Action<>> _onFinally;
    Listeners<Action<float>> _onProgress;
};

// Something that becomes true once. Listeners are called in the order added when it does, and at once when it already
// has. A later Dispatch changes nothing.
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
        auto kept = _values = std::make_shared<Values>(values...);
        Close(_onFulfill, [&](const AnyAction& listener) {
            std::apply([&](auto&... value) { listener.Call<Passed<Args>...>(value...); }, *kept);
        });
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
