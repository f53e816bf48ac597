/*
 * Ends a promise and calls the listeners that wait for its end. ReportFail and the immediate call
 * in Fail both go through Close, which works on local copies and an ObjectId, because a listener
 * may destroy the promise while it runs.
 */
#include "engine/callbacks/Promise.h"

namespace Engine {

BasePromise& BasePromise::Fail(Action<std::exception_ptr> listener) {
    if (_state == PromiseState::Failed) {
        ObjectId self = Id();
        // The listener gets a copy of the error, which stays valid if the listener destroys the
        // promise.
        listener(std::exception_ptr(_error));
        if (!self.HasEnded()) Close();
    } else {
        // A fulfilled promise keeps the listener too, because ReportFail can still make it fail.
        Keep(_onFail, std::move(listener));
    }
    return *this;
}

BasePromise& BasePromise::Finally(Action<> listener) {
    if (_state == PromiseState::Pending) {
        Keep(_onFinally, std::move(listener));
    } else {
        listener();
    }
    return *this;
}

BasePromise& BasePromise::Progress(Action<float> listener) {
    Keep(_onProgress, std::move(listener));
    return *this;
}

void BasePromise::ReportFail(std::exception_ptr error) {
    _error = error;
    _state = PromiseState::Failed;
    Close(_onFail, [&](const AnyAction& listener) { listener.Call<Passed<std::exception_ptr>>(error); });
}

void BasePromise::RemoveAllListeners() {
    _onFail.Clear();
    _onFinally.Clear();
    _onProgress.Clear();
}

bool BasePromise::Fulfill() {
    if (_state != PromiseState::Pending) return false;
    _state = PromiseState::Fulfilled;
    return true;
}

void BasePromise::Close(const ListenerList& listeners, FunctionRef<void(const AnyAction&)> call) {
    ObjectId self = Id();
    // Taken out before the first call, so that these listeners outlive the promise and a nested
    // Close can't call them again.
    ListenerList atEnd = std::exchange(_onFinally, {});
    std::exception_ptr error = listeners.CallAll(call);
    std::exception_ptr another = atEnd.CallAll([](const AnyAction& listener) { listener.Call<>(); });
    if (!self.HasEnded()) RemoveAllListeners();
    if (error || another) std::rethrow_exception(error ? error : another);
}

}  // namespace Engine
