#pragma once

#include <string_view>
#include <vector>

#include "engine/objects/Ref.h"

namespace Orvo::Core {

void ReportHandler(const std::type_info& handler, std::string_view hook);

// Calls handlers in the order in which they were added. Handlers may be added and removed during a call: added ones are still called,
// removed and destroyed ones aren't. An exception is logged and the next handler is called.
template <class Handler>
class HandlerList {
public:
    // Adds a handler. A handler that is added twice is called twice.
    void Add(Handler& handler) { _handlers.emplace_back(&handler); }
    void Remove(const Handler& handler) {
        auto first = std::find(_handlers.begin(), _handlers.end(), &handler);
        if (first == _handlers.end()) return;
        *first = nullptr;
        Tidy();
    }
    bool Contains(const Handler& handler) const { return std::find(_handlers.begin(), _handlers.end(), &handler) != _handlers.end(); }

    template <class Turn>
    void ForEach(std::string_view hook, Turn call) {
        ++_walks;
        for (std::size_t i = 0; i < _handlers.size(); ++i) {
            Handler* handler = _handlers[i].Get();
            if (!handler) continue;
            const std::type_info& type = typeid(*handler);
            try {
                call(*handler);
            } catch (...) {
                ReportHandler(type, hook);
            }
        }
        --_walks;
        Tidy();
    }

private:
    void Tidy() {
        if (_walks == 0) std::erase(_handlers, nullptr);
    }

    std::vector<Engine::Ref<Handler>> _handlers;
    int _walks = 0;
};

}  // namespace Orvo::Core
