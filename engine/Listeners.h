/*
 * Keeps the callbacks in a shared vector that is copied on write. ForEach holds a second reference
 * to the vector while it walks, and that raised count makes Writable give a change from inside a
 * callback its own copy. The walk's iterators therefore stay valid.
 */
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

namespace Engine {

// An ordered list of callbacks that may change while it is walked: a walk sees the list as it stood when it began.
template <class Callback>
class Listeners {
public:
    bool IsEmpty() const { return !_list || _list->empty(); }
    std::size_t Count() const { return _list ? _list->size() : 0; }
    bool Contains(const Callback& callback) const {
        return _list && std::find(_list->begin(), _list->end(), callback) != _list->end();
    }

    void Add(Callback callback) { Writable().push_back(std::move(callback)); }
    bool AddUnique(Callback callback) {
        if (Contains(callback)) return false;
        Add(std::move(callback));
        return true;
    }
    // Takes out the last equal entry.
    bool Remove(const Callback& callback) {
        if (!Contains(callback)) return false;
        std::vector<Callback>& list = Writable();
        auto last = std::find(list.rbegin(), list.rend(), callback);
        // base() of a reverse iterator is one past the entry it denotes, hence the step. In A, B,
        // A the last A gives next(last).base() == begin + 2, its own index.
        list.erase(std::next(last).base());
        return true;
    }
    void Clear() { _list = nullptr; }

    template <class... Args>
    void Call(Args&&... args) const {
        // The arguments are passed on as lvalues, not forwarded, because a callback that moved
        // from one would leave it empty for the next.
        ForEach([&](const Callback& callback) { callback(args...); });
    }
    template <class Visit>
    void ForEach(Visit&& visit) const {
        if (IsEmpty()) return;
        std::shared_ptr<const std::vector<Callback>> seen = _list;
        for (const Callback& callback : *seen) visit(callback);
    }

private:
    std::vector<Callback>& Writable() {
        if (!_list) {
            _list = std::make_shared<std::vector<Callback>>();
        } else if (_list.use_count() > 1) {
            _list = std::make_shared<std::vector<Callback>>(*_list);
        }
        return *_list;
    }

    std::shared_ptr<std::vector<Callback>> _list;
};

}  // namespace Engine
