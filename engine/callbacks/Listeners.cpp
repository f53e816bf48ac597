#include "engine/callbacks/Listeners.h"

#include <algorithm>

#include "engine/Log.h"

namespace Engine {

std::size_t ListenerList::CountLiving() const {
    return std::count_if(begin(), end(), [](const AnyAction& listener) { return bool(listener); });
}

bool ListenerList::Contains(const AnyAction& listener) const { return std::find(begin(), end(), listener) != end(); }

// The minimum length at which a full list first removes the callbacks of destroyed objects before it grows. Otherwise signals that exist as long as
// the game would collect the listeners of all windows that were ever open. Checking all callbacks is slow, so it doesn't happen more often.
static constexpr std::size_t Long = 256;
static void MakeRoom(std::vector<AnyAction>& listeners) {
    if (listeners.size() < std::max(listeners.capacity(), Long)) return;
    std::erase_if(listeners, [](const AnyAction& listener) { return !listener; });
    if (listeners.size() > listeners.capacity() / 2) listeners.reserve(listeners.capacity() * 2);
}

void ListenerList::Add(AnyAction listener) {
    std::vector<AnyAction>& listeners = Writable();
    MakeRoom(listeners);
    listeners.push_back(std::move(listener));
}

void ListenerList::AddFirst(AnyAction listener) {
    std::vector<AnyAction>& listeners = Writable();
    listeners.insert(listeners.begin(), std::move(listener));
}

bool ListenerList::AddUnique(AnyAction listener) {
    if (Contains(listener)) return false;
    Add(std::move(listener));
    return true;
}

bool ListenerList::Remove(const AnyAction& listener) {
    if (!Contains(listener)) return false;
    std::vector<AnyAction>& listeners = Writable();
    auto last = std::find(listeners.rbegin(), listeners.rend(), listener);
    listeners.erase(std::next(last).base());
    return true;
}

void ListenerList::RemoveEvery(const AnyAction& listener) {
    if (Contains(listener)) std::erase(Writable(), listener);
}

void ListenerList::RemoveGone() {
    if (CountLiving() < Count()) std::erase_if(Writable(), [](const AnyAction& listener) { return !listener; });
}

std::exception_ptr ListenerList::CallAll(FunctionRef<void(const AnyAction&)> call) const {
    std::exception_ptr first;
    ForEach([&](const AnyAction& listener) {
        try {
            call(listener);
        } catch (...) {
            if (first) ReportGuarded("A listener", std::current_exception());
            else first = std::current_exception();
        }
    });
    return first;
}

std::vector<AnyAction>& ListenerList::Writable() {
    if (!_listeners) _listeners = Held<std::vector<AnyAction>>::Make();
    else if (_listeners.IsShared()) _listeners = Held<std::vector<AnyAction>>::Make(*_listeners);
    return *_listeners;
}

void ListenerList::TakeEach(FunctionRef<void(const AnyAction&)> visit) {
    for (std::size_t remaining = Count(); remaining > 0 && !IsEmpty(); --remaining) visit(TakeFirst());
}

AnyAction ListenerList::TakeFirst() {
    std::vector<AnyAction>& listeners = Writable();
    // Reserves memory in advance, because MakeRoom must not remove callbacks while TakeEach runs: TakeEach counts them, and would then also call
    // callbacks that were added meanwhile.
    if (listeners.size() > Long / 2 && listeners.capacity() < listeners.size() * 2) listeners.reserve(listeners.size() * 2);
    AnyAction first = std::move(listeners.front());
    listeners.erase(listeners.begin());
    return first;
}

}  // namespace Engine
