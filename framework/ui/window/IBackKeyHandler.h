#pragma once

namespace Orvo::View {

// A window or screen that the back key may reach: the one that has the focus.
class IBackKeyHandler {
public:
    virtual ~IBackKeyHandler() = default;
    virtual void HandleBackKeyPress() = 0;
};

}  // namespace Orvo::View
