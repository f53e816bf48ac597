#pragma once

namespace Orvo::View {

// Handles the back key. The key is passed to the window or screen with the focus, unless another handler takes it with
// ScreenManager::SetTakesBackKey.
class IBackKeyHandler {
public:
    virtual ~IBackKeyHandler() = default;
    virtual void HandleBackKeyPress() = 0;
};

}  // namespace Orvo::View
