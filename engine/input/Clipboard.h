#pragma once

#include "engine/callbacks/Signal.h"

namespace Engine {

// The copied text. The host synchronises it with the system's clipboard.
class Clipboard {
public:
    static const std::string& Text() { return _text; }
    static void SetText(std::string text) {
        _text = std::move(text);
        Changed().Dispatch(_text);
    }
    static Signal<const std::string&>& Changed() {
        static Signal<const std::string&> changed;
        return changed;
    }

private:
    static inline std::string _text;
};

}  // namespace Engine
