#pragma once

#include <vector>

#include "engine/callbacks/Action.h"
#include "engine/callbacks/FunctionRef.h"
#include "engine/callbacks/Held.h"

namespace Engine {

// Callbacks in the order in which they were added. Copies share one list until one of them changes. So a loop over a copy isn't affected by later
// changes. Only use it on the main thread.
class ListenerList {
public:
    bool IsEmpty() const { return Count() == 0; }
    std::size_t Count() const { return _listeners ? _listeners->size() : 0; }
    std::size_t CountLiving() const;  // returns the number of callbacks whose object still exists
    bool Contains(const AnyAction& listener) const;
    const AnyAction* begin() const { return _listeners ? _listeners->data() : nullptr; }
    const AnyAction* end() const { return begin() + Count(); }

    void Add(AnyAction listener);
    void AddFirst(AnyAction listener);
    bool AddUnique(AnyAction listener);
    bool Remove(const AnyAction& listener);  // removes the last equal callback
    void RemoveEvery(const AnyAction& listener);
    void RemoveGone();
    void Clear() { *this = {}; }

    template <class Visit>
    void ForEach(Visit visit) const {
        for (const AnyAction& listener : ListenerList(*this)) visit(listener);
    }
    // Calls all listeners even if some throw. Returns the first exception and logs the others. Used for notifications that are sent only once.
    std::exception_ptr CallAll(FunctionRef<void(const AnyAction&)> call) const;
    // Removes each callback before it is visited, so that it can add itself again. If visit throws, the remaining callbacks stay in the list. The
    // list must not be destroyed during the call.
    void TakeEach(FunctionRef<void(const AnyAction&)> visit);

    AnyAction TakeFirst();

private:
    std::vector<AnyAction>& Writable();

    Held<std::vector<AnyAction>> _listeners;
};

template <class Callback>
class Listeners;

// A list of callbacks with the argument types Args.
template <class... Args>
class Listeners<Action<Args...>> : public ListenerList {
public:
    using Listener = Action<Args...>;

    void Add(Listener listener) { ListenerList::Add(std::move(listener)); }
    void AddFirst(Listener listener) { ListenerList::AddFirst(std::move(listener)); }
    bool AddUnique(Listener listener) { return ListenerList::AddUnique(std::move(listener)); }
    using ListenerList::Remove;
    bool Remove(const Listener& listener) { return ListenerList::Remove(listener); }

    void Call(Passed<Args>... args) const {
        ForEach([&](const AnyAction& listener) { listener.Call<Passed<Args>...>(args...); });
    }
    // Calls each listener and removes it.
    void CallOnce(Passed<Args>... args) {
        TakeEach([&](const AnyAction& listener) { listener.Call<Passed<Args>...>(args...); });
    }
};

}  // namespace Engine
