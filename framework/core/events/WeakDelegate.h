#pragma once

#include "engine/callbacks/Listeners.h"

namespace Orvo::Core {

// The part of WeakDelegate that is the same for all template arguments. Also used by WeakEvent and WeakPromise to add listeners: the newest comes
// first, and listeners of destroyed objects are removed.
class AWeakDelegate {
public:
    static void Add(Engine::ListenerList& listeners, Engine::AnyAction listener);
    static bool AddUnique(Engine::ListenerList& listeners, Engine::AnyAction listener);

    // Returns a function that calls the method while the object exists. Afterwards it calls ifDisposed and returns a default value.
    template <class T, class Owner, class R, class... P>
    static auto Wrap(T* object, R (Owner::*method)(P...), Engine::Action<> ifDisposed) {
        return [object = Engine::Ref<T>(object), method, ifDisposed](P... args) -> R {
            if (T* living = object.Get()) return (living->*method)(std::forward<P>(args)...);
            ifDisposed();
            return R();
        };
    }

protected:
    // Throws if the callback is a lambda that belongs to no object, because it could still be called after the objects that it uses were destroyed.
    static void RequireMethod(const Engine::AnyAction& callback);
    [[noreturn]] static void ThrowDisposed();
};

// A callback that belongs to an object, such as a member function. It doesn't keep that object alive.
template <class... Args>
class WeakDelegate : public AWeakDelegate {
public:
    using Callback = Engine::Action<Args...>;

    explicit WeakDelegate(Callback callback) : _callback(std::move(callback)) { RequireMethod(_callback); }

    bool IsAlive() const { return _callback.Owner().WasSet() && _callback; }
    // Returns the callback. Throws if the object was destroyed.
    const Callback& Invoke() const {
        if (!IsAlive()) ThrowDisposed();
        return _callback;
    }
    bool IsSameAs(const Engine::AnyAction& other) const { return IsAlive() && _callback == other; }

private:
    Callback _callback;
};

}  // namespace Orvo::Core
