#pragma once

#include "engine/callbacks/Listeners.h"

namespace Orvo::Core {

// What all weak delegates share, and what the lists of weak listeners do with theirs: they call the newest first, and drop
// those whose object is gone.
class AWeakDelegate {
public:
    static void Add(Engine::ListenerList& listeners, Engine::AnyAction listener);
    static bool AddUnique(Engine::ListenerList& listeners, Engine::AnyAction listener);

    // Calls the method while its object exists, and ifDisposed afterwards; then the result is the default one.
    template <class T, class Owner, class R, class... P>
    static auto Wrap(T* object, R (Owner::*method)(P...), Engine::Action<> ifDisposed) {
        return [object = Engine::Ref<T>(object), method, ifDisposed](P... args) -> R {
            if (T* living = object.Get()) return (living->*method)(std::forward<P>(args)...);
            ifDisposed();
            return R();
        };
    }

protected:
    // Refuses a lambda that is bound to no object: nobody could tell when it ends.
    static void RequireMethod(const Engine::AnyAction& callback);
    [[noreturn]] static void ThrowDisposed();
};

// A callback to an object that it remembers without keeping it.
template <class... Args>
class WeakDelegate : public AWeakDelegate {
public:
    using Callback = Engine::Action<Args...>;

    explicit WeakDelegate(Callback callback) : _callback(std::move(callback)) { RequireMethod(_callback); }

    bool IsAlive() const { return _callback.Owner().WasSet() && _callback; }
    // The callback, ready to call.
    const Callback& Invoke() const {
        if (!IsAlive()) ThrowDisposed();
        return _callback;
    }
    bool IsSameAs(const Engine::AnyAction& other) const { return IsAlive() && _callback == other; }

private:
    Callback _callback;
};

}  // namespace Orvo::Core
