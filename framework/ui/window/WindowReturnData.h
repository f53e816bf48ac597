#pragma once

#include "framework/core/collections/Params.h"

namespace Orvo::View {

class WindowDefinition;

// The result of a closed window.
struct WindowReturnData {
    Engine::Ref<WindowDefinition> windowDefinition;
    int uniqueID = 0;
    Core::Param result;

    // Returns the result, or null if there is none or if it has a different type.
    template <class T>
    auto* TryCastResult() const {
        return result.Get<T>();
    }
};

// Sent by a view to close the window that contains it.
struct CloseWindowEvent {
    static constexpr std::string_view EventName = "__WndClose__";
    bool immediately = false;
    Core::Param result;
};

}  // namespace Orvo::View
