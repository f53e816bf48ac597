#pragma once

#include "engine/ui/RectTransform.h"

namespace Orvo::View {

// Keeps its rectangle, and so everything inside, clear of notches and system bars. It stands directly under the canvas.
class SafeAreaController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SafeAreaController>& type);
    void Refresh();

protected:
    void OnCreate() override { Refresh(); }
    void OnFrame() override { Refresh(); }
    // In pixels of the screen. A subclass may keep more of it free.
    virtual Engine::Rect GetSafeArea() const;

private:
    bool _left = true, _right = true, _top = true, _bottom = true;  // which edges follow the safe area
};

}  // namespace Orvo::View
