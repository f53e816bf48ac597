#pragma once

#include "framework/core/collections/Params.h"

namespace Orvo::View {

class WindowDefinition;

// What a window closed with.
struct WindowReturnData {
    Engine::Ref<WindowDefinition> windowDefinition;
    int uniqueID = 0;
    Core::Param result;

    // None when it closed without a result, or with another kind.
    template <class T>
    auto* TryCastResult() const {
        return result.Get<T>();
    }
};

// Sent by a view to have the window around it closed.
struct CloseWindowEvent {
    static constexpr std::string_view EventName = "__WndClose__";
    bool immediately = false;
    Core::Param result;
};

}  // namespace Orvo::View
