#pragma once

#include <vector>

#include "engine/callbacks/Action.h"
#include "engine/callbacks/FunctionRef.h"

namespace Engine {

// Callbacks in the order in which they were added. Copies share one list until either changes, so whoever walks a copy
// sees the list as it stood when the walk began. Main thread only.
class ListenerList {
public:
    ListenerList() = default;
    ListenerList(const ListenerList& other) : _shared(other._shared) {
        if (_shared) ++_shared->holders;
    }
    ListenerList(ListenerList&& other) noexcept : _shared(std::exchange(other._shared, nullptr)) {}
    ListenerList& operator=(ListenerList other) noexcept {
        std::swap(_shared, other._shared);
        return *this;
    }
    ~ListenerList() {
        if (_shared && --_shared->holders == 0) delete _shared;
    }

    bool IsEmpty() const { return Count() == 0; }
    std::size_t Count() const { return _shared ? _shared->listeners.size() : 0; }
    std::size_t CountLiving() const;  // those whose object is still there
    bool Contains(const AnyAction& listener) const;
    const AnyAction* begin() const { return _shared ? _shared->listeners.data() : nullptr; }
    const AnyAction* end() const { return begin() + Count(); }

    void Add(AnyAction listener);
    void AddFirst(AnyAction listener);
    bool AddUnique(AnyAction listener);
    bool Remove(const AnyAction& listener);  // the last equal one
    void RemoveEvery(const AnyAction& listener);
    void RemoveGone();
    void Clear() { *this = {}; }

    template <class Visit>
    void ForEach(Visit visit) const {
        for (const AnyAction& listener : ListenerList(*this)) visit(listener);
    }
    // For news that come only once: an error keeps nobody else from hearing them. The first is the answer, others are logged.
    std::exception_ptr TellEveryone(FunctionRef<void(const AnyAction&)> tell) const;
    // Each leaves the list before its turn, so it may add itself again, and an error costs the others nothing.
    template <class Visit>
    void TakeEach(Visit visit) {
        for (std::size_t left = Count(); left > 0 && !IsEmpty(); --left) visit(TakeFirst());
    }

    AnyAction TakeFirst();

private:
    struct Shared {
        std::vector<AnyAction> listeners;
        std::uint32_t holders = 1;
    };
    std::vector<AnyAction>& Writable();

    Shared* _shared = nullptr;
};

template <class Callback>
class Listeners;

// The same for one kind of callback, which it can call.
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
    // Calls each for the first and last time.
    void CallOnce(Passed<Args>... args) {
        TakeEach([&](const AnyAction& listener) { listener.Call<Passed<Args>...>(args...); });
    }
};

}  // namespace Engine
