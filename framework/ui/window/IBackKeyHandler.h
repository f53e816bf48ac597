#pragma once

namespace Orvo::View {

// A window or screen that can handle the back key. The key is passed to the one with the focus.
class IBackKeyHandler {
public:
    virtual ~IBackKeyHandler() = default;
    virtual void HandleBackKeyPress() = 0;
};

}  // namespace Orvo::View
